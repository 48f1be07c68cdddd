/*
 * Checks, in a real browser, how the app behaves while work runs and questions are open: overlay,
 * message box, option list, notes, and saves and questions made by createRequests. Every test
 * starts with a freshly rendered overlay, message box and note view, and adds the views it needs
 * through show. Answers are promises that the test settles itself, so the order of events is
 * fixed. Where time matters, fake timers stand in for waiting, and settle lets promise callbacks
 * run in between. The open message and the running state belong to the page and not to a test,
 * hence the clean-up after each one.
 */
import { createSignal, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { onProblem } from '../framework/problems'
import {
  askText, askYesNo, BusyOverlay, Button, confirm, createRequests, DoneSign, doneSaving, Loading, LoadingDone, MessageBox, notePopUp, NoteView, onClick, OptionsView,
  popUpOptionsShow, PressArea, running, search_delay, Sheet, tell,
} from './'
import './styles/index.css'

/**
 * What afterEach has to undo: for each view its dispose function, followed by the removal of its
 * place.
 */
let endings: (() => void)[] = []
/** Each in a place of its own: whatever comes into an empty one takes all of it. */
function show(view: () => JSX.Element): void {
  const place = document.body.appendChild(document.createElement('div'))
  // render returns the function that disposes the view. It goes in ahead of the removal, so that
  // Solid takes down its own nodes before their parent leaves the page.
  endings.push(render(view, place), () => place.remove())
}
beforeEach(() => show(() => <><BusyOverlay /><MessageBox /><NoteView /></>))
// Real timers come back first, so that a test that stopped the clock can't hold up the next one.
// The views are still there when the overlay ends, and are disposed last.
afterEach(() => {
  vi.useRealTimers()
  LoadingDone()
  doneSaving.clearAll()
  endings.forEach((end) => end())
  endings = []
})

/** An answer that comes when the test says so. */
function later<T>() {
  // The promise runs its function at once, so both variables are set before later returns. Each
  // call of work hands out the same promise: two presses that share one later get the same answer.
  let resolve!: (answer: T) => void
  let reject!: (failure: unknown) => void
  const promise = new Promise<T>((answer, fail) => { [resolve, reject] = [answer, fail] })
  return { work: () => promise, resolve, reject }
}
/** Lets answers reach whoever waits, also while the clock stands still. */
async function settle(): Promise<void> {
  // Waits for microtasks alone, which fake timers leave running. Ten turns leave room for a chain
  // of several awaits between the answer and the code that shows it.
  for (let turn = 0; turn < 10; turn++) await Promise.resolve()
}
/**
 * Gives an empty string both when there is no box and when the box holds nothing, so tests can use
 * it to ask whether a message is open.
 */
const boxText = () => document.querySelector('.messageBox')?.textContent ?? ''
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

// The last column is compared with toBe, so the kinds of "nothing" are kept apart: Cancel on a
// text gives null, whereas OK on a plain message gives undefined.
it.each([
  ['Yes', 'question', 'yes', () => askYesNo('harmless', 'Title', 'Text')],
  ['No', 'question', 'no', () => askYesNo('harmless', 'Title', 'Text')],
  ['OK', 'question for a text', 'Main gate', () => askText('Title', 'Text', 'Main gate')],
  ['Cancel', 'question for a text', null, () => askText('Title', 'Text', 'Main gate')],
  ['OK', 'message', undefined, () => tell('Title', 'Text')],
])('%s on a %s answers %s', async (button, _, answer, ask) => {
  // The promise is kept and not awaited yet: it settles through the press that follows, so
  // awaiting it here would hang.
  const answered = ask()
  await press(button)
  expect(await answered).toBe(answer)
  expect(boxText()).toBe('')
})

it('a save says that it worked at the button that opened its menu, and one that fails says nothing there', async () => {
  const { save } = createRequests()
  const work = vi.fn(async () => {})
  const openMenu = async (): Promise<void> => {
    await popUpOptionsShow([{ Id: 1, name: 'Save' }])
    await save(work)
  }
  show(() => <><OptionsView /><DoneSign /><Button onPress={openMenu}>Menu</Button></>)
  const sign = page.getByLabelText('Done')
  const failed = vi.fn()
  onProblem(failed)
  // Applies to the first call alone. The second Save falls back to the function given to vi.fn,
  // which succeeds.
  work.mockRejectedValueOnce(new Error('The disk is full'))
  await press('Menu')
  await press('Save')
  // Waiting for the report of the failure makes the next check meaningful: without it, the sign
  // might be absent simply because the save had not ended yet.
  await expect.poll(() => failed.mock.calls.length).toBe(1)
  expect(sign.elements()).toEqual([])
  await press('Menu')
  await press('Save')
  await expect.element(sign).toBeVisible()
  // The list has closed by now, so the sign has to be at Menu and not at the Save entry. Compared
  // are the horizontal centres, which may differ by less than 2 pixels.
  const [at, menu] = [sign, page.getByRole('button', { name: 'Menu' })].map((it) => it.element().getBoundingClientRect())
  expect(Math.abs(at.x + at.width / 2 - menu.x - menu.width / 2)).toBeLessThan(2)
})

it('what is stored before it is sent has no mark until it was sent', async () => {
  const { save } = createRequests()
  const sent = later<void>()
  // Two saves in one press: the first ends at once, the second hangs until sent.resolve. The first
  // look falls between them and must find no mark, though one save has already worked.
  show(() => <><DoneSign /><Button onPress={async () => { await save(async () => {}); await save(sent.work) }}>Send</Button></>)
  const seen: boolean[] = []
  const look = async (): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, 100))
    seen.push(!!document.querySelector('.doneSign'))
  }
  await press('Send')
  await look()
  sent.resolve()
  await look()
  expect(seen).toEqual([false, true])
})

