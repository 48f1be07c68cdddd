import { For, Show, type JSX } from 'solid-js'
import { Fact, FormGroup } from '../../ui'
import './customerCard.css'
import type { Field } from './customerFields'

/** What is known of a customer, to be read. */
export const Fields = (props: { title?: string; fields: Field[] }): JSX.Element => (
  <Show when={props.fields.length}>
    <FormGroup title={props.title}>
      <For each={props.fields}>
        {(field) => <Fact {...field} showsEmpty />}
      </For>
    </FormGroup>
  </Show>
)
