import { Show, type JSX } from 'solid-js'
import { chooseSlot, MAIN_SLOT, openSlot, slotNames } from '../framework/databaseSlot'
import { Lang } from '../lang/lang'
import { Button, wordsFor } from '../ui'

function openMain(): void {
  chooseSlot(MAIN_SLOT)
  location.reload()
}

/** All that shows when the app can't start: why, and a way on. A full device has no room for a second database. */
export function StartFailure(props: { failure: unknown; retry: () => unknown }): JSX.Element {
  return (
    <main class="launch" role="alert">
      {/* Without a network it may be missing as well. */}
      <img src="icon.svg" width="72" height="72" alt="" onError={({ currentTarget }) => currentTarget.remove()} />
      <h1>{Lang.trans('Error')}</h1>
      <p>{wordsFor(props.failure)}</p>
      <Button look="confirm" onPress={props.retry}>{Lang.trans('try_again')}</Button>
      <Show when={openSlot !== MAIN_SLOT}><Button onPress={openMain}>{Lang.trans(slotNames[0])}</Button></Show>
    </main>
  )
}