it('whoever does not wait for an answer has the app back, can press again, and the answer still counts', async () => {
  const { save } = createRequests()
  const answer = later<number>()
  const [work, stored, next] = [vi.fn(answer.work), vi.fn(), vi.fn()]
  show(() => <Button onPress={async () => next(await save(work, stored, { mayGoOn: true }))}>Send</Button>)
  await press('Send')
  await press('Cancel')
  expect(running()).toBe(false)
  await press('Send')
  await press('Cancel')
  answer.resolve(77)
  await settle()
  // Both presses wait for the same answer, so the work ran twice and stored got 77 twice. next was
  // not called at all: after Cancel the awaited save doesn't come back to the button's code, even
  // when its answer arrives.
  expect([work.mock.calls.length, stored.mock.calls, next.mock.calls, boxText()]).toEqual([2, [[77], [77]], [], ''])
})

it('a name that is pressed clicks like a button, and begins its work once', async () => {
  const { work, resolve } = later<void>()
  const [play, begin] = [vi.fn(), vi.fn(work)]
  onClick(play)
  show(() => <PressArea onPress={begin}>Milk</PressArea>)
  await press('Milk')
  await press('Milk')
  // The second press comes while the first work still hangs: it clicks, but starts nothing. Once
  // the work has ended, a press starts it again.
  expect([play.mock.calls.length, begin.mock.calls.length]).toEqual([2, 1])
  resolve()
  await settle()
  await press('Milk')
  expect(begin).toHaveBeenCalledTimes(2)
  // Puts an empty listener in place of the spy, as afterEach doesn't reset this one.
  onClick(() => {})
})

it('a save whose button goes with it leaves no mark, not even for a moment', async () => {
  const { save } = createRequests()
  const [isOpen, setOpen] = createSignal(true)
  const store = async (): Promise<void> => { await save(async () => {}); setOpen(false) }
  show(() => <><DoneSign />{isOpen() && <Button onPress={store}>Save</Button>}</>)
  // A mark from an earlier test must be gone before the watcher starts, or it would be counted
  // here.
  await expect.poll(() => document.querySelector('.doneSign')).toBeNull()
  const seen = vi.fn()
  // Polling could miss a mark that is there for a moment. The observer looks after each batch of
  // changes to the page instead.
  const watcher = new MutationObserver(() => { if (document.querySelector('.doneSign')) seen() })
  watcher.observe(document.body, { childList: true, subtree: true })
  await press('Save')
  await expect.poll(isOpen).toBe(false)
  // Three more frames give a mark that is drawn late the chance to show up before the watcher
  // stops.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  watcher.disconnect()
  expect(seen).not.toHaveBeenCalled()
})

it('a question that another message replaces, or that is put aside, has no answer: not even "No"', async () => {
  // The second question takes the box from the first, which settles the first promise with
  // undefined. A caller can thus tell "no" from "was not answered".
  const replaced = askYesNo('harmless', 'First', '')
  const asideLater = askYesNo('harmless', 'Second', '')
  expect(await replaced).toBeUndefined()
  // The event that a dialog gets when the user presses Escape, sent by hand.
  document.querySelector('.messageBox')!.dispatchEvent(new Event('cancel', { cancelable: true }))
  expect([await asideLater, boxText()]).toEqual([undefined, ''])
})

