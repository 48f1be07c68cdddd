/*
 * Plays double, triple and finger taps in a real browser against the listeners that dropEchoes
 * puts on the document. Each test renders its buttons with show, presses them and compares what
 * was counted or answered. They share that document, so afterEach takes the view away and lets
 * enough time pass that no test begins within the double tap of the one before.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BtnDeleteToggle, Button, confirm, dropEchoes, keyPad, KeyPadView, MessageBox, Pager, StepButton, typesNumber } from './'
import './styles/index.css'

/**
 * Must be no shorter than DOUBLE_TAP, since a press sooner after the last one can still be
 * dropped.
 */
const INTERVAL = 400
let end = (): void => {}
/** When the last finger came down. */
let tapped = 0
// Once for the whole run: the listeners stay on the document, and a second call would add another
// pair.
beforeAll(dropEchoes)
afterEach(async () => {
  end()
  // Sooner, the next click would be taken for the second half of the last one.
  const wait = Math.max(tapped - performance.now(), 0) + INTERVAL
  // `tap` sets its clock ahead without waiting. If that is 300 ms ahead, this waits 700 ms; if it
  // has passed already, 400.
  await new Promise((resolve) => { setTimeout(resolve, wait) })
})
/**
 * The card is the layer that layerOf finds for these buttons, and MessageBox stands outside it,
 * where the questions of `confirm` come up.
 */
const show = (view: () => JSX.Element): void =>
  void (end = render(() => <><section class="card">{view()}</section><MessageBox /></>, document.body))
const button = (name: string) => page.getByRole('button', { name, exact: true })

it('a double click answers no question that it has brought up, and a look later a click does', async () => {
  const answers: boolean[] = []
  const ask = async (): Promise<void> => void answers.push(await confirm('harmless', 'Info', 'No changes allowed afterwards. Go on?'))
  // Over the whole screen, so that it lies under "Yes" wherever the box comes up.
  show(() => <div class="everywhere"><Button onPress={ask}>Save</Button></div>)
  document.querySelector<HTMLElement>('.everywhere button')!.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%'
  // This first round only measures where "Yes" comes up. It is answered with "No", hence the false
  // that leads the answers.
  await button('Save').click()
  const { x, y, width, height } = button('Yes').element().getBoundingClientRect()
  await button('No').click()
  // Save begins at the window's corner, so the middle of "Yes" serves as a position within it. The
  // first click asks, the second falls on "Yes"; had it counted, a true would follow the false.
  await userEvent.dblClick(button('Save'), { position: { x: x + width / 2, y: y + height / 2 } })
  expect(answers).toEqual([false])
  await button('Yes').click()
  await expect.poll(() => answers).toEqual([false, true])
})

it('a double click on "Delete" only arms it, and nothing beside it moves', async () => {
  let deleted = 0
  show(() => <><BtnDeleteToggle of="it" onPress={() => deleted++} /><Button onPress={() => {}}>Beside</Button></>)
  const place = () => button('Beside').element().getBoundingClientRect().x
  const before = place()
  await userEvent.dblClick(button('Delete'))
  // The second click finds another name at the same place, so isMeant refuses it. Equal places
  // show that the new words take no other width.
  expect([deleted, place()]).toEqual([0, before])
  await button('CONFIRM').click()
  expect(deleted).toBe(1)
})

it('a double click reaches no button that has come where the first one was', async () => {
  let sent = 0
  const [isSaved, setSaved] = createSignal(false)
  // "Send" is put before "Save" and so takes its place, where the second click then lands.
  show(() => (
    <>
      {isSaved() && <Button onPress={() => sent++}>Send</Button>}
      <Button onPress={() => setSaved(true)}>Save</Button>
    </>
  ))
  await userEvent.dblClick(button('Save'))
  expect([isSaved(), sent]).toEqual([true, 0])
  await button('Send').click()
  expect(sent).toBe(1)
})

