/*
 * Shows the editor for one entry of the call log, with a reason, a note and buttons to cancel,
 * delete or save. The sheet is rendered once and opens and closes with `log.shown`. It draws on
 * the same model whose functions `frmLogs` returns, so a caller that starts an entry there changes
 * what the sheet shows.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { BtnDeleteToggle, Button, FormGroup, optionsOf, renderOver, SelectField, Sheet, TextArea } from '../../ui'
import { LONGEST_NOTE } from './noteData'
import './notes.css'
import type { LogVisit } from './screens'
import { createVisitLog, type VisitLog } from './visitLog'

function LogEdit({ model }: { model: VisitLog }): JSX.Element {
  const { log } = model
  // A function, so that the options follow `log.reasons` when it changes. The empty option with
  // value 0 stands for no chosen reason.
  const reasons = () => [{ value: 0, label: '' }, ...optionsOf(log.reasons)]
  return (
    <Sheet id="LogEdit" title={log.title} full open={log.shown} onClose={model.stepBack}>
      <FormGroup>
        <SelectField label={Lang.trans('Reason')} options={reasons()} value={log.reasonId}
          onChange={(value) => model.enter({ reasonId: Number(value) })} />
      </FormGroup>
      <TextArea label={Lang.trans('Note')} value={log.note} maxLength={LONGEST_NOTE}
        onInput={(note) => model.enter({ note })} />
      <footer class="sheetButtons">
        <Button look="action" onPress={model.cancel}>{Lang.trans('Cancel')}</Button>
        <Show when={log.id}><BtnDeleteToggle of={log.id} onPress={model.deleteLog} /></Show>
        <Button look="confirm" onPress={model.saveLog}>{Lang.trans('Save')}</Button>
      </footer>
    </Sheet>
  )
}

/** Builds the pop-up over whatever screen is there. */
export function frmLogs(): LogVisit {
  const model = createVisitLog()
  renderOver(() => <LogEdit model={model} />)
  return { initLogStatus: model.initLogStatus, isClosed: model.isClosed, resume: model.resume }
}
