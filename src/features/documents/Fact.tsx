import { Show, type JSX } from 'solid-js'

/** Documents carry addresses with carriage returns. */
export const asLines = (address: string): string => address.replaceAll('\r', '\n')

/** What a document says and the user doesn't type here; nothing when it says nothing. */
export const Fact = (props: {
  id?: string
  label: string
  value: string | number
  isStrong?: boolean
}): JSX.Element => (
  <Show when={props.value !== ''}>
    <div class="field detail" id={props.id} classList={{ strong: props.isStrong }}>
      <span>{props.label}</span>
      <b>{props.value}</b>
    </div>
  </Show>
)
