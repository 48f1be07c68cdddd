import { createSignal, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button, Caption } from './buttons'

interface DeleteToggleProps {
  id?: string
  /** What the button says at first; "Delete" when nothing is given. */
  text?: string
  /** Of what somebody has worked for, such as a load that is complete. */
  isGoal?: boolean
  onPress: () => unknown
}

/** The first tap fills the button with red, the second one acts. */
export function BtnDeleteToggle(props: DeleteToggleProps): JSX.Element {
  const [isArmed, setArmed] = createSignal(false)
  const confirm = Lang.trans('Confirm').toUpperCase()
  const text = (): string => props.text ?? Lang.trans('Delete')
  const press = (): unknown => (setArmed(!isArmed()) ? undefined : props.onPress())
  return (
    <Button id={props.id} look={isArmed() ? 'final' : props.isGoal ? 'confirm' : 'danger'} onPress={press}>
      <Caption text={isArmed() ? confirm : text()} others={[confirm, text()]} />
    </Button>
  )
}
