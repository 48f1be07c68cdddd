import { createEffect, createSignal, on, onCleanup, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button, Caption } from './buttons'

interface DeleteToggleProps {
  id?: string
  /** Whose it is: the record on the screen, or its key. The first tap is about this one only. */
  of: object | string | number
  /** What the button says at first; "Delete" when nothing is given. */
  text?: string
  /** In a row there is room for an icon only; this name is read out with it. */
  name?: string
  /** Of what somebody has worked for, such as a load that is complete. */
  isGoal?: boolean
  onPress: () => unknown
}

/**
 * The first tap fills the button with red, the second one acts. Whoever touches anything else in between, or sees
 * another record, begins anew: a first tap that is forgotten would delete with a single one.
 */
export function BtnDeleteToggle(props: DeleteToggleProps): JSX.Element {
  const [armed, setArmed] = createSignal<HTMLElement>()
  const disarm = (): void => void setArmed()
  createEffect(on(() => props.of, disarm, { defer: true }))
  createEffect(() => {
    const button = armed()
    if (!button) return
    const leave = ({ target }: Event): void => { if (!button.contains(target as Node)) disarm() }
    for (const touch of ['pointerdown', 'focusin']) {
      document.addEventListener(touch, leave, true)
      onCleanup(() => document.removeEventListener(touch, leave, true))
    }
  })
  function press({ currentTarget }: { currentTarget: HTMLElement }): unknown {
    if (!armed()) return void setArmed(currentTarget)
    disarm()
    return props.onPress()
  }
  const confirm = Lang.trans('Confirm').toUpperCase()
  const text = (): string => props.text ?? Lang.trans('Delete')
  if (props.name !== undefined) {
    return (
      <Button id={props.id} icon="delete" look={armed() ? 'danger' : 'plain'}
        label={`${Lang.label(armed() ? 'Confirm' : 'Delete')} ${props.name}`} onPress={press} />
    )
  }
  return (
    <Button id={props.id} look={armed() ? 'final' : props.isGoal ? 'confirm' : 'danger'} onPress={press}>
      <Caption text={armed() ? confirm : text()} others={[confirm, text()]} />
    </Button>
  )
}
