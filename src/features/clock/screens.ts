import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

export interface ClockPanel {
  /** Opens over the screen on show, by a button or in the middle. */
  show(by?: HTMLElement): Promise<void>
}

export interface ManualEntry {
  /** Asks for a span of work after the fact. True once it is stored. */
  enterTime(): Promise<boolean>
}

declare module '../../framework/zorRovo' {
  interface Members {
    TimeSheet: Card
    TimeSheetClockIn: ClockPanel
    TimesheetLog: ManualEntry
  }
}
buildOnFirstUse('TimeSheet', async () => (await import('./frmTimeSheet')).frmTimeSheet())
buildOnFirstUse('TimeSheetClockIn', async () => (await import('./frmClockIn')).frmClockIn())
buildOnFirstUse('TimesheetLog', async () => (await import('./frmTimesheetLog')).frmTimesheetLog())
