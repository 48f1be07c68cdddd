import { createMemo, Show, type JSX, type ParentProps } from 'solid-js'
import { runAction, runPress } from './action'
import { notePress } from './doneSign'
import { Icon, type IconName } from './icons'
import { keepsFocus } from './keepFocus'

/** Plays the key click; the sounds fill it in. */
export let clickSound = (): void => {}
export const onClick = (play: () => void): void => {
  clickSound = play
}

interface ButtonProps extends ParentProps {
  id?: string
  /** "final" is what nothing brings back. */
  look?: 'plain' | 'action' | 'confirm' | 'danger' | 'final'
  icon?: IconName
  /** The readable name of a button that shows only an icon. */
  label?: string
  /** A count, or true for a dot. */
  badge?: string | number | boolean
  /** A check mark says that it is done. Its room is kept until then, so that nothing moves under a finger. */
  isDone?: boolean
  /** One of several answers. The given one has a mark, and the others stand back. */
  isChosen?: boolean
  disabled?: boolean
  autofocus?: boolean
  silent?: boolean
  /** Each tap counts, also while the last one is at work; any other press begins only once until then. */
  counts?: boolean
  onPress: (event: MouseEvent & { currentTarget: HTMLButtonElement }) => unknown
}

type Pressed = Pick<ButtonProps, 'silent' | 'counts' | 'onPress'>

/** What fails behind a press is shown to the user. */
const pressOf = (props: Pressed) => (event: MouseEvent & { currentTarget: HTMLButtonElement }): void => {
  if (!props.silent) clickSound()
  const { currentTarget } = event
  notePress(currentTarget)
  const press = keepsFocus(currentTarget, () => props.onPress(event))
  if (props.counts) runAction(press)
  else runPress(currentTarget, press)
}

export function Button(props: ButtonProps): JSX.Element {
  const content = createMemo(() => props.children)
  const hasMark = (): boolean | undefined => props.isDone ?? props.isChosen
  /** What stands on a button with a name of its own is read out only if the name says it, too. */
  const spokenName = (): string | undefined =>
    props.label && [props.label, props.badge !== true && props.badge].filter(Boolean).join(', ')
  return (
    <button type="button" id={props.id} class="button"
      classList={{
        [props.look ?? 'plain']: true,
        iconOnly: !content(),
        doable: hasMark() !== undefined,
        done: hasMark(),
      }}
      aria-pressed={props.isChosen} aria-label={spokenName()} title={content() ? undefined : props.label}
      disabled={props.disabled} autofocus={props.autofocus} onClick={pressOf(props)}>
      <Show when={props.icon}>{(name) => <Icon name={name()} />}</Show>
      <Show when={hasMark()}><Icon name="check" size={17} /></Show>
      {content()}
      <Show when={props.badge}><span class="dot">{props.badge === true ? '' : props.badge}</span></Show>
    </button>
  )
}

interface PressAreaProps extends Pressed, ParentProps {
  class?: string
  /** Is read out in place of what it shows. */
  label?: string
  disabled?: boolean
}

/** A name, a picture or a badge that is pressed like a button, and has a look of its own. */
export const PressArea = (props: PressAreaProps): JSX.Element => (
  <button type="button" class={props.class} aria-label={props.label} disabled={props.disabled} onClick={pressOf(props)}>
    {props.children}
  </button>
)

interface CaptionProps {
  text: string
  /** What it says at other times: it keeps the room of the longest, so that nothing beside it moves under a finger. */
  others: string[]
}

/** On a button whose caption changes. */
export const Caption = (props: CaptionProps): JSX.Element =>
  <span class="caption" data-others={props.others.join('\n')}>{props.text}</span>

interface StepButtonProps extends Pick<ButtonProps, 'disabled' | 'silent' | 'onPress'> {
  by: 1 | -1
  /** What there will be one more or one less of. */
  label: string
}

export const StepButton = (props: StepButtonProps): JSX.Element => (
  <Button look="action" counts disabled={props.disabled} silent={props.silent} label={props.label}
    onPress={props.onPress}>
    {props.by > 0 ? '+' : '−'}
  </Button>
)
