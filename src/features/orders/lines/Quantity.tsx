import { Show, type JSX } from 'solid-js'
import { roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { StepButton } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { isCreditLine } from '../../documents/lineMeaning'
import { unitType, type Line } from '../../documents/types'
import { typeIs } from '../document/document'
import { NumberCell } from './NumberCell'
import { setQuantity } from './lineChanges'
import { isLocked } from './lineEditing'

/** The quantity of a line, one more or less with a tap, or typed. */
export function Quantity(props: { line: Line; keepsKeypad?: boolean }): JSX.Element {
  /** Part of a case ends at 0: a sale never turns into a return, nor a return into a sale. */
  const step = (by: number) => (): Promise<void> => {
    const { cItemXrefId, qty } = props.line
    const next = roundMoney(qty + by, 4)
    return setQuantity(cItemXrefId, qty * next < 0 ? 0 : next)
  }
  /** Its quantity stays below 0: a credit never turns into a sale by a tap too many. */
  const comesBack = (): boolean => isCreditLine(props.line) && !typeIs(documentType.credit)
  const isUnits = (): boolean => props.line.cUnitTypeId === unitType.units && props.line.packSize > 1
  return (
    <span class="quantity" classList={{ none: !props.line.qty, long: String(props.line.qty).length > 3 }}>
      <Show when={!isLocked(props.line)}>
        <StepButton by={-1} label={`${Lang.trans('Quantity')} −1: ${props.line.name}`}
          disabled={!props.line.qty && !comesBack()} onPress={step(-1)} />
      </Show>
      <NumberCell label={`${Lang.label('Quantity')} ${props.line.name}`} text={String(props.line.qty)}
        disabled={isLocked(props.line)} keepsKeypad={props.keepsKeypad} leadsOn
        onType={(text) => setQuantity(props.line.cItemXrefId, Number(text))} />
      <Show when={isUnits()}><small>U</small></Show>
      <Show when={!isLocked(props.line)}>
        <StepButton by={1} label={`${Lang.trans('Quantity')} +1: ${props.line.name}`}
          disabled={!props.line.qty && comesBack()} onPress={step(1)} />
      </Show>
    </span>
  )
}
