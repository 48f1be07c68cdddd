/*
 * Shows a sheet for one line of a document, in which its price is picked from tiers or typed in,
 * and a reason is chosen. It keeps no state: whether it is open, what it shows and what a press
 * does all come from the `pickers` object, so a choice goes out through a picker method and comes
 * back through `line()`. The sheet is open just while `line()` returns a line.
 */
import { For, Show, type JSX } from 'solid-js'
import { formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { Lang } from '../../../lang/lang'
import { Button, FormGroup, SelectField, Sheet } from '../../../ui'
import { isCreditLine } from '../../documents/lineMeaning'
import { PriceCell } from '../lines/PriceCell'
import { reasons, statusName } from '../lines/lineEditing'
import type { PricePickers } from './pricePickers'
import './tierSheet.css'

/** A price with the reason for it. */
export function TierSheet({ pickers }: { pickers: PricePickers }): JSX.Element {
  // `line` is taken out as a function and called inside the JSX, where Solid tracks it; calling it
  // here would freeze the sheet on its first value.
  const { tiers, line } = pickers
  // A tier is highlighted by its price alone, so two tiers at the same price both look chosen.
  return (
    <Sheet open={!!line()} title={pickers.title()} onClose={pickers.close}>
      <Show when={line()}>
        {(edited) => (
          <>
            <div class="tiers">
              <For each={tiers.choices}>
                {(choice) => (
                  <Button look={choice.price === edited().price ? 'confirm' : 'action'}
                    disabled={pickers.isTierOff(choice)} onPress={() => pickers.chooseTier(choice)}>
                    {choice.name} ({formatPrice(choice.price)})
                  </Button>
                )}
              </For>
            </div>
            <FormGroup>
              <label class="field">
                <span>{Lang.trans('Price')}</span>
                <PriceCell label={Lang.trans('Price')} value={edited().price} disabled={!iZOR.UpdatePrices()}
                  onEnter={pickers.enterPrice} />
              </label>
              <Show when={!isCreditLine(edited())}>
                <SelectField label={Lang.trans('Code')}
                  options={reasons().map(({ cItemStatusId, name }) => ({ value: cItemStatusId, label: name }))}
                  value={edited().ItemStatusId} stored={statusName(edited())}
                  onChange={(reason) => pickers.chooseReason(Number(reason))} />
              </Show>
            </FormGroup>
            <footer class="sheetButtons">
              <Button look="action" onPress={pickers.close}>{Lang.trans('Cancel')}</Button>
              <Button look="confirm" disabled={!pickers.mayFinish()} onPress={pickers.close}>
                {Lang.trans('Done')}
              </Button>
            </footer>
          </>
        )}
      </Show>
    </Sheet>
  )
}
