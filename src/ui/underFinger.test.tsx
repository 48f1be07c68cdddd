/*
 * Taps, drags and scrolls with a simulated finger while lists and messages change beneath it, and
 * checks which taps count. `dropStrayTaps` is started once for all tests; each then mounts its
 * view with `show`, which leaves the removal in `end`. Moments are passed to `finger` along with
 * the place, so a tap can be set 250 or 5000 milliseconds after a change. Changes that come
 * unasked may hold back a tap aimed at something else, while one that follows the user's own doing
 * may count at once.
 */
import { createSignal, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { finger, middleOf } from '../testing/finger'
import {
  Button, confirm, confirmUnbidden, DragHandle, dropStrayTaps, List, ListRow, MessageBox, Page, Sheet, StepButton, SwitchField,
} from './'
import { painted } from './painted'
import './styles/index.css'

/** In milliseconds: sooner than anybody sees that something has changed, and after that. */
const [AT_ONCE, LATER] = [250, 5000]
let end = (): void => {}
beforeAll(dropStrayTaps)
afterEach(() => end())

const show = (view: () => JSX.Element): void =>
  void (end = render(() => <section class="card" style="position: fixed; inset: 0; display: flex; flex-direction: column">{view()}</section>, document.body))
/**
 * Without `exact`, "Product 3" would also match "Product 30", and `element()` needs a single
 * match.
 */
const find = (name: string): Element => page.getByRole('button', { name, exact: true }).element()
const plus = (name: string): Element => find(`+1: ${name}`)
const linesOf = (...names: string[]) => names.map((name) => ({ name }))
const many = linesOf(...Array.from({ length: 60 }, (_, place) => `Product ${place}`))

const products = linesOf('Ale', 'Beer', 'Cider', 'Draught')
/**
 * Later lists reuse these very objects, so their rows can stay; a copy with the same name makes a
 * new row, as one test below needs.
 */
const [ale, beer, ...others] = products
const [lines, setLines] = createSignal(products)
let pressed: string[] = []
const body = (): Element => document.querySelector('.page > .body')!

async function showLines(): Promise<void> {
  pressed = []
  setLines(products)
  show(() => (
    <Page>
      <List each={lines()} isGradual>
        {({ name }) => (
          <div style="display: flex; height: 60px">
            <input aria-label={name} style="flex: 1" />
            <StepButton by={1} label={`+1: ${name}`} onPress={() => pressed.push(name)} />
          </div>
        )}
      </List>
    </Page>
  ))
  await painted()
}

const sizes = { phone: [390, 844], tablet: [1024, 768] } as const
describe.each(Object.entries(sizes))('on a %s', (_, [width, height]) => {
  beforeAll(() => page.viewport(width, height))
  beforeEach(showLines)

  it('a "+" that has jumped under the finger does not count, nor does it take the focus', async () => {
    await finger.comesDown(plus('Beer'))
    // The rows are 60 pixels high, so the new first row pushes Ale's "+" to where the finger holds
    // Beer's. The release must count for neither.
    setLines([...linesOf('Scanned'), ...products])
    await finger.lifts()
    await finger.comesDown(document.querySelector('[aria-label=Beer]')!, Date.now() + LATER)
    // Now the rows move back up, and the finger that came down on Beer's input lifts over Cider's
    // row. Neither input may take the focus.
    setLines(products)
    await finger.lifts(Date.now() + LATER)
    expect(document.activeElement).toBe(document.body)
    await finger.taps(plus('Draught'), Date.now() + 2 * LATER)
    await expect.poll(() => pressed).toEqual(['Draught'])
  })

  it('a finger that is on its way when the list changes, or scrolls by itself, presses nothing', async () => {
    let time = Date.now()
    setLines([...linesOf('Scanned'), ...products])
    await finger.taps(plus('Beer'), time + AT_ONCE)
    await finger.taps(plus('Beer'), time + LATER)
    setLines(many)
    await painted()
    // The rows come in gradually, and a browser limits `scrollTop` to the height that is there, so
    // 1200 needs them first.
    await expect.poll(() => document.querySelectorAll('li').length).toBe(many.length)
    time = Date.now()
    body().scrollTop = 1200
    await painted()
    await finger.taps(plus('Product 22'), time + AT_ONCE)
    await finger.taps(plus('Product 23'), time + LATER)
    await expect.poll(() => pressed).toEqual(['Beer', 'Product 23'])
  })

  it('free goods push the rows below: quick taps on the row above them all count', async () => {
    const time = Date.now()
    // Kept as numbers, since Cider moves down a row: the tap at 150 then lands on Free beer, and
    // must count for neither.
    const { x, y } = middleOf(plus('Cider'))
    await finger.taps(plus('Beer'), time)
    setLines([ale, beer, ...linesOf('Free beer'), ...others])
    await finger.taps({ x, y }, time + 150)
    for (const next of [300, 450]) await finger.taps(plus('Beer'), time + next)
    await expect.poll(() => pressed).toEqual(['Beer', 'Beer', 'Beer'])
  })

  it('quick taps count in rows that are made anew, and so does the one that a row is made anew beneath', async () => {
    for (const next of [0, 150, 300]) {
      await finger.taps(plus('Beer'), Date.now() + next)
      setLines(products.map((line) => ({ ...line })))
    }
    await finger.comesDown(plus('Cider'))
    // The button that was pressed is gone by the time the finger lifts; the one in its place has
    // the same label, and the press still counts.
    setLines(products.map((line) => ({ ...line })))
    await finger.lifts()
    await expect.poll(() => pressed).toEqual(['Beer', 'Beer', 'Beer', 'Cider'])
  })
})

it('a thumb that comes down between two buttons, and moves a little, presses one of them', async () => {
  await showLines()
  const [{ x, y: above }, { y: below }] = [middleOf(plus('Beer')), middleOf(plus('Cider'))]
  // The middle lies where the two rows meet; 8 pixels further down, Cider's button is nearer than
  // Beer's and gets the press.
  const y = (above + below) / 2
  await finger.comesDown({ x, y })
  await finger.moves({ x, y: y + 8 })
  await finger.lifts()
  await expect.poll(() => pressed).toEqual(['Cider'])
})

it('of quick taps each deletes the row that has come up, and one on its way to another row does nothing', async () => {
  const [left, setLeft] = createSignal(linesOf('Ale', 'Beer', 'Cider', 'Draught', 'Elder', 'Fizz'))
  const remove = (line: { name: string }): unknown => setLeft(left().filter((other) => other !== line))
  show(() => <List each={left()}>{(line) => <ListRow onPress={() => remove(line)}>{line.name}</ListRow>}</List>)
  await painted()
  // A fixed point, not a row: Ale, Beer and Cider come up there one after the other and are
  // deleted.
  const first = middleOf(find('Ale'))
  const time = Date.now()
  for (const tap of [0, 150, 300]) {
    await finger.taps(first, time + tap)
    await painted()
  }
  // The rows have just moved up, and this tap aims at another place than the quick ones before it,
  // so Elder stays.
  await finger.taps(find('Elder'), time + 400)
  await expect.poll(() => left().map(({ name }) => name)).toEqual(['Draught', 'Elder', 'Fizz'])
})

it('search results that arrive between press and release open nobody else', async () => {
  const opened: string[] = []
  const [found, setFound] = createSignal(linesOf('Aebi', 'Berg', 'Carl'))
  show(() => <List each={found()}>{({ name }) => <ListRow onPress={() => opened.push(name)}>{name}</ListRow>}</List>)
  await painted()
  await finger.comesDown(find('Berg'))
  // Berg gives way to Bakehouse beneath the finger, and the release must open neither.
  setFound(linesOf('Bakery', 'Bakehouse'))
  await finger.lifts()
  await finger.taps(find('Bakery'), Date.now() + LATER)
  await expect.poll(() => opened).toEqual(['Bakery'])
})

it('a tap on a caption turns its switch', async () => {
  const [isOn, setOn] = createSignal(false)
  show(() => <SwitchField label="Chilled" checked={isOn()} onChange={setOn} />)
  await finger.taps(page.getByText('Chilled').element())
  await expect.poll(isOn).toBe(true)
})

it('whoever scrolls with a finger, and whoever sees a new list, needn\'t wait', async () => {
  await showLines()
  // Emptied and painted first, so that the products that follow are a new list and not a changed
  // one; Product 3 then counts without a wait.
  setLines([])
  await painted()
  setLines(many)
  await painted()
  await finger.taps(plus('Product 3'))
  await expect.poll(() => document.querySelectorAll('li').length).toBe(many.length)
  const time = Date.now()
  // A busy machine may halt for longer than a list rolls.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 700)
  await finger.comesDown({ x: 100, y: 500 }, time)
  // It rests at the end, so that the list doesn't roll on.
  for (const [moment, y] of [450, 400, 300, 200, 200].entries()) await finger.moves({ x: 100, y }, time + 100 * moment)
  await finger.lifts(time + 800)
  // From 500 up to 200 the finger travels 300 pixels, of which more than 200 must have become
  // scrolling.
  await expect.poll(() => body().scrollTop).toBeGreaterThan(200)
  // A hundred milliseconds after the finger has lifted: the list has moved, but by the user's own
  // hand.
  await finger.taps(plus('Product 9'), time + 900)
  clock.mockRestore()
  await expect.poll(() => pressed).toEqual(['Product 3', 'Product 9'])
})

it('whoever has opened another folder knows what is in it', async () => {
  const opened: string[] = []
  const [files, setFiles] = createSignal(linesOf('Forms', 'Prices'))
  const open = (name: string): void => {
    opened.push(name)
    setFiles(linesOf('Winter', 'Summer'))
  }
  show(() => <List each={files()}>{({ name }) => <ListRow onPress={() => open(name)}>{name}</ListRow>}</List>)
  await painted()
  await finger.taps(find('Prices'))
  // The tap on Prices has itself replaced the list, so Summer counts after 250 milliseconds
  // already.
  await finger.taps(find('Summer'), Date.now() + AT_ONCE)
  await expect.poll(() => opened).toEqual(['Prices', 'Summer'])
})

it('whoever has chosen a filter in a sheet taps any of the rows that are left', async () => {
  const pressed: string[] = []
  const [left, setLeft] = createSignal(products)
  const [isOpen, setOpen] = createSignal(true)
  const choose = (): void => {
    setOpen(false)
    // Without Beer the rows below move up, Draught among them. The user's own tap in the sheet has
    // caused it, so 250 milliseconds are enough.
    setLeft([ale, ...others])
  }
  show(() => (
    <>
      <List each={left()}>{({ name }) => <ListRow onPress={() => pressed.push(name)}>{name}</ListRow>}</List>
      <Sheet open={isOpen()} onClose={() => {}}><Button onPress={choose}>Not beer</Button></Sheet>
    </>
  ))
  await painted()
  await finger.taps(find('Not beer'))
  await painted()
  await finger.taps(find('Draught'), Date.now() + AT_ONCE)
  await expect.poll(() => pressed).toEqual(['Draught'])
})

it('whoever has typed what to look for opens it as soon as it is there', async () => {
  const opened: string[] = []
  const [found, setFound] = createSignal(linesOf('Aebi', 'Berg', 'Carl'))
  show(() => <List each={found()}>{({ name }) => <ListRow onPress={() => opened.push(name)}>{name}</ListRow>}</List>)
  await painted()
  // Zurfluh wasn't in the list before and stands where Berg stood; the tap 250 milliseconds later
  // opens it all the same.
  setFound(linesOf('Berg', 'Zurfluh'))
  await finger.taps(find('Zurfluh'), Date.now() + AT_ONCE)
  await expect.poll(() => opened).toEqual(['Zurfluh'])
})

it('a finger on its way elsewhere answers nobody else\'s question; the user\'s own can be answered at once', async () => {
  const answers: boolean[] = []
  const save = async (): Promise<void> => void answers.push(await confirm('harmless', 'Warning', 'Save changes?'))
  show(() => <><Button onPress={save}>Back</Button><MessageBox /></>)
  const time = Date.now()
  void confirmUnbidden('Info', 'May support see your screen?').then((answer) => answers.push(answer))
  // Too soon for a question that nobody asked for: had this Yes counted, `answers` would begin
  // with true. The No after 5000 milliseconds is the one that counts.
  await finger.taps(find('Yes'), time + AT_ONCE)
  await finger.taps(find('No'), time + LATER)
  await expect.poll(() => answers).toEqual([false])
  await finger.taps(find('Back'), time + 2 * LATER)
  // Equally soon, but this question came up through the user's own tap on Back.
  await finger.taps(find('Yes'), time + 2 * LATER + AT_ONCE)
  await expect.poll(() => answers).toEqual([false, true])
})

it('after a row was dragged to its place, the next tap on any row counts at once', async () => {
  const pressed: string[] = []
  const [order, setOrder] = createSignal(products)
  const move = ({ name }: { name: string }) => (to: number): void => {
    const moved = order().find((line) => line.name === name)!
    // `to` counts without the dragged row, so that row is taken out first: Ale with 2 goes between
    // Cider and Draught.
    setOrder(order().filter((line) => line !== moved).toSpliced(to, 0, moved))
  }
  show(() => (
    <Page>
      <List each={order()}>
        {(line) => (
          <div style="display: flex; height: 60px">
            <ListRow onPress={() => pressed.push(line.name)}>{line.name}</ListRow>
            <DragHandle onMove={move(line)} />
          </div>
        )}
      </List>
    </Page>
  ))
  await painted()
  const { x, y } = middleOf(document.querySelector('.dragHandle')!)
  const time = Date.now()
  await finger.comesDown({ x, y }, time)
  // It rests at the end: a browser takes the next touch for the end of a throw.
  for (const [moment, way] of [[20, 40], [40, 80], [60, 130], [200, 130]]) {
    await finger.moves({ x, y: y + way }, time + moment)
    await painted()
  }
  await finger.lifts(time + 210)
  // From the middle of the first row, 130 pixels down end in the third, at 60 a row: place 2.
  await expect.poll(() => order().map(({ name }) => name)).toEqual(['Beer', 'Cider', 'Ale', 'Draught'])
  await finger.taps(find('Beer'), time + 300)
  await expect.poll(() => pressed).toEqual(['Beer'])
})
