import { createEffect, onCleanup, Show, type JSX, type ParentProps } from 'solid-js'
import { device } from '../framework/environment'
import { hyphenate } from '../lang/hyphens'
import { Lang } from '../lang/lang'
import { forgetPresses, runAction } from './action'
import { Button } from './buttons'

interface FullScreenProps extends ParentProps {
  id: string
  open: boolean
  title: string
  /** What the way back is called; "Done" unless the screen leads somewhere. */
  backText?: string
  /** At the right of the bar. */
  buttons?: JSX.Element
  /** What the panel holds stays there while it is closed. */
  keepsContent?: boolean
  onClose: () => unknown
}

/** A panel over the whole screen. What lies beneath stays as it is, and so does the way back from there. */
export function FullScreen(props: FullScreenProps): JSX.Element {
  let dialog!: HTMLDialogElement
  createEffect(() => {
    if (!props.open) {
      forgetPresses()
      dialog.close()
    } else if (!dialog.open) dialog.showModal()
  })
  onCleanup(() => dialog.close())
  return (
    <dialog
      ref={dialog}
      id={props.id}
      class="fullScreen"
      aria-label={props.title}
      onCancel={(event) => {
        if (event.target !== dialog) return
        event.preventDefault()
        runAction(props.onClose)
      }}
    >
      <header class="mainBar">
        <div>
          <Button icon="back" label={props.backText ?? Lang.trans('Done')} onPress={props.onClose}>
            {device.isPhone ? !props.backText && Lang.trans('Done') : props.backText ?? Lang.trans('Done')}
          </Button>
        </div>
        <h1>{hyphenate(props.title)}</h1>
        <div>{props.buttons}</div>
      </header>
      <Show when={props.open || props.keepsContent}>{props.children}</Show>
    </dialog>
  )
}
