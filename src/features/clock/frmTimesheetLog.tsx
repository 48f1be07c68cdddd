/*
 * Shows the form for work that is written down afterwards, on a full sheet over the current
 * screen. It holds no values itself: each field shows the state of the manual entry and sends its
 * changes back there, where they are also checked, kept and stored. Start times come from a fixed
 * list in steps of five minutes, while the end can be entered freely.
 */
import { twoDigits } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { Button, DateField, FormGroup, optionsOf, renderOver, SelectField, Sheet, TimeField } from '../../ui'
import { createManualEntry } from './manualEntry'
import type { ManualEntry } from './screens'

/** A working day begins between 8:00 and 18:55. */
const startTimes = Array.from(
  { length: 11 * 12 },
  (_, step) => `${twoDigits(8 + Math.floor(step / 12))}:${twoDigits((step % 12) * 5)}`,
).map((time) => ({ value: time, label: time }))

export function frmTimesheetLog(): ManualEntry {
  const { state, enter, enterTime, store, close, resume } = createManualEntry()
  // The blank choice has the value 0, which the check takes for a missing kind. Without it, a form
  // with no usual kind would have nothing to show as selected.
  const types = () => [{ value: 0, label: '' }, ...optionsOf(state.types)]
  // Rendered once and then kept; `isOpen` alone decides whether it is seen, so a resumed entry
  // appears without building anything anew.
  renderOver(() => (
    <Sheet
      id="TimesheetLog"
      title={Lang.trans('Timesheet Log')}
      full
      open={state.isOpen}
      closeLabel={Lang.trans('Cancel')}
      onClose={close}>
      <FormGroup>
        <SelectField
          id="timeTask"
          label={Lang.trans('Time Task')}
          options={types()}
          value={state.form.timeTask}
          onChange={(value) => enter({ timeTask: Number(value) })}
        />
        <DateField id="timeDay" label={Lang.trans('Day')} value={state.form.day} onInput={(day) => enter({ day })} />
        <SelectField
          id="startTime"
          label={Lang.trans('Start time')}
          options={startTimes}
          value={state.form.startTime}
          onChange={(startTime) => enter({ startTime })}
        />
        <TimeField
          id="endTime"
          label={Lang.trans('End time')}
          value={state.form.endTime}
          onInput={(endTime) => enter({ endTime })}
        />
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="confirm" onPress={store}>
          {Lang.trans('Save')}
        </Button>
      </footer>
    </Sheet>
  ))
  // Callers can just open or resume. Storing and closing belong to the sheet's own buttons.
  return { enterTime, resume }
}
