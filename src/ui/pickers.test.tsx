/*
 * Drives the option lists, keypad, date and search fields, signature pad and sheets in a real
 * browser. Before each test a number field is rendered with the views in which the pop-ups appear;
 * `listgeneralOptions`, `popUpOptionsShow` and `openSignature` open something there and return a
 * promise. A test keeps that promise, works the page as a user would, and only then awaits the
 * answer, which would otherwise never come. What a test renders besides, it removes itself.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import {
  DateField, keyPad, KeyPadView, listgeneralOptions, NumberField, openSignature, OptionsView, popUpOptionsShow, SearchField, Sheet, SignatureView,
} from './'
import './styles/index.css'

let dispose: () => void
/**
 * What the Quantity field reported last. It isn't reset between tests, so a test must type before
 * it reads this.
 */
let typed = ''
beforeEach(() => {
  dispose = render(() => (
    <><NumberField label="Quantity" value={0} onInput={(value) => (typed = value)} /><OptionsView /><SignatureView /><KeyPadView /></>
  ), document.body)
})
// The keypad object is shared by the tests, so one that enables it must not leave it on for the
// next.
afterEach(() => { keyPad.disable(); dispose() })

/**
 * Seven towns, one more than the six up to which a list has no search field. The Ids run from 0
 * (Aarau) to 6 (Zug).
 */
const towns = ['Aarau', 'Baden', 'Bern', 'Chur', 'Olten', 'Thun', 'Zug'].map((name, Id) => ({ Id, name }))

// `takes` decides whether the screen accepts the emptied day. Where a day is needed the signal
// keeps 2026-12-23, and leaving the field must bring that back; where it may be missing the field
// stays empty.
it.each([
  ['that the screen needs', (day: string) => !!day, '2026-12-23'],
  ['that may be missing', () => true, ''],
])('an emptied field is left, and the day %s stands there as the screen has it', async (_, takes, left) => {
  const [day, setDay] = createSignal('2026-12-23')
  onTestFinished(render(() => <DateField label="Day" value={day()} onInput={(value) => takes(value) && setDay(value)} />, document.body))
  const field = page.getByLabelText('Day')
  await field.fill('')
  // Until it is left, the field stays empty even if the screen refused the change; otherwise
  // nobody could clear it to type another day.
  await expect.element(field).toHaveValue('')
  ;(field.element() as HTMLElement).blur()
  await expect.element(field).toHaveValue(left)
})

it('a long list is searched, and one option is chosen', async () => {
  const choice = listgeneralOptions({ title: 'Town', options: towns })
  await page.getByRole('searchbox').fill('b')
  await expect.poll(() => page.getByRole('option').elements().map((row) => row.textContent)).toEqual(['Baden', 'Bern'])
  await page.getByRole('option', { name: 'Bern' }).click()
  expect(await choice).toEqual([{ Id: 2, name: 'Bern' }])
})

it('a search shows what fits best, wherever the list was scrolled to', async () => {
  // With nothing chosen, `findIndex` gives -1 and the list opens with room for -1 + 100 = 99 rows.
  // So all of these are drawn from the start, and scrolling adds none.
  const choice = listgeneralOptions({ options: Array.from({ length: 99 }, (_, Id) => ({ Id, name: `Rack ${Id}` })) })
  const list = page.getByRole('listbox').element()
  // Opening the list focuses its first row. That can scroll the row into view, so the test waits
  // for it before it scrolls down.
  await expect.poll(() => document.activeElement?.textContent).toBe('Rack 0')
  list.scrollTop = 9999
  await page.getByRole('searchbox').fill('rack')
  await expect.poll(() => list.scrollTop).toBe(0)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await choice
})

