/*
 * Checks in a browser where the focus is after a button has removed, disabled or marked itself by
 * its own press. Buttons are pressed with Enter while they have the focus, because `keepsFocus`
 * does nothing for a control that hasn't got it. The focus moves only in a later animation frame,
 * so the tests poll for it.
 */
import { createSignal, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Button, createRequests, DoneSign, List, Pager } from './'
import './styles/index.css'

let end = (): void => {}
afterEach(() => end())

const show = (view: () => JSX.Element): void => {
  end = render(() => <section class="card"><div class="page">{view()}</div></section>, document.body)
}
/**
 * The body's text would be that of the whole page, hence a word of its own for a lost focus.
 */
const focused = (): string => document.activeElement === document.body ? 'nothing' : document.activeElement!.textContent!

/** As with a keyboard or a screen reader. */
async function press(name: string): Promise<void> {
  const button = [...document.querySelectorAll('button')].find((each) => name === (each.ariaLabel ?? each.textContent))!
  button.focus()
  await userEvent.keyboard('{Enter}')
}

it('in the place of a row that was deleted its next one has the focus, and no button that a held key would press', async () => {
  const [names, setNames] = createSignal(['Aebi', 'Bieri', 'Christen'])
  const drop = (name: string): void => void setNames(names().filter((each) => each !== name))
  show(() => <List each={names()}>{(name) => <p>{name}<Button label={`Delete ${name}`} onPress={() => drop(name)}>×</Button></p>}</List>)
  await press('Delete Bieri')
  // The text of the whole row, name and ×; a focused button would give the × alone.
  await expect.poll(focused).toBe('Christen×')
  await userEvent.keyboard('{Enter}')
  // The second Enter fell on the row, which no key presses, so Christen is still there.
  expect(names()).toEqual(['Aebi', 'Christen'])
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement!.ariaLabel).toBe('Delete Christen')
})

it('who has turned to the last page is still at the pager', async () => {
  const [current, setCurrent] = createSignal(1)
  show(() => <Pager title={`${current()} of 2`} isFirst={current() === 1} isLast={current() === 2} onTurn={(step) => setCurrent(current() + step)} />)
  await press('Next')
  await expect.poll(focused).toBe('2 of 2')
})

it('a button that shows by its own mark that it has saved says so, too', async () => {
  const { save } = createRequests()
  const [isSaved, setSaved] = createSignal(false)
  show(() => <><DoneSign /><Button isDone={isSaved()} disabled={isSaved()} onPress={() => save(async () => {}, () => setSaved(true))}>Save</Button></>)
  await press('Save')
  const said = (): string | null | undefined => document.querySelector('[role=status] [aria-label]')?.ariaLabel
  await expect.poll(said).toBe('Done')
})
