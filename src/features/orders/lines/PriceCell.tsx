import { createSignal, type JSX } from 'solid-js'
import { priceText } from '../../../database/formats'
import { roundPrice } from '../../../framework/values'
import { runAction } from '../../../ui'
import { NumberCell } from './NumberCell'
import './priceCell.css'

interface PriceCellProps {
  label: string
  value: number
  /** The least that are shown; money has two. */
  places?: number
  disabled?: boolean
  keepsKeypad?: boolean
  /** Once the amount is typed to its end: on the way there it may well be below the lowest that is allowed. */
  onEnter: (amount: number) => unknown
}

export function PriceCell(props: PriceCellProps): JSX.Element {
  const [typed, setTyped] = createSignal<string>()
  const text = (): string => typed() ?? priceText(props.value, props.places)
  const leave = (): void => {
    const entered = typed()
    setTyped()
    if (entered !== undefined && Number(entered) !== roundPrice(props.value)) {
      runAction(() => props.onEnter(Number(entered)))
    }
  }
  return (
    <span class="priceCell" onFocusOut={leave}>
      <NumberCell label={props.label} text={text()} disabled={props.disabled} keepsKeypad={props.keepsKeypad}
        onType={setTyped} />
    </span>
  )
}