it('several options are switched on and off before they are taken', async () => {
  // Chur (3) and Thun (5) are chosen at first. The click on Thun takes it off and the one on Zug
  // adds 6, which leaves 3 and 6.
  const choice = listgeneralOptions({ title: 'Towns', options: towns, value: [3, 5], isMulti: true })
  await page.getByRole('option', { name: 'Thun' }).click()
  await page.getByRole('option', { name: 'Zug' }).click()
  await page.getByRole('button', { name: 'Done' }).click()
  expect((await choice as typeof towns).map(({ name }) => name)).toEqual(['Chur', 'Zug'])
})

it('"All" adds what the search shows to what is chosen, and without a search everything', async () => {
  // Thun (5) is chosen but hidden by the search for "b", so "All" has to keep it while it adds
  // Baden (1) and Bern (2).
  const choice = listgeneralOptions({ title: 'Towns', options: towns, value: [5], isMulti: true, hasAll: true })
  const all = page.getByRole('button', { name: 'All', exact: true })
  const chosen = () => page.getByRole('option', { selected: true }).elements().map((row) => row.textContent)
  const search = page.getByRole('searchbox')
  await search.fill('b')
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2)
  await all.click()
  await search.fill('')
  // The rows stand in the order of their names, although the ids were chosen as 5, 1, 2.
  await expect.poll(chosen).toEqual(['Baden', 'Bern', 'Thun'])
  await all.click()
  await page.getByRole('button', { name: 'Done' }).click()
  // The answer follows the order of choosing, so the ids are sorted before they are compared.
  // `toSorted` compares them as texts, which is right for single digits.
  expect((await choice as typeof towns).map(({ Id }) => Id).toSorted()).toEqual(towns.map(({ Id }) => Id))
})

it('the arrow keys walk from the chosen option', async () => {
  const choice = listgeneralOptions({ title: 'Town', options: towns, value: [2] })
  await expect.poll(() => document.activeElement?.textContent).toBe('Bern')
  // From Bern down to Chur and Olten, then up to Chur again. Only one row has a tabIndex of 0, so
  // Tab leaves the list instead of going to the next row.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowUp}{Tab}')
  expect(document.activeElement?.textContent, 'one stop for the whole list').toBe('Cancel')
  // Shift+Tab comes back to Chur, the row focused last, and Enter clicks it.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}')
  expect(await choice).toEqual([{ Id: 3, name: 'Chur' }])
})

it('a button list keeps its order and answers with the button pressed', async () => {
  const choice = popUpOptionsShow([{ Id: 1, name: 'Unit' }, { Id: 2, name: 'Case' }], 1)
  // Sorted by name, Case would come first; a button list is not sorted.
  await expect.poll(() => page.getByRole('dialog').getByRole('button').elements().map((button) => button.textContent)).toEqual(['Unit', 'Case'])
  await page.getByRole('button', { name: 'Case' }).click()
  expect(await choice).toMatchObject({ Id: 2 })
})

it('of the answers of a button list the given one is marked, and none beside it has the full colour', async () => {
  // Id 1 is the current one, so "Sold out" counts as pressed. Void has no look of its own and
  // isn't current, so it shows the plain background against which the others are compared.
  const choice = popUpOptionsShow([{ Id: 2, name: 'Here', look: 'confirm' }, { Id: 1, name: 'Sold out', look: 'danger' }, { Id: 3, name: 'Void' }], 1)
  const buttons = page.getByRole('dialog').getByRole('button')
  await expect.poll(() => buttons.elements().map((button) => button.getAttribute('aria-pressed'))).toEqual(['false', 'true', 'false'])
  const [here, soldOut, other] = buttons.elements().map((button) => getComputedStyle(button).backgroundColor)
  expect([here === other, soldOut === other]).toEqual([true, false])
  await page.getByRole('button', { name: 'Void' }).click()
  await choice
})

it('a tap beside a list puts it aside', async () => {
  const choice = popUpOptionsShow([{ Id: 1, name: 'Unit' }])
  const list = page.getByRole('dialog').element()
  const { left, top } = list.getBoundingClientRect()
  // Both clicks are sent to the dialog itself, so only their coordinates tell them apart: the
  // first lies 2 px within its corner, the second 2 px outside.
  for (const [clientX, clientY] of [[left + 2, top + 2], [left - 2, top - 2]]) list.dispatchEvent(new MouseEvent('click', { clientX, clientY }))
  expect(await choice).toBeUndefined()
})

