import { For, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, optionsOf, SelectField, Sheet, TextField, type Option } from '../../ui'
import './customFields.css'
import type { CustomFilterForm, FilterField } from './customFilter'

export function CustomFilterSheet({ filter }: { filter: CustomFilterForm }): JSX.Element {
  const { form } = filter
  const choices = (given: NonNullable<FilterField['choices']>): Option[] =>
    [{ value: '', label: '' }, ...optionsOf(given)]
  return (
    <Sheet id="customFilter" title={Lang.trans('Custom Filter')} full open={form.shown} onClose={filter.close}>
      <FormGroup note={Lang.trans('Select one of more filters from above.')}>
        <For each={form.fields}>
          {({ name, label, choices: given }) => {
            const value = (): string => form.values[name] ?? ''
            const enter = (entered: string): void => filter.enter(name, entered)
            return given
              ? <SelectField id={name} label={label} options={choices(given)} value={value()} onChange={enter} />
              : <TextField id={name} label={label} value={value()} onInput={enter} />
          }}
        </For>
      </FormGroup>
      <footer class="customFilterButtons">
        <Button onPress={filter.close}>{Lang.trans('Cancel')}</Button>
        <Button onPress={filter.reset}>{Lang.trans('Reset1')}</Button>
        <Button look="confirm" onPress={filter.confirm}>{Lang.trans('Apply')}</Button>
      </footer>
    </Sheet>
  )
}
