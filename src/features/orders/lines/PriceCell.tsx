import { createSignal, type JSX } from 'solid-js'
import { runAction } from '../../../ui'
import { NumberCell } from './NumberCell'
import './priceCell.css'

interface PriceCellProps {
  label: string
  value: number
  /** Decimal places; money has two. */
  places?: number
  disabled?: boolean
  /** Once the amount is typed to its end: on the way there it may well be below the lowest that is allowed. */
  onEnter: (amount: number) => unknown
}

export function PriceCell(props: PriceCellProps): JSX.Element {
  const [typed, setTyped] = createSignal<string>()
  const text = (): string => typed() ?? props.value.toFixed(props.places ?? 2)
  const leave = (): void => {
    const entered = typed()
    setTyped()
    if (entered !== undefined && Number(entered) !== Number(props.value.toFixed(props.places ?? 2))) runAction(() => props.onEnter(Number(entered)))
  }
  return (
    <span class="priceCell" onFocusOut={leave}>
      <NumberCell label={props.label} text={text()} disabled={props.disabled} onType={setTyped} />
    </span>
  )
}