it('the keypad types into the field that has the focus, and calculates', async () => {
  keyPad.enable()
  await page.getByLabelText('Quantity').click()
  for (const key of ['1', '2', 'Multiply', '3', 'Enter']) await page.getByRole('button', { name: key, exact: true }).click()
  // 12 times 3: the first Enter calculates and reports 36 but leaves the keypad open. The second
  // one closes it.
  expect([typed, keyPad.isShown()]).toEqual(['36', true])
  const enter = page.getByRole('button', { name: 'Enter' })
  // A lone pointerdown, without the release and click of a full tap, holds the moment at which the
  // finger is still down.
  enter.element().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, cancelable: true }))
  expect(keyPad.isShown(), 'while the finger is down, what lies beneath would get its tap').toBe(true)
  await enter.click()
  expect(keyPad.isShown()).toBe(false)
  // The first round ends with Clear pressed twice; the second taps the field again and presses
  // nothing more.
  for (const closing of [['Clear', 'Clear'], []]) {
    await page.getByLabelText('Quantity').click()
    expect(keyPad.isShown(), 'each tap on the field brings the keypad').toBe(true)
    for (const key of closing) await page.getByRole('button', { name: key, exact: true }).click()
  }
})

it('the keypad goes on with what a real keyboard has typed', async () => {
  keyPad.enable()
  const field = page.getByLabelText('Quantity')
  await field.click()
  // This goes into the field past the keypad, whose 3 must then continue the 12 instead of
  // starting a new number.
  await userEvent.keyboard('12')
  await page.getByRole('button', { name: '3', exact: true }).click()
  expect(typed).toBe('123')
  document.querySelector<HTMLElement>('.key4')!.focus()
  // Space clicks a focused button with no pointer event before it, so the keys must not depend on
  // touch alone.
  await userEvent.keyboard(' ')
  expect(typed, 'its keys can be pressed without a finger').toBe('1234')
  const input = field.element() as HTMLInputElement
  // The 5 replaces the marked 1234. Nothing is marked after that, so the 6 is added to it.
  input.select()
  await page.getByRole('button', { name: '5', exact: true }).click()
  await page.getByRole('button', { name: '6', exact: true }).click()
  expect(typed, 'a number that is marked makes way').toBe('56')
  // Blurring an element that lacks the focus does nothing, so the field gets it first.
  field.element().focus()
  field.element().blur()
  expect(keyPad.isShown(), 'it goes with the focus').toBe(false)
})

it('a number that is new counts without its Enter', async () => {
  keyPad.enable()
  const entered: string[] = []
  async function interrupted(value: string, keys: string[]): Promise<void> {
    keyPad.showCalc((entry) => entered.push(entry), value)
    for (const name of keys) await page.getByRole('button', { name, exact: true }).click()
    keyPad.hide()
  }
  // Hiding the keypad works out 3 times 6 and reports 18. The 12 was there before and is not new,
  // so it isn't reported. The 7 is reported by its Enter and not once more on hiding.
  await interrupted('', ['3', 'Multiply', '6'])
  await interrupted('12', [])
  await interrupted('', ['7', 'Enter'])
  expect(entered).toEqual(['18', '7'])
})

it('a count counts before a phone may close the page, and can be typed on afterwards', async () => {
  keyPad.enable()
  const entered: string[] = []
  keyPad.showCalc((entry) => entered.push(entry), '', document.body)
  await page.getByRole('button', { name: '1', exact: true }).click()
  // `document.hidden` is read-only, so its getter is replaced while the event is sent and restored
  // straight after.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  for (const name of ['2', 'Enter']) await page.getByRole('button', { name, exact: true }).click()
  // Hiding the page reports the 1 typed so far, and the 2 still joins it, so Enter gives 12 and
  // not 2.
  expect(entered).toEqual(['1', '12'])
})

