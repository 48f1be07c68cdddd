import { Show, type JSX } from 'solid-js'
import { getFrequencyDaysColor } from '../../database/formats'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Badge } from '../../ui'

/**
 * Below zero the visit is overdue: the sign says it to those who can't tell the colours, the name to those who listen.
 */
export function DaysToVisit(props: { days: number }): JSX.Element {
  const days = (): string => fill(Lang.trans('X_d'), Math.abs(props.days))
  const name = (): string =>
    fill(Lang.trans(props.days < 0 ? 'visit_overdue' : 'visit_due'), Math.abs(props.days))
  return (
    <Show when={props.days}>
      <Badge tone={getFrequencyDaysColor(props.days)} label={name()}>{props.days < 0 ? '\u2212' : ''}{days()}</Badge>
    </Show>
  )
}
