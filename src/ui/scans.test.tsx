/*
 * Types codes at mounted controls and checks who ends up with them: the screen, a sheet, a field
 * or nobody. `show` mounts a view together with the layers that questions need, `scans` sets what
 * the one shared card wants, and `type` sends keys with times of its own. What controls and takers
 * receive lands in `heard`; refusals are counted in `error`. `scans` has to be set before the keys
 * come, and where neither an end key nor a tap follows them, `pause` must run before anything is
 * settled.
 */
import { createSignal, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import * as sounds from '../device/sounds'
import {
  askText, Button, confirm, DateField, hearScanners, keyPad, KeyPadView, ListRow, listgeneralOptions, MessageBox, NumberField, OptionsView,
  PasswordField, SearchField, Segmented, SelectField, Sheet, SwitchField, TextField, TimeField, type Card, type Scans,
} from './'
import './styles/index.css'

// The real functions still run; the spy only adds a record of their calls.
vi.mock('../device/sounds', { spy: true })

const CODE = '4006381333931'
/** What the screen hears of its controls and of the scanner. */
let heard: unknown[] = []
/**
 * Takes one argument on purpose: a screen is also handed `scanNext`, which must not land in the
 * list. It reads `heard` anew at each call, because tests put a new array there.
 */
const hear = (what: unknown): unknown => heard.push(what)
let scans: Scans | undefined
/**
 * A getter, since the card is handed over once while `scans` changes from test to test. With
 * undefined the card has no `scans` at all, as a screen that knows nothing of codes.
 */
const card: Card = { id: 'Screen', view: () => null, get scans() { return scans && (() => scans!) } }
const error = vi.mocked(sounds.playScan)

let dispose = (): void => {}
function show(view: () => JSX.Element): void {
  dispose()
  dispose = render(() => <><main>{view()}</main><OptionsView /><KeyPadView /><MessageBox /></>, document.body)
}
beforeAll(async () => {
  // Once for the whole file: the listeners sit on the window and are never taken off, so a second
  // call would hear each key twice. What the reader has learnt of a scanner also lasts from one
  // test to the next.
  hearScanners(() => card)
  // It loses the first of several messages that find it closed.
  await cdp().send('Runtime.evaluate', { expression: '1' })
})
beforeEach(() => {
  heard = []
  scans = undefined
  error.mockClear()
  // Only these two are replaced. `performance.now()`, `Date.now()` and the times of events stay
  // real, and the code under test compares them with its clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
  keyPad.disable()
  dispose()
  dispose = () => {}
})

/** A message hears no key before anybody can have read it. */
const READING = 450

/**
 * Keys keep their own time, in milliseconds, however late a busy machine hears of them. The page's clock stands still
 * until `pause`.
 */
async function type(text: string, pauses: number[], ends: string[]): Promise<void> {
  // In seconds, as the protocol wants it. The first key already lies past the time in which a
  // message is deaf.
  let timestamp = (Date.now() + READING) / 1000
  const keys = [...[...text].map((key) => ({ key, text: key })), ...ends.map((key) => ({ key, text: '\r' }))]
  // All keys are sent without waiting for answers, so the machine's speed has no say in their
  // times. The pauses are used in turn: [0, 0, 0, 0, 90] puts 90 ms before the 5th and 10th key,
  // which cuts 13 digits and Enter into lumps of 4, 5 and 5.
  await Promise.all(keys.flatMap((key, index) => {
    timestamp += pauses[index % pauses.length] / 1000
    const press = { ...key, timestamp }
    return (['keyDown', 'keyUp'] as const).map((kind) => cdp().send('Input.dispatchKeyEvent', { type: kind, ...press }))
  }))
}
/**
 * If the clock finds itself too late by real time, it is set once more; running all timers gets
 * through that too.
 */
const pause = (): unknown => vi.runAllTimers()
const scan = (code = CODE, ends = ['Enter']): Promise<void> => type(code, [8], ends)
const focused = (): HTMLInputElement => document.activeElement as HTMLInputElement

const options = [{ value: 1, label: 'One' }, { value: 4, label: '4' }]
const onEnter = (): unknown => hear('Enter')
const field = { label: 'It', onInput: hear, onEnter }

it.each<[control: string, view: () => JSX.Element, holds: string, code?: string]>([
  ['a number', () => <NumberField {...field} value={12} />, '12'],
  ['a number with the keypad', () => { keyPad.enable(); return <NumberField {...field} value={12} /> }, '12'],
  ['a day', () => <DateField {...field} value="2026-12-24" />, '2026-12-24'],
  ['an empty day', () => <DateField {...field} value="" />, ''],
  ['a time', () => <TimeField {...field} value="08:30" />, '08:30'],
  ['a choice', () => <SelectField label="It" options={options} value={1} onChange={hear} />, '1'],
  // A blank presses them as soon as the key is released.
  ['a switch', () => <SwitchField label="It" checked={false} onChange={hear} />, 'on', '400 638 1333'],
  ['a few choices', () => <Segmented label="It" options={options} value={4} onChange={hear} />, 'on', '400 638 1333'],
  ['a button', () => <Button onPress={() => hear('pressed')}>It</Button>, '', '400 638 1333'],
  ['a row', () => <ListRow onPress={() => hear('pressed')}>It</ListRow>, '', '400 638 1333'],
])('a code that is typed into %s changes and presses nothing', async (_, view, holds, code = CODE) => {
  // The calls of `error` add up over the three rounds: the 1 in the last row is still the refusal
  // of the second, and a wanted code sounds nothing there.
  for (const [wanted, expected, errors] of [[undefined, [], 0], ['refused', [], 1], [hear, [code], 1]] as const) {
    scans = wanted
    show(view)
    const control = document.querySelector<HTMLInputElement>('main :is(input, select, button)')!
    control.focus()
    await scan(code)
    // A date field with half a date in it also has the value '', so only `badInput` shows that
    // digits were left behind.
    expect([heard, error.mock.calls.length, control.value, control.validity.badInput]).toEqual([expected, errors, holds, false])
  }
})

it.each<[control: string, view: () => JSX.Element, end: unknown]>([
  ['a text', () => <TextField {...field} value="" />, 'Enter'],
  ['a password', () => <PasswordField {...field} value="" />, 'Enter'],
  ['a search', () => <SearchField label="It" value="" onSearch={(text, isAsked) => hear(isAsked && text)} />, CODE],
])('a code that is typed into %s is text with its Enter, unless the screen wants it', async (_, view, end) => {
  for (const wanted of [undefined, 'refused'] as const) {
    scans = wanted
    show(view)
    document.querySelector('input')!.focus()
    await scan()
    // Only the last entry counts, as the typing itself may be heard before it. A screen that
    // refuses codes makes no sound here, because text in a text field is no scan.
    expect([focused().value, heard.at(-1), error.mock.calls.length]).toEqual([CODE, end, 0])
  }
  ;[heard, scans] = [[], hear]
  show(view)
  document.querySelector('input')!.focus()
  await scan()
  // Now the screen comes first: the field gets back its empty value and Enter is swallowed, so the
  // code is the only entry.
  expect([focused().value, heard]).toEqual(['', [CODE]])
})

it.each<[over: string, ask: () => Promise<unknown>, code?: string]>([
  ['a message', async () => hear(await confirm('harmless', 'Info', 'Go on?')), '30'],
  ['a list', async () => hear(await listgeneralOptions({ options: [{ Id: 4, name: 'Four' }] }))],
  ['a question for a number', async () => hear(await askText('Info', 'How many?', '4', { isNumber: true }))],
])('%s is answered by no scan; that goes to the screen beneath', async (_, ask, code = CODE) => {
  scans = hear
  show(() => null)
  void ask()
  await scan(code)
  expect(heard).toEqual([code])
  await page.getByRole('button', { name: /Cancel|No/ }).click()
  // The second entry is the answer to the button. It can only come if the scan, with its Enter,
  // had left the question open.
  await expect.poll(() => heard.length).toBe(2)
})

it('a question for a text is answered with a scan, also over a screen that wants codes', async () => {
  scans = hear
  show(() => null)
  void askText('Info', 'Which one?').then(hear)
  await scan()
  // A message box is no covering sheet, so its text field keeps the code and Enter goes through to
  // answer. Had the screen got the code as well, there would be two entries.
  await expect.poll(() => heard).toEqual([CODE])
})

it('a sheet keeps scans from the screen beneath, or takes them itself', async () => {
  scans = () => hear('beneath')
  const [isOpen, setOpen] = createSignal(true)
  show(() => <Sheet open={isOpen()} onClose={() => setOpen(false)}><Button onPress={() => hear('OK')}>OK</Button></Sheet>)
  await scan()
  // The sheet has no `onScan` but the card wants codes, which makes it a refusal: one error sound,
  // and Enter doesn't press OK.
  expect([heard, error.mock.calls]).toEqual([[], [[true]]])
  show(() => <Sheet open onScan={hear} onClose={() => {}}><TextField {...field} value="" /></Sheet>)
  await scan()
  expect(heard).toEqual([CODE])
})

it.each<[scanner: string, pauses: number[], ends: string[]]>([
  ['ends its codes with nothing', [8], []],
  ['ends them with two keys', [8], ['Tab', 'Enter']],
  ['comes in lumps', [0, 0, 0, 0, 90], ['Enter']],
])('a scanner that %s presses nothing', async (_, pauses, ends) => {
  scans = hear
  show(() => <Button onPress={() => hear('pressed')}>It</Button>)
  document.querySelector('button')!.focus()
  await type(CODE, pauses, ends)
  pause()
  expect(heard).toEqual([CODE])
  // Tab would have moved the focus away, had it got through.
  expect(focused().textContent).toBe('It')
})

it.each<[what: string, code: string, pauses: number[], ends: string[]]>([
  ['a short code', '4011', [8], ['Enter']],
  ['a letter', 'C', [8], ['Tab']],
  ['what comes slowly', 'C-30 B', [900], ['Enter']],
  ['what comes slowly, and ends with two keys', CODE, [40, 700], ['Tab', 'Enter']],
])('where nobody types, %s is a code and presses nothing', async (_, code, pauses, ends) => {
  const button = (): JSX.Element => <Button onPress={() => hear('pressed')}>It</Button>
  const choice = (): JSX.Element =>
    <SelectField label="It" options={[...options, { value: 5, label: 'C' }]} value={1} onChange={hear} />
  // A choice is not tried with 'refused': only under a screen that takes codes do slow keys on it
  // count as a scanner's. The option "C" is there because that letter alone would choose it.
  for (const [view, wanted, expected] of [[button, hear, [code]], [choice, hear, [code]], [button, 'refused', []]] as const) {
    ;[heard, scans] = [[], wanted]
    show(view)
    document.querySelector<HTMLElement>('main :is(select, button)')!.focus()
    await type(code, pauses, ends)
    pause()
    expect(heard).toEqual(expected)
  }
})

it('a tap while a scanner is typing leaves its code whole', async () => {
  scans = hear
  show(() => <Button onPress={() => hear('pressed')}>It</Button>)
  const button = document.querySelector('button')!
  // Runs once, so the tap falls between the first digit and the second.
  document.addEventListener('keyup', ({ timeStamp }) => {
    const tap = new PointerEvent('pointerdown', { bubbles: true })
    // An event made here bears the real time, but the keys are dated ahead. With the key's own
    // time the tap falls within the code.
    Object.defineProperty(tap, 'timeStamp', { value: timeStamp })
    button.dispatchEvent(tap)
    button.click()
  }, { once: true })
  await scan()
  expect(heard).toEqual(['pressed', CODE])
})

it('a search that begins while somebody goes on typing marks nothing: the next key would replace it all', async () => {
  scans = hear
  const [text, setText] = createSignal('')
  show(() => <SearchField label="It" value={text()} onSearch={setText} />)
  document.querySelector('input')!.focus()
  // 600 ms after "Ris" leave time for a search to begin. If that marked the text, "ot" would
  // replace it and "otto" would be left.
  for (const [part, later] of [['Ris', 600], ['ot', 60], ['to', 0]] as const) {
    await type(part, [90], [])
    vi.advanceTimersByTime(later)
  }
  // The field tells its text when the typing is settled, and no end key does that here.
  pause()
  expect([focused().value, text()]).toEqual(['Risotto', 'Risotto'])
})

it('Enter alone presses what has the focus, also some time after a code', async () => {
  scans = hear
  show(() => <Button onPress={() => hear('pressed')}>It</Button>)
  document.querySelector('button')!.focus()
  await type('4011', [8], ['Enter'])
  // At least 360 ms after the Enter before: the code took 40 ms of its own run, this key comes 400
  // ms into the next. By then the quiet time is over, and with nothing typed the key is left to
  // the browser.
  await type('', [400], ['Enter'])
  expect(heard).toEqual(['4011', 'pressed'])
})

it('what a quick typist types is heard, before Enter and before the next tap, and replaces what was marked', async () => {
  scans = hear
  const number = (): unknown => hear('tapped')
  show(() => <><NumberField {...field} value={12} /><Button onPress={number}>Save</Button></>)
  const input = page.getByLabelText('It')
  ;(input.element() as HTMLInputElement).select()
  await scan()
  // It has lost the focus: what is typed next would be about another product.
  ;(input.element() as HTMLInputElement).select()
  // Six digits at 60 ms are a quantity. They replace the marked 12 and are told as one entry,
  // before Enter is heard.
  await type('412567', [60], ['Enter'])
  expect(heard).toEqual([CODE, '412567', 'Enter'])
  // No end key: the tap itself must settle this, so that the field tells 4125677 before the button
  // is pressed.
  await type('7', [0], [])
  await userEvent.click(page.getByRole('button', { name: 'Save' }))
  expect(heard.slice(3)).toEqual(['4125677', 'tapped'])
})

it('a slow scanner counts nothing where codes come between quantities', async () => {
  // Thirteen digits are a code even at 90 ms where the screen takes or refuses codes, and the 12
  // comes back. Where it does neither, they stay as a number and Enter counts.
  for (const [wanted, expected, holds] of [[hear, [CODE], '12'], ['refused', [], '12'], [undefined, [CODE, 'Enter'], CODE]] as const) {
    ;[heard, scans] = [[], wanted]
    show(() => <NumberField {...field} value={12} />)
    focused().blur()
    document.querySelector('input')!.select()
    await type(CODE, [90], ['Enter'])
    expect([heard, document.querySelector('input')!.value]).toEqual([expected, holds])
  }
})

it('a page that was busy may hear its clock before the rest of a code', async () => {
  scans = hear
  // Then it doesn't wait for an end.
  await type(CODE, [8], [])
  pause()
  heard = []
  const start = performance.now()
  const press = (key: string, index: number): void => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true })
    // Dates the keys 8 ms apart, however late they are sent; by their own times the wait below
    // would split the code.
    Object.defineProperty(event, 'timeStamp', { value: start + 8 * index })
    document.body.dispatchEvent(event)
  }
  const keys = [...CODE]
  keys.slice(0, 7).forEach(press)
  const free = performance.now() + 400
  // Blocks in real time, since the lateness is measured with `performance.now()`, which the fake
  // timers leave alone.
  while (performance.now() < free);
  // Fires the overdue clock but not the one it sets in its place; running all timers would settle
  // "4006381" as a code of its own, before "333931" comes.
  vi.runOnlyPendingTimers()
  keys.slice(7).forEach((key, index) => press(key, index + 7))
  pause()
  expect(heard).toEqual([CODE])
})
