/*
 * Puts the clock buttons on a sheet over the current screen. The sheet is rendered once, when the
 * panel is built; after that a signal opens and closes it, and either button closes it when its
 * work is done.
 */
import { createSignal } from 'solid-js'
import { Lang } from '../../lang/lang'
import { renderOver, Sheet } from '../../ui'
import { ClockButtons } from './ClockButtons'
import { clock } from './clock'
import type { ClockPanel } from './screens'

/** The clock over whatever screen is there. */
export function frmClockIn(): ClockPanel {
  const [panel, setPanel] = createSignal({ isOpen: false, by: undefined as HTMLElement | undefined })
  const close = (): unknown => setPanel({ isOpen: false, by: undefined })
  renderOver(() => (
    <Sheet id="TimeSheetClockIn" title={Lang.trans('mainTimeSheet')} light open={panel().isOpen} by={panel().by}
      onClose={close}>
      <ClockButtons clockedIn={close} clockedOut={close} />
    </Sheet>
  ))
  return {
    // The refresh comes first, so the sheet opens with buttons that already know whether a shift
    // runs.
    async show(by) {
      await clock.refresh()
      setPanel({ isOpen: true, by })
    },
  }
}
