import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

export interface ClockPanel {
  /** Opens over the screen on show, by a button or in the middle. */
  show(by?: HTMLElement): Promise<void>
}

export interface ManualEntry {
  /** Asks for a span of work after the fact. */
  enterTime(): Promise<void>
  /** Shows the entry that was being written when the last page went away. */
  resume(): Promise<void>
}

const screens = buildOnFirstUse({
  TimeSheet: async (): Promise<Card> => (await import('./frmTimeSheet')).frmTimeSheet(),
  TimeSheetClockIn: async (): Promise<ClockPanel> => (await import('./frmClockIn')).frmClockIn(),
  TimesheetLog: async (): Promise<ManualEntry> => (await import('./frmTimesheetLog')).frmTimesheetLog(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
