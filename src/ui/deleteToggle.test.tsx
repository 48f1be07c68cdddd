/*
 * Clicks a `BtnDeleteToggle` as a user would and looks in `deleted` for what its second tap has
 * done. In each test something comes between two taps, such as another record, another control or
 * another row, and the tap after it must only arm the button again.
 */
import { createSignal, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BtnDeleteToggle, Button } from './'
import './styles/index.css'

let end = (): void => {}
const deleted: string[] = []
beforeEach(() => { deleted.length = 0 })
afterEach(() => end())
const show = (view: () => JSX.Element): void => void (end = render(view, document.body))
const button = (name: string) => page.getByRole('button', { name, exact: true })

it('is armed for one record: the next one, a new one too, begins with "Delete"', async () => {
  // Both records have the key 0, as new ones do; only the object differs, and that alone has to
  // disarm the button.
  const [task, setTask] = createSignal({ cTaskId: 0, name: 'first' })
  show(() => <BtnDeleteToggle of={task()} onPress={() => deleted.push(task().name)} />)
  await button('Delete').click()
  setTask({ cTaskId: 0, name: 'second' })
  await button('Delete').click()
  expect(deleted).toEqual([])
  await button('CONFIRM').click()
  // The button is disarmed before it acts, so this tap arms it anew and nothing is deleted twice.
  await button('Delete').click()
  expect(deleted).toEqual(['second'])
})

it.each<[string, () => Promise<unknown>]>([
  ['taps something else', () => button('Beside').click()],
  ['goes on with the keyboard', () => userEvent.tab()],
])('forgets its first tap as soon as the user %s', async (_, goOn) => {
  show(() => <><BtnDeleteToggle of="it" onPress={() => deleted.push('it')} /><Button onPress={() => {}}>Beside</Button></>)
  await button('Delete').click()
  await goOn()
  await button('Delete').click()
  expect(deleted).toEqual([])
})

it('asks in the row of a list for that row alone', async () => {
  const row = (name: string): JSX.Element => <BtnDeleteToggle of={name} name={name} onPress={() => deleted.push(name)} />
  show(() => <>{row('Ale')}{row('Beer')}</>)
  await button('Delete: Ale').click()
  // This tap arms Beer and, being outside the button of Ale, disarms that one.
  await button('Delete: Beer').click()
  await button('Confirm: Beer').click()
  expect(deleted).toEqual(['Beer'])
})