it('a tap beside a question puts it aside; what has to be read or typed stays', async () => {
  // Each tap is sent to the box element itself, so the target is the same inside and outside. What
  // differs is the position: the middle of the window lies in the box, the point 1, 1 beside it.
  const tap = (clientX: number, clientY: number): unknown =>
    document.querySelector('.messageBox')!.dispatchEvent(new MouseEvent('click', { clientX, clientY }))
  const answered = askYesNo('harmless', 'Save?', '')
  tap(innerWidth / 2, innerHeight / 2)
  expect(boxText()).toContain('Save?')
  tap(1, 1)
  expect([await answered, boxText()]).toEqual([undefined, ''])
  // Neither promise is awaited, since the taps must leave both open. The text question then
  // replaces the message, and the Cancel at the end closes it.
  for (const ask of [tell, askText]) {
    void ask('Title', 'Read me')
    tap(1, 1)
    expect(boxText()).toContain('Read me')
  }
  await press('Cancel')
})

it.each([
  ['message', () => confirm('final', 'Delete', 'Sure?'), 'Yes'],
  ['list', () => popUpOptionsShow([{ Id: 1, name: 'Case' }]), 'Case'],
])('a %s gives the focus back to the button that brought it up', async (_, open, answer) => {
  show(() => <><OptionsView /><Button onPress={open}>Open</Button></>)
  await press('Open')
  await press(answer)
  expect(document.activeElement?.textContent).toBe('Open')
})

it('a name in a message stays text; line breaks and bold are shown', async () => {
  void tell('Delete', '<b>Sure?</b><br><img src=x onerror=alert(1)>')
  const text = document.querySelector('#messageText')!
  // The text content shows all three rules: the bold tag became an element, the line break became
  // a newline character, and the image tag is still there letter by letter, with no img element
  // made from it.
  expect([text.querySelector('img'), text.querySelector('b')?.textContent, text.textContent]).toEqual([null, 'Sure?', 'Sure?\n<img src=x onerror=alert(1)>'])
  await press('OK')
})

it('a note is read as it was written, and Done lets its screen go on', async () => {
  // Settles when Done is pressed, so it is awaited after the press.
  const read = notePopUp.show('Notes', 'Ring twice\n<b>Dog</b>')
  await expect.element(page.getByText('<b>Dog</b>')).toBeVisible()
  await press('Done')
  await read
  expect(document.querySelector('#notePopUp[open]')).toBeNull()
})

// "Zebra" is replaced by words of its own, with 1 after the colon meaning the search and 2 or no
// number the printing. "My Zebra" is an ordinary text and just gets the ellipsis.
it.each([['Zebra:1', 'Searching Printer…'], ['Zebra:2', 'Printing…'], ['Zebra', 'Printing…'], ['My Zebra', 'My Zebra…']])('%s reads "%s"', (msg, text) => {
  Loading(msg)
  expect(document.querySelector('#loadingDiv')?.textContent).toBe(text)
})

it('however long the text of the overlay is, its sign of work is round, and its button stays where it was', async () => {
  const places = ['Notes', 'Customers: Downloading Batch 12 of 26, 1.2 MB'].map((text) => {
    Loading(text, 60_000, '', true, () => {})
    const box = document.querySelector('.busy > div')!
    // The sign is a pseudo-element that can't be measured as a node, so its computed style is
    // read. A long text that squeezed it would make width and height differ.
    const { width, height } = getComputedStyle(box, '::before')
    expect(width).toBe(height)
    // toJSON turns the rectangle into a plain object, whose numbers toEqual can compare.
    return box.querySelector('button')!.getBoundingClientRect().toJSON()
  })
  expect(places[1]).toEqual(places[0])
})

it('the overlay also stops touches on an open pop-up, however often the user wants to go back', async () => {
  show(() => <Sheet open title="Log in" onClose={() => {}}>Fields</Sheet>)
  Loading('Connecting')
  // Asks the browser what a touch in the middle of the window would hit. The sheet is open there
  // too, so this proves that the overlay lies above it.
  const isCovered = () => !!document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('#zorMask')
  expect(isCovered()).toBe(true)
  // As browsers do when Escape or the phone's back button is pressed again.
  document.querySelector<HTMLDialogElement>('#zorMask')!.close()
  // Polled, because the overlay may come back a moment after it was closed.
  await expect.poll(isCovered).toBe(true)
  LoadingDone()
  expect(document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('#zorMask')).toBeNull()
})

it('a sheet that must be answered stays, however often the user wants to go back', async () => {
  show(() => <Sheet id="question" open title="Staging" onClose={() => {}}>Fields</Sheet>)
  const sheet = document.querySelector<HTMLDialogElement>('#question')!
  sheet.close()
  await expect.poll(() => sheet.open).toBe(true)
})

