/*
 * Draws the two buttons that begin and end a shift. Both hang on the shared clock's open shift, so
 * exactly one of them can be pressed at a time.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button } from '../../ui'
import { clock } from './clock'
import './clock.css'

/** `clockedIn` and `clockedOut` follow the user's tap once it is stored. */
export function ClockButtons(props: { clockedIn?: () => unknown; clockedOut: () => unknown }): JSX.Element {
  const clockIn = async (): Promise<void> => {
    await clock.clockIn()
    await props.clockedIn?.()
  }
  // A clock-out that an open visit holds up gives false, and then the screen around isn't told.
  const clockOut = async (): Promise<void> => {
    if (await clock.clockOut()) await props.clockedOut()
  }
  return (
    <div class="clockButtons">
      <Button look="confirm" disabled={!!clock.shift()} onPress={clockIn}>
        {Lang.trans('Clock_In')}<Show when={clock.shift()}>{(shift) => <small>{shift().CheckInDate}</small>}</Show>
      </Button>
      <Button look="danger" disabled={!clock.shift()} onPress={clockOut}>{Lang.trans('Clock_Out')}</Button>
    </div>
  )
}
