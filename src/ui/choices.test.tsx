/*
 * Mounts the choice controls in a real browser and checks what the user reads there, above all
 * when the value and the options disagree. A select then gets an extra option for the value, while
 * radio buttons stay unchecked. Each test leaves its disposer in `dispose`, which takes the
 * controls off the page before the next one looks for its select.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { PickField, Segmented, SelectField } from './'

let dispose = (): void => {}
// The arrow reads `dispose` only when it runs, so it calls the one that the test has set.
afterEach(() => dispose())

const statuses = [{ value: 1, label: 'New' }, { value: 2, label: 'Started' }]
const select = (): HTMLSelectElement => document.querySelector('select')!
const shown = (): string | undefined => select().selectedOptions[0]?.text

// Both 0 and an empty text become 0 under `Number` and so show the prompt; "CC9" becomes NaN and
// is shown itself.
it.each<[string, string | number, string | undefined, string]>([
  ['an option', 2, undefined, 'Started'],
  ['a status that was given up', 7, 'Waiting', 'Waiting'],
  ['a value without a name', 'CC9', undefined, 'CC9'],
  ['nothing', 0, undefined, 'SELECTTXT'],
  ['an empty text', '', undefined, 'SELECTTXT'],
])('a choice of %s reads as what it is', (_, value, stored, text) => {
  dispose = render(() => <SelectField label="Status" options={statuses} value={value} stored={stored} onChange={() => {}} />, document.body)
  expect(shown()).toBe(text)
})

it('options may come later, and another choice takes the place of what they lack', async () => {
  const [options, setOptions] = createSignal<typeof statuses>([])
  const [value, setValue] = createSignal(2)
  dispose = render(() => (
    <SelectField label="Status" options={options()} value={value()} onChange={(chosen) => setValue(Number(chosen))} />
  ), document.body)
  expect(shown(), 'no number flashes up').toBe('')
  setOptions(statuses)
  expect(shown()).toBe('Started')
  setValue(7)
  expect(shown()).toBe('7')
  await userEvent.selectOptions(select(), 'New')
  // Once the value is 1 an option matches it, so the extra one for 7 goes and two remain.
  expect([shown(), select().options.length]).toEqual(['New', 2])
})

it('what was picked but not taken is not shown', async () => {
  dispose = render(() => <SelectField label="Status" options={statuses} value={2} onChange={async () => {}} />, document.body)
  await userEvent.selectOptions(select(), 'New')
  // The select is set back only after the promise of `onChange` has settled, so the old choice may
  // return a moment later.
  await expect.poll(shown).toBe('Started')
})

it('none of a few buttons is taken for a value that is none of them', () => {
  dispose = render(() => <Segmented label="Status" options={statuses} value={7} onChange={() => {}} />, document.body)
  expect(document.querySelector(':checked')).toBeNull()
})

it('a field that opens a list is read out with its name', async () => {
  dispose = render(() => <PickField label="Supplier" value="Aebi" onPress={() => {}} />, document.body)
  await expect.element(page.getByRole('button', { name: 'Supplier: Aebi' })).toBeVisible()
})
