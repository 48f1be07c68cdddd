import { For, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button, FormGroup, SelectField, Sheet, TextField } from '../ui'
import type { CustomFilterForm } from './customFilter'

export function CustomFilterSheet({ filter }: { filter: CustomFilterForm }): JSX.Element {
  const { form } = filter
  const choices = (given: { Id: number; name: string }[]) => [{ value: '', label: '' }, ...given.map(({ Id, name }) => ({ value: Id, label: name }))]
  return (
    <Sheet id="customFilter" title="Custom Filter" full open={form.shown} onClose={filter.close}>
      <FormGroup note="Select one of more filters from above.">
        <For each={form.fields}>
          {({ name, label, choices: given }) => (
            <Show when={given} fallback={<TextField id={name} label={label} value={form.values[name] ?? ''} onInput={(value) => filter.enter(name, value)} />}>
              {(values) => (
                <SelectField id={name} label={label} options={choices(values())} value={form.values[name] ?? ''} onChange={(value) => filter.enter(name, value)} />
              )}
            </Show>
          )}
        </For>
      </FormGroup>
      <footer class="customFilterButtons">
        <Button onPress={filter.close}>{Lang.trans('Cancel')}</Button>
        <Button onPress={filter.reset}>{Lang.trans('Reset1')}</Button>
        <Button look="confirm" onPress={filter.confirm}>Apply</Button>
      </footer>
    </Sheet>
  )
}
