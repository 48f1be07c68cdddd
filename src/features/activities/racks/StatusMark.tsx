/*
 * Turns a status into an icon with a tone, for the list of racks and for the products of one.
 */
import { Show, type JSX } from 'solid-js'
import { activityStatus } from '../../../database/activityCodes'
import { Icon, type IconName } from '../../../ui'

const marks: Record<number, [icon: IconName, tone: string]> = {
  [activityStatus.pending]: ['compose', 'open'],
  [activityStatus.incomplete]: ['warning', 'incomplete'],
  [activityStatus.complete]: ['accept', 'complete'],
}
/** How far a rack or one of its products has come. */
export const StatusMark = (props: { status: number }): JSX.Element => {
  // A status without a mark of its own shows as pending. Reading the prop inside a function lets
  // the mark follow its changes.
  const mark = () => marks[props.status] ?? marks[activityStatus.pending]
  return (
    <Show when={mark()} keyed>
      {([icon, tone]) => (
        <span class={`mark ${tone}`}>
          <Icon name={icon} size={22} />
        </span>
      )}
    </Show>
  )
}