it('a field keeps the focus while its search runs', () => {
  show(() => <input id="typing" />)
  document.querySelector<HTMLInputElement>('#typing')!.focus()
  Loading()
  expect(document.activeElement?.id).toBe('typing')
})

// The second Loading at 10,000 ms starts the count anew, and its 0 leads to a limit of 30,000 ms.
// So work still runs at 39,999 and ends at 40,000, where a count from the first Loading would have
// ended at 30,000. Two of the three waiting steps run, and both read undefined instead of "old".
// The message follows within another second.
it('a time-out counts from the last Loading, runs two waiting steps without an old value, then tells the user', () => {
  vi.useFakeTimers()
  const read: unknown[] = []
  doneSaving.setValue('old')
  for (let step = 0; step < 3; step++) doneSaving.setDone(() => read.push(doneSaving.getValue()))
  Loading()
  vi.advanceTimersByTime(10_000)
  Loading('Again', 0)
  vi.advanceTimersByTime(29_999)
  expect([running(), read]).toEqual([true, []])
  vi.advanceTimersByTime(1)
  expect([running(), read, boxText()]).toEqual([false, [undefined, undefined], ''])
  vi.advanceTimersByTime(1000)
  expect(boxText()).toContain('Timeout')
})

// The texts come at 0, 400 and 800 ms, each before the 500 ms of the last one are over, so just
// "bak" remains, due at 1300. The products search is asked at 1200 under another key: it doesn't
// push "bak" away, and is due at 1700.
it('a search starts once, when its own field has been left alone', () => {
  vi.useFakeTimers()
  const [customers, products] = [{}, {}]
  const searched: string[] = []
  for (const text of ['b', 'ba', 'bak']) {
    search_delay(customers, () => searched.push(text), 500)
    vi.advanceTimersByTime(400)
  }
  search_delay(products, () => searched.push('milk'), 500)
  vi.advanceTimersByTime(100)
  expect(searched).toEqual(['bak'])
  vi.advanceTimersByTime(400)
  expect(searched).toEqual(['bak', 'milk'])
})

it('the answer to an overtaken question is dropped, also when it comes last', async () => {
  const { ask } = createRequests()
  const shown: string[] = []
  const [old, now] = [later<string>(), later<string>()]
  void ask(old.work).then((text) => shown.push(text))
  void ask(now.work).then((text) => shown.push(text))
  now.resolve('now')
  await settle()
  // The overtaken answer arrives after the newer one has been shown. Its then callback must not
  // run, or the old text would replace the new one.
  old.resolve('old')
  await settle()
  expect([shown, running()]).toEqual([['now'], false])
})

it('each screen\'s question times out by itself, and its late answer is dropped', async () => {
  vi.useFakeTimers()
  const shown: string[] = []
  const [hanging, quick] = [later<string>(), later<string>()]
  // Two separate createRequests, as two screens would have: the second question doesn't overtake
  // the first, which still reaches its own time-out after 10 seconds.
  void createRequests().ask(hanging.work).then((text) => shown.push(text))
  void createRequests().ask(quick.work).then((text) => shown.push(text))
  quick.resolve('quick')
  await settle()
  vi.advanceTimersByTime(10_000)
  expect(boxText()).toContain('Timeout')
  hanging.resolve('late')
  await settle()
  expect(shown).toEqual(['quick'])
})

it('a save that answers late still marks its record, and the user knew that the outcome was open', async () => {
  vi.useFakeTimers()
  const slow = later<number>()
  const [stored, goOn] = [vi.fn(), vi.fn()]
  void createRequests().save(slow.work, stored).then(goOn)
  // The message removes the overlay, but the save's own time-out must go on, so that the user
  // still learns after 30 seconds that the outcome is unknown.
  void tell('Another message', 'takes the overlay away')
  vi.advanceTimersByTime(30_000)
  expect(boxText()).toContain('err_outcome')
  slow.resolve(4711)
  await settle()
  // The late answer reaches stored, so the record is marked, but the code after the save doesn't
  // go on: the user has long been told something else.
  expect([stored.mock.calls, goOn.mock.calls]).toEqual([[[4711]], []])
})

it('a save that fails after its time-out is reported', async () => {
  vi.useFakeTimers()
  const problems: unknown[] = []
  onProblem((problem) => problems.push(problem))
  const slow = later<number>()
  void createRequests().save(slow.work)
  vi.advanceTimersByTime(30_000)
  slow.reject('disk full')
  await settle()
  // The caller has no more use for the rejection after the time-out, so it has to come out through
  // onProblem, and exactly once.
  expect(problems).toEqual(['disk full'])
})