it('the keypad leaves the field that it types into in view', async () => {
  // Forty rows of 44 px need 1760 px, so the container scrolls and its last row ends at the lower
  // edge, where the keypad appears.
  const rows = Array.from({ length: 40 }, (_, row) => (
    <input aria-label={`Row ${row}`} style="display:block;height:44px" onFocus={(event) => keyPad.keyPadFocus(event.currentTarget)} />
  ))
  const end = render(() => <div style="position:fixed;inset:0;overflow:auto">{rows}</div>, document.body)
  const last = page.getByLabelText('Row 39')
  await last.click()
  expect(last.element().getBoundingClientRect().bottom).toBeLessThan(document.querySelector('.keypad')!.getBoundingClientRect().top)
  keyPad.hide()
  // With 0 digits, `toBeCloseTo` allows a difference of less than half a pixel.
  expect(last.element().getBoundingClientRect().bottom, 'the room goes with the keypad').toBeCloseTo(innerHeight, 0)
  end()
})

it('a search is cleared with one tap', async () => {
  const [text, setText] = createSignal('butter')
  const end = render(() => <SearchField label="Find" value={text()} onSearch={setText} />, document.body)
  await page.getByRole('button', { name: 'Clear' }).click()
  // The focus must end up in the field, so that the user can type the next text without another
  // tap.
  expect([text(), document.activeElement?.getAttribute('aria-label')]).toEqual(['', 'Find'])
  end()
})

it('what was looked for makes way for the next text, once it was asked for or scanned', async () => {
  const [text, setText] = createSignal('')
  const end = render(() => <SearchField label="Find" value={text()} delay={0} onSearch={setText} />, document.body)
  const field = page.getByLabelText('Find')
  await field.click()
  await userEvent.keyboard('mi')
  await expect.poll(text).toBe('mi')
  // A pause alone doesn't finish a search: these letters continue "mi".
  await userEvent.keyboard('lk')
  await expect.poll(text).toBe('milk')
  // After Enter the next letter replaces the text, so this gives "tea" and not "milktea".
  await userEvent.keyboard('{Enter}tea')
  await expect.poll(text).toBe('tea')
  // A text set from outside, as by a scanner, makes way for the next key in the same manner.
  setText('7610000020019')
  await userEvent.keyboard('jam')
  await expect.poll(text).toBe('jam')
  end()
})

it('a pen\'s line keeps its thickness and its way, also where the browser tells only the newest place', async () => {
  void openSignature()
  const pad = document.querySelector('canvas')!
  // No real pointer is behind these events, and the browser's own `setPointerCapture` would throw
  // for an unknown id.
  Object.assign(pad, { setPointerCapture: () => {}, hasPointerCapture: () => true })
  const { left, top } = pad.getBoundingClientRect()
  const touch = (type: string, pointerType: string, x: number, pressure = 0): void => {
    // The length of the type serves as the pointer's id, 3 for "pen" and 5 for "touch", which
    // keeps the two apart.
    const event = new PointerEvent(type, { clientX: left + x, clientY: top + 50, pointerId: pointerType.length, pointerType, pressure })
    pad.dispatchEvent(Object.defineProperty(event, 'getCoalescedEvents', { value: undefined }))
  }
  // The pen draws from 50 to 100 without pressure and on to 150 with full pressure. In between, a
  // hand comes to rest at 300.
  touch('pointerdown', 'pen', 50)
  touch('pointermove', 'pen', 100)
  touch('pointerdown', 'touch', 300)
  touch('pointermove', 'pen', 150, 1)
  // `getImageData` counts in the canvas's own pixels, while the events use those of the page.
  const scale = pad.width / pad.getBoundingClientRect().width
  /** How many points of the drawing have ink, from top to bottom. */
  const thicknessAt = (x: number): number =>
    pad.getContext('2d')!.getImageData(Math.round(x * scale), 0, 1, pad.height).data.filter((alpha, index) => index % 4 === 3 && alpha > 128).length
  // 75 and 125 lie in the middle of the two strokes. 225 is halfway between the pen's end and the
  // hand, so ink there would mean that the two were joined.
  expect([75, 125, 225].map(thicknessAt), 'light, pressed, and nothing on the way to the resting hand').toEqual([2, 8, 0])
  await page.getByRole('button', { name: 'Cancel' }).click()
})

