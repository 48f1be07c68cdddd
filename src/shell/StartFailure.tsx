import type { JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button, wordsFor } from '../ui'

/** All that shows when the app can't start: why, and a way on. */
export function StartFailure(props: { failure: unknown; retry: () => unknown }): JSX.Element {
  return (
    <main class="launch" role="alert">
      <img src="icon.svg" width="72" height="72" alt="" />
      <h1>{Lang.trans('Error')}</h1>
      <p>{wordsFor(props.failure)}</p>
      <Button look="confirm" onPress={props.retry}>{Lang.trans('try_again')}</Button>
    </main>
  )
}