/** With a finger, on whatever lies there. Fingers keep their own time, however busy the machine. */
function tap(x: number, y: number, after = 150): void {
  // Only the events' own time moves on, by 150 ms unless told otherwise; nothing here waits.
  tapped += after
  const target = document.elementFromPoint(x, y)!
  const at = { bubbles: true, cancelable: true, clientX: x, clientY: y, detail: 1 }
  const down = new PointerEvent('pointerdown', { ...at, detail: 0, pointerType: 'touch' })
  // An event's timeStamp is read-only, so a property of its own has to cover it.
  Object.defineProperty(down, 'timeStamp', { value: tapped })
  target.dispatchEvent(down)
  // Sent to the same target even if the pointerdown was cancelled, so the click listener has to
  // stop it by itself. It needs detail 1, as clicks with 0 pass for those of a key.
  target.dispatchEvent(new MouseEvent('click', at))
}

it('a double tap types nothing on the keypad that it has brought up, and its "Enter" answers one question', async () => {
  const answers: string[] = []
  const [question, setQuestion] = createSignal(0)
  const next = (): void => void setQuestion(question() + 1)
  // The ref runs before the field is in the page, where focus would do nothing; the microtask
  // comes after.
  const asked = (number: number): JSX.Element => (
    <input aria-label={`Question ${number}`} onKeyDown={({ currentTarget }) => { answers.push(currentTarget.value); next() }}
      ref={(field) => { typesNumber()(field); queueMicrotask(() => field.focus()) }} />
  )
  keyPad.enable()
  // The number makes each question a layer of its own, though the keys of the keypad stay where
  // they are.
  show(() => (
    <div data-layer={String(question())}>
      {question() ? asked(question()) : <div class="everywhere"><Button onPress={next}>Begin</Button></div>}
      <KeyPadView />
    </div>
  ))
  document.querySelector<HTMLElement>('.everywhere button')!.style.cssText = 'position: fixed; inset: 0; width: 100%'
  const [x, y] = [innerWidth / 2, innerHeight - 100]
  // From here the taps come at 150, 300, 700, 850 and 1000 ms: the second is an echo of the first,
  // and "5" comes late enough to count.
  tapped = performance.now()
  tap(x, y)
  await expect.element(page.getByRole('group', { name: 'Keypad' })).toBeVisible()
  tap(x, y)
  expect(document.querySelector('input')!.value).toBe('')

  const press = (name: string, after?: number): void => {
    const { left, top } = page.getByRole('button', { name, exact: true }).element().getBoundingClientRect()
    tap(left + 9, top + 9, after)
  }
  press('5', INTERVAL)
  // Soon after "5", yet on another key: buttons are at least 44 pixels wide, and a second tap lies
  // within 40.
  press('Enter')
  await expect.element(page.getByLabelText('Question 2')).toHaveFocus()
  // Same key, same place, 150 ms later, but the layer has gone from 1 to 2, so the second question
  // stays unanswered.
  press('Enter')
  expect(answers).toEqual(['5'])
})

it('quick taps on "+" all count, also while the last one is at work, and in a row that is made anew', async () => {
  const [count, setCount] = createSignal([0])
  async function more(): Promise<void> {
    setCount(([last]) => [last + 1])
    // Never ends, so the later taps come while the first is still at work.
    await new Promise(() => {})
  }
  // A plain map makes the row anew with each count. The new button passes for the old one by its
  // name and by lying less than 22 pixels away.
  show(() => <>{count().map((number) => <p>{number} <StepButton by={1} label="One more" onPress={more} /></p>)}</>)
  await userEvent.tripleClick(button('One more'))
  expect(count()).toEqual([3])
})

it('of quick taps on "Next" each turns a page that is built anew', async () => {
  const [shown, setShown] = createSignal(1)
  const turn = (step: number): unknown => setShown(shown() + step)
  // `keyed` builds a new Pager for each number. Counting starts at 1, as Show would show nothing
  // for 0.
  show(() => <Show when={shown()} keyed><Pager title="" isFirst={false} isLast={false} onTurn={turn} /></Show>)
  await userEvent.tripleClick(button('Next'))
  expect(shown()).toBe(4)
})

it('what is at work is not begun again, until it has ended', async () => {
  const ends: (() => void)[] = []
  show(() => <Button onPress={() => new Promise<void>((resolve) => void ends.push(resolve))}>Start</Button>)
  // Name and place stay the same, so the second click is no echo: it is Button that must refuse it
  // while the promise is open.
  await userEvent.dblClick(button('Start'))
  expect(ends).toHaveLength(1)
  ends[0]()
  await button('Start').click()
  expect(ends).toHaveLength(2)
})
