/*
 * Draws the form in which a manager books a change to an employee's funds, and wraps it in a card.
 * What is typed or picked goes through `enter` into the model's store, from which the fields take
 * their values again. Saving isn't wired up here: the model's `activate`, run as the card's
 * `onShow`, empties the form and offers the button.
 */
import type { JSX } from 'solid-js'
import { keypressNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { ChangeField, FormGroup, Page, SelectField, TextArea, type Card } from '../../ui'
import { createFundTransaction, type FundForm } from './fundTransaction'

function FundView({ model }: { model: FundForm }): JSX.Element {
  const { form, enter } = model
  // Picked values become numbers because `transactionProblem` tests the ids with `!`: as text, the
  // '0' of the empty choice would pass for a real one.
  return (
    <Page>
      <div class="stack">
        <FormGroup note={Lang.trans('gen_msg_79')}>
          <SelectField id="usertochange" label={Lang.trans('Employee')} options={model.employees()}
            value={form.usertochange} onChange={(value) => enter({ usertochange: Number(value) })} />
          <SelectField id="transactionId" label={Lang.trans('Transaction')} options={model.types()}
            value={form.transactionId} onChange={(value) => enter({ transactionId: Number(value) })} />
          <SelectField id="trantypemath" label={Lang.trans('Type')} options={model.ways()} value={form.trantypemath}
            onChange={(value) => enter({ trantypemath: Number(value) })} />
          <div onKeyPress={(event) => keypressNumber(event, true)}>
            <ChangeField id="newTranValue" label={Lang.trans('Amount')} value={form.newTranValue}
              onInput={(newTranValue) => enter({ newTranValue })} />
          </div>
        </FormGroup>
        <TextArea id="tranRefNum" label={Lang.trans('Notes')} value={form.tranRefNum}
          onInput={(tranRefNum) => enter({ tranRefNum })} />
      </div>
    </Page>
  )
}

export function frmAdjustTransaction(): Card {
  const model = createFundTransaction()
  return { id: 'AdjustTransaction', view: () => <FundView model={model} />, onShow: model.activate }
}
