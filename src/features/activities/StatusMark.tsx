/*
 * Draws a status number as an icon, with a spoken label for screen readers. The number is looked
 * up in a table, and one that isn't listed renders nothing. A required item that isn't complete
 * also says so in its label.
 */
import { Show, type JSX } from 'solid-js'
import { activityStatus } from '../../database/activityCodes'
import { Lang, type Phrase } from '../../lang/lang'
import { Icon, type IconName } from '../../ui'
import './statusMark.css'

/**
 * Both statuses share this one object, so going from one to the other doesn't make the keyed Show
 * build its content anew.
 */
const open = { icon: 'compose', tone: 'open', text: 'Pending' } as const

const marks: Record<number, { icon: IconName; tone: string; text: Phrase }> = {
  [activityStatus.notStarted]: open,
  [activityStatus.pending]: open,
  [activityStatus.incomplete]: { icon: 'warning', tone: 'incomplete', text: 'Half done' },
  [activityStatus.complete]: { icon: 'accept', tone: 'complete', text: 'Done' },
  [activityStatus.audit]: { icon: 'search', tone: 'open', text: 'Audit' },
}

/** How far an activity, a rack or one of its products has come; nothing for what has a status of its own. */
export const StatusMark = (props: { status: number; isRequired?: boolean }): JSX.Element => (
  <Show when={marks[props.status]} keyed>
    {({ icon, tone, text }) => (
      <span
        class={`mark ${tone}`}
        classList={{ required: props.isRequired }}
        role="img"
        aria-label={Lang.trans(text) + (props.isRequired && tone !== 'complete' ? `, ${Lang.trans('Required')}` : '')}>
        <Icon name={icon} size={22} />
      </span>
    )}
  </Show>
)