it('each record gets its own signature from the pad, and keeps it until somebody signs anew', async () => {
  const press = (name: string) => page.getByRole('button', { name }).click()
  // One touch without any movement is enough to count as a signature.
  const sign = (): void => {
    const pad = document.querySelector('canvas')!
    pad.setPointerCapture = () => {}
    const { left, top } = pad.getBoundingClientRect()
    pad.dispatchEvent(new PointerEvent('pointerdown', { clientX: left + 50, clientY: top + 50, pointerId: 1 }))
  }
  let signed = openSignature()
  sign()
  await press('Done')
  const order = await signed
  expect(order).toMatch(/^data:image/)

  signed = openSignature()
  expect(document.querySelector('#signature img'), 'the next record starts with an empty pad').toBeNull()
  sign()
  await press('Cancel')
  // Cancel drops what was drawn; undefined tells the caller that nothing changes.
  expect(await signed).toBeUndefined()

  signed = openSignature({ signature: order })
  expect(document.querySelector<HTMLImageElement>('#signature img')!.src).toBe(order)
  await press('Done')
  // Done without a new stroke gives undefined too, so an old signature isn't handed back as a new
  // one.
  expect(await signed).toBeUndefined()

  signed = openSignature({ signature: order })
  await press('Reset')
  await press('Done')
  // After Reset the answer is a text and not undefined, so the caller can tell a removed signature
  // from an untouched one.
  expect(await signed).toBe('')
})

it('a step back closes the keypad, and only the next one the sheet', async () => {
  keyPad.enable()
  const [isOpen, setOpen] = createSignal(true)
  const remove = render(() => (
    <Sheet title="Payment" open={isOpen()} onClose={() => setOpen(false)}>
      <NumberField label="Amount" value="12" onInput={() => {}} />
    </Sheet>
  ), document.body)
  await page.getByRole('textbox', { name: 'Amount' }).click()
  expect(keyPad.isShown()).toBe(true)
  // The keypad alone takes this first Escape; if it reached the sheet as well, the payment would
  // close too.
  await userEvent.keyboard('{Escape}')
  expect([keyPad.isShown(), isOpen()]).toEqual([false, true])
  await userEvent.keyboard('{Escape}')
  await expect.poll(isOpen).toBe(false)
  remove()
})

it('a pop-up beside its button stays on the screen when the tablet is turned', async () => {
  await page.viewport(1024, 768)
  // Holds the button that the pop-up stands by and whether it is open, in one: clearing it closes
  // the sheet.
  const [by, setBy] = createSignal<HTMLElement>()
  onTestFinished(render(() => (
    <>
      <button style={{ position: 'fixed', right: '10px', top: '10px' }} onClick={({ currentTarget }) => setBy(currentTarget)}>
        Filter
      </button>
      <Sheet title="Filter" open={!!by()} by={by()} onClose={() => setBy()}>Everything</Sheet>
    </>
  ), document.body))
  await page.getByRole('button', { name: 'Filter' }).click()
  const right = (): number => page.getByRole('dialog').element().getBoundingClientRect().right
  // An edge beyond 768 would be off the screen after the turn, so the pop-up has to move for the
  // last check to hold.
  await expect.poll(right).toBeGreaterThan(768)
  await page.viewport(768, 1024)
  await expect.poll(right).toBeLessThan(768)
})
