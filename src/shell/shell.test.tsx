/*
 * Drives the shell in a real browser: navigation and home menu are built once for all tests, while
 * the view over them is rendered anew for each. Tests press buttons or call the navigation
 * directly, then look at the card on show, its title and the way back. Two guards, for a document
 * and for a visit, are registered once, and tests swap what they answer. Settings, view and guards
 * are reset around each test; anything else that a test changes, such as onShow of the shared
 * customers card, it has to undo itself.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { iZOR } from '../database/iZOR'
import { clearSettings, rememberSetting } from '../database/settings'
import { slots } from '../database/state'
import { database } from '../framework/dataAccess'
import { setDevice, setEdition } from '../framework/environment'
import { buildOnFirstUse, load, ZORRovo } from '../framework/zorRovo'
import { loadLanguage } from '../lang/lang'
import { createRequests, LoadingDone, notePopUp, Page, running, SearchField, type Card } from '../ui'
import { painted } from '../ui/painted'
import '../ui/styles/index.css'
import { buildHomeMenu, type HomeMenu } from './homeMenu'
import { buildShell, type Navigation } from './navigation'
import { ShellView } from './ShellView'
import { readyLoadApp } from './startUp'
import { shell } from './state'
import { guardWork } from './unsavedWork'

let main: Navigation
let home: HomeMenu
/**
 * Does nothing until the first render, so afterEach can call it even if beforeEach failed before
 * that. Whoever renders again must store the new function here, or that view stays in the page.
 */
let dispose = (): void => {}
/**
 * Counts how often a view is built, which tells a card that was kept from one that was built
 * again.
 */
const built = vi.fn()
const showWelcome = vi.fn()
const showLogin = vi.fn(async () => false)

/**
 * What is typed lives in a signal made inside the view, so it is lost as soon as the view is built
 * a second time. Tests use that to see whether a card survived.
 */
const screen = (id: string): Card => ({
  id,
  view: (): JSX.Element => {
    built(id)
    const [typed, setTyped] = createSignal('')
    return <input aria-label={id} value={typed()} onInput={({ currentTarget }) => setTyped(currentTarget.value)} />
  },
})
/**
 * One object for all tests, compared by identity. An onShow put on it must be deleted again, or it
 * runs in later tests too.
 */
const customers = screen('Customers')
/** What the user has open on the list of customers, and on the map under it. */
const work = { screens: ['Customers' as const], openedBy: 'Customers' as const, leave: (next: () => void): unknown => next() }
const visit = { screens: ['Map' as const], openedBy: 'Customers' as const, refusal: (): string | undefined => undefined }
/**
 * Looked up at each call, as the button goes with the view after each test.
 */
const backButton = () => page.elementLocator(document.querySelector('#backButton')!)

beforeAll(async () => {
  await loadLanguage('Rovo')
  // Data are there and the user is logged in, unless a test says otherwise. Only NewDB is put back
  // by afterEach; a test that changes LoggedIn has to see to it itself.
  Object.assign(iZOR, { NewDB: () => false, LoggedIn: () => true })
  Object.assign(ZORRovo, { Customers: customers, Welcome: { showWelcome }, Login: { showLogin } })
  main = buildShell()
  home = buildHomeMenu(main)
  // Guarded once for the whole run. Tests therefore change leave and refusal on these same
  // objects; a new object would not be asked.
  guardWork(work)
  guardWork(visit)
})
beforeEach(async () => {
  setDevice('ios-tablet')
  await page.viewport(1024, 768)
  clearSettings()
  // Comes after the settings are cleared, so that the menu does not keep entries from the roles of
  // the test before.
  home.checkNavSecurity()
  main.goHome()
  // Last before the render, so that calls made while resetting do not count. It clears the calls
  // only: showLogin goes on resolving to false.
  vi.clearAllMocks()
  dispose = render(() => <ShellView navigation={main} home={home} />, document.body)
})
afterEach(() => {
  LoadingDone()
  dispose()
  work.leave = (next) => next()
  visit.refusal = () => undefined
  Object.assign(iZOR, { NewDB: () => false })
})

it('each back press undoes one step, and a refused one is asked again', async () => {
  const steps: string[] = []
  main.switchCards(customers, 'Customers')
  main.showBackButton('Customers', () => steps.push('list'))
  main.showBackButton('Notes', () => steps.push('notes'))
  // A leave that does not call next holds the user where he is. The press must not use up the step
  // to Notes, or the next one would run 'list' and pass over 'notes'.
  work.leave = () => {}
  await backButton().click()
  expect([steps, main.state.backText]).toEqual([[], 'Notes'])
  work.leave = (next) => next()
  await backButton().click()
  expect([steps, main.state.backText]).toEqual([['notes'], 'Customers'])
  await backButton().click()
  expect([steps, main.state.backText]).toEqual([['notes', 'list'], 'Home'])
  await backButton().click()
  await expect.element(page.getByText('Welcome to')).toBeVisible()
})

it('turning the tablet and coming back to a screen keep the work in it', async () => {
  await page.getByRole('button', { name: 'Customers' }).click()
  await page.getByLabelText('Customers', { exact: true }).last().fill('half a word')
  // Upright, the menu has to be opened with its button first. Neither the turn nor the way over
  // Home may build the card again: one build in all, with the typed words still in it.
  await page.viewport(820, 1180)
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Customers' }).click()
  await page.getByRole('button', { name: 'Home' }).click()
  await page.getByRole('button', { name: 'Customers' }).click()
  expect([document.querySelector<HTMLInputElement>('#Customers input')?.value, built.mock.calls.length]).toEqual(['half a word', 1])
})

it('a screen opens at its top, and is found again where it was left', async () => {
  const [tab, setTab] = createSignal(1)
  const long = () => <div style="height: 5000px">{tab()}</div>
  // Both branches are equally high, so no shorter content brings the body back to its top by
  // itself when the tab changes.
  const List = (): JSX.Element => <Page><Show when={tab() === 1} fallback={long()}>{long()}</Show></Page>
  const list: Card = { id: 'Long', view: List }
  const places: number[] = []
  const look = async (next: () => void): Promise<void> => {
    // Taken before the step, so the 700 read after coming back also shows that the card kept its
    // element: one that is out of the document reads 0.
    const body = document.querySelector('#Long .body')!
    next()
    await painted()
    places.push(body.scrollTop)
    // Leaves the body scrolled for the next look. The readings are 0 on opening, 700 on the way
    // back, 0 when opened again from home, and 0 for the other tab's content.
    body.scrollTop = 700
  }
  main.switchCards(list, 'Long')
  await look(() => {})
  main.showBackButton('Long', () => main.switchCards(list, 'Long'))
  main.switchCards(customers, 'Customers')
  await look(main.ui.onUiBack)
  main.goHome()
  await look(() => main.switchCards(list, 'Long'))
  await look(() => setTab(2))
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // No frame ever comes now, as in a page that is hidden. The last look left the body at 700, so
  // the final 0 has to be reached without waiting for a frame.
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0)
  main.goHome()
  main.switchCards(list, 'Long')
  expect([...places, document.querySelector('#Long .body')!.scrollTop]).toEqual([0, 700, 0, 0, 0])
  vi.restoreAllMocks()
})

it('a card is built anew for another record, and stays as it is for the same one', async () => {
  const [customer, setCustomer] = createSignal('Aebi')
  const card: Card = { ...screen('CustomerDetail'), of: customer }
  main.switchCards(card, 'Customer')
  const field = page.getByRole('textbox', { name: 'CustomerDetail' })
  await field.fill('half typed')
  main.switchCards(customers, 'Customers')
  main.switchCards(card, 'Customer')
  await expect.element(field).toHaveValue('half typed')
  // Nobody switches cards here: it is enough that `of` returns another record while the card is on
  // show. The switch above, with the record unchanged, kept the text.
  setCustomer('Berg')
  await expect.element(field).toHaveValue('')
})

it('a search that still waits ends with its card, and nothing of it stays in its field', async () => {
  const searched = vi.fn()
  const card: Card = {
    id: 'Products', view: () => <SearchField label="Search" value="ale" delay={100} onSearch={searched} />,
  }
  main.switchCards(card, 'Products')
  const field = page.getByRole('searchbox')
  // At once: on a busy machine, the search would begin before a typed word has come back from the browser's driver.
  const input = field.element() as HTMLInputElement
  input.value = 'beer'
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))
  main.switchCards(customers, 'Customers')
  // Twice the delay of the field, so a search that outlived its card would have run by now.
  await new Promise((resolve) => { setTimeout(resolve, 200) })
  main.switchCards(card, 'Products')
  await expect.element(field).toHaveValue('ale')
  expect(searched).not.toHaveBeenCalled()
})

it('whoever comes back finds the record that was there, and has its customer in hand', () => {
  const store = { customer: 0 }
  const customer: Card = {
    id: 'CustomerDetail',
    view: () => <p />,
    record: {
      whose: () => store.customer,
      // Keeps the number of this moment in the closure. What it returns puts that number back,
      // even if the store has moved on to another customer since.
      lend: () => {
        const lent = store.customer
        return () => { store.customer = lent }
      },
    },
  }
  const [map, route] = [screen('Map'), screen('RouteListing')]
  const seen = (): unknown[] => [main.ui.currentCard?.id, main.state.title, main.whose()]
  /** Some openers add the way back before they switch, others right after. */
  const open = (card: Card, title: string, isFirst = true): void => {
    // Read before the switch; afterwards both would be those of the new card, and the way back
    // would lead to where the user already is.
    const [opener, openersTitle] = [main.ui.currentCard, main.getTitle()]
    const leadBack = (): void => main.showBackButton(openersTitle, () => main.switchCards(opener, openersTitle))
    if (isFirst) leadBack()
    main.switchCards(card, title)
    if (!isFirst) leadBack()
  }
  main.switchCards(customers, 'Customers')
  store.customer = 7
  open(customer, 'Seven')
  open(map, 'Map')
  open(route, 'Route', false)
  expect(seen()).toEqual(['RouteListing', 'Route', 7])
  // The same card is now opened for a second customer while the first one's step still lies
  // further down the way back.
  store.customer = 8
  open(customer, 'Eight', false)
  open(map, 'Map of eight')
  expect(seen()).toEqual(['Map', 'Map of eight', 8])

  // Five presses for the five cards opened. Since CustomerDetail is one card for both customers,
  // only what was lent tells them apart: the second press, back to Route, has to bring 7 again
  // after 8 was in the store.
  const way = Array.from({ length: 5 }, () => {
    main.ui.onUiBack()
    return seen()
  })
  expect(way).toEqual([
    ['CustomerDetail', 'Eight', 8], ['RouteListing', 'Route', 7], ['Map', 'Map', 7], ['CustomerDetail', 'Seven', 7],
    ['Customers', 'Customers', 7],
  ])
  main.goHome()
  expect(main.whose(), 'the one who was shown last').toBe(7)
})

it('the browser\'s back button closes what lies on top, then leads home', async () => {
  main.switchCards(customers, 'Customers')
  // Not awaited, since the note has to be open while the browser goes back.
  void notePopUp.show('Notes', 'Ring twice')
  history.back()
  await expect.poll(() => document.querySelector('#notePopUp[open]')).toBeNull()
  // Closing the note used up the whole step; the card under it stays until the next one.
  expect(main.ui.currentCard).toBe(customers)
  history.back()
  await expect.poll(() => main.ui.currentCard).toBeUndefined()
  // At home there is nothing to go back to, and the app stays.
  history.back()
  await expect.element(page.getByText('Welcome to')).toBeVisible()
})

// Each row gives the settings, whether the database is new, the message and what has to be called
// after it. In the last row the database has data, so the age of the login alone, eight days, must
// bring the message.
it.each([
  ['without an account', {}, true, 'Please Enter Customer Account#', showWelcome],
  ['before the first synchronisation', { cAccountId: '5001' }, true, 'Please Synchronize before continuing!', showLogin],
  ['a week after the last login', { cAccountId: '5001', LastLoginDateTime: new Date(Date.now() - 8 * 86_400_000).toISOString() }, false, 'Please Synchronize before continuing!', showLogin],
])('%s the menu says what to do first, and leads there', async (_, settings, isNew, text, next) => {
  // Set after the view was rendered, so the answer has to be asked for at the press and not when
  // the menu was built.
  Object.assign(iZOR, { NewDB: () => isNew })
  for (const [key, value] of Object.entries(settings)) rememberSetting(key, value)
  await page.getByRole('button', { name: 'Customers' }).click()
  await expect.element(page.getByText(text)).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.poll(() => next.mock.calls.length).toBe(1)
  expect(main.ui.currentCard).toBeUndefined()
})

it('the way back to an open visit shows first what an earlier page left in it, without a login', async () => {
  const resume = vi.fn(async () => { rememberSetting('unsaved.Survey', '') })
  buildOnFirstUse({ Survey: async () => ({ resume }) })
  // With a login of this age the menu asks for a new one, as the last row above shows. The way
  // back to the visit must get past that.
  rememberSetting('LastLoginDateTime', new Date(Date.now() - 8 * 86_400_000).toISOString())
  rememberSetting('ActivityInProgress', '5|1')
  rememberSetting('unsaved.Survey', '{}')
  // The argument says whether the button is hidden: false shows it, true takes it away.
  slots.showPendingBtn(false)
  await page.getByRole('button', { name: 'Pending' }).click()
  await expect.poll(() => resume.mock.calls.length).toBe(1)
  expect(showLogin).not.toHaveBeenCalled()
  slots.showPendingBtn(true)
})

it('each login brings the menu of its user\'s role', () => {
  const hasCustomers = () => !!document.getElementById('menuCustomers')
  // The view stays rendered throughout. checkNavSecurity alone has to take the entry out for role
  // 7 and bring it in for role 2.
  rememberSetting('UserRoles', '7')
  home.checkNavSecurity()
  expect(hasCustomers()).toBe(false)
  rememberSetting('UserRoles', '2')
  home.checkNavSecurity()
  expect(hasCustomers()).toBe(true)
})

it.each([
  ['that stalls', true, 30],
  ['over a slow line takes its time, and', false, 300],
])('a start %s gives the app back and says so once', async (_, isHere, seconds) => {
  // While it is developed, no app is kept on the device.
  vi.stubEnv('DEV', isHere)
  // Before the start, so that its time limit runs on this clock. The database is then opened with
  // a promise that does not settle, which leaves the limit as the only way out.
  vi.useFakeTimers()
  database.reopen(() => new Promise(() => {}))
  void readyLoadApp(home)
  expect(running()).toBe(true)
  // One millisecond short of the limit, at 29,999 or 299,999, the app must still be waiting; the
  // next one ends it.
  vi.advanceTimersByTime(seconds * 1000 - 1)
  expect(running()).toBe(true)
  vi.advanceTimersByTime(1)
  // Real time has to be back before the page is polled for the message, as polling needs timers
  // that run.
  vi.useRealTimers()
  vi.unstubAllEnvs()
  expect(running()).toBe(false)
  await expect.element(page.getByText(/^Error During Load/)).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
})

it('an open document decides whether the menu may leave it', async () => {
  let goOn = (): void => {}
  // Keeps next for later, like a question that is still open. The document is asked even though
  // the user stands at home, and Customers opens only with goOn.
  work.leave = (next) => { goOn = next }
  await page.getByRole('button', { name: 'Customers' }).click()
  expect(main.ui.currentCard).toBeUndefined()
  goOn()
  await expect.poll(() => main.ui.currentCard).toBe(customers)
})

it('nobody is asked about a document over a visit that may not be left; the way back to the visit asks for the document alone', async () => {
  const asked = vi.fn((next: () => void) => next())
  work.leave = asked
  visit.refusal = () => 'Call started but not yet finished'
  main.switchCards(customers, 'Customers')
  await page.getByRole('button', { name: 'Products' }).click()
  await expect.element(page.getByText('Call started but not yet finished')).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  // The visit's refusal has to come before the document is asked. Otherwise the user could give up
  // the document and then be held back all the same.
  expect([asked.mock.calls.length, main.ui.currentCard]).toEqual([0, customers])
  // The same refusal still stands, yet this press leads home after asking the document once.
  await backButton().click()
  expect([asked.mock.calls.length, main.ui.currentCard]).toEqual([1, undefined])
})

it('what cannot be stored shows where it is mended, with the way back that it had', async () => {
  const [map, route] = [screen('Map'), screen('RouteListing')]
  const openOver = (card: Card, title: string): void => {
    const [opener, openersTitle] = [main.ui.currentCard, main.getTitle()]
    main.showBackButton(openersTitle, () => main.switchCards(opener, openersTitle))
    main.switchCards(card, title)
  }
  main.switchCards(customers, 'Customers')
  openOver(map, 'Map')
  openOver(route, 'Route')
  // Resolving to false says that the document could not be stored, unlike a leave that merely does
  // not go on. From Route, the shell then has to return to the screen named in work.
  work.leave = async () => false
  await page.getByRole('button', { name: 'Products' }).click()
  await expect.poll(() => main.ui.currentCard).toBe(customers)
  // Map and Route had each added a step to the way back. Both must be gone, leaving the Home that
  // Customers had at first.
  expect([main.state.title, main.state.backText]).toEqual(['Customers', 'Home'])
})

it('leaving a saved document opens the next screen once, with the way back that it adds', async () => {
  // Adds a way back while the card is being opened. If the menu set its own after that, the button
  // would say Home.
  customers.onShow = () => main.showBackButton('Notes')
  await page.getByRole('button', { name: 'Customers' }).click()
  await expect.poll(() => main.ui.currentCard).toBe(customers)
  expect(main.state.backText).toBe('Notes')
  delete customers.onShow
})

it('nobody gives up a document for a screen that is still to come', async () => {
  const leave = (work.leave = vi.fn())
  // No screen has this name, and that must come out before the document is asked to close.
  void home.leaveFor('Nowhere', 'Nowhere')
  await page.getByRole('button', { name: 'OK' }).click()
  expect(leave).not.toHaveBeenCalled()
})

it('whoever waits for a screen that is still to be built sees that it comes; what is built ahead disturbs nobody', async () => {
  // The builder hands out its resolve, so the test decides when the screen is there. Called before
  // the builder has run, come does nothing, hence the wait for running first.
  let come = (_: Card): void => {}
  buildOnFirstUse({ Products: () => new Promise((resolve) => (come = resolve)), Tasks: async () => screen('Tasks') })
  await page.getByRole('button', { name: 'Products' }).click()
  await expect.poll(running).toBe(true)
  come(screen('Products'))
  await expect.poll(() => main.ui.currentCard?.id).toBe('Products')
  expect(running()).toBe(false)
  const ahead = load('Tasks', 'quietly')
  // Looked at before the await, while the screen may still be on its way.
  expect(running()).toBe(false)
  await ahead
  // ZORRovo is shared by all tests here, so the two screens are taken out again.
  for (const name of ['Products', 'Tasks'] as const) delete ZORRovo[name]
})

it('what opens over the screen on show leaves neither the screen nor the document on it', async () => {
  const [isVideo, leave] = [vi.fn(), vi.fn()]
  Object.assign(ZORRovo, { FileManager: { isVideo } })
  work.leave = leave
  main.switchCards(customers, 'Customers')
  await page.getByRole('button', { name: 'Documents' }).click()
  // The entry calls a method of FileManager instead of switching cards, so there is nothing to
  // leave and the document is not asked.
  await expect.poll(() => isVideo.mock.calls).toEqual([[{ videos: false }]])
  expect([main.ui.currentCard, leave.mock.calls]).toEqual([customers, []])
})

it('without a network the user learns it from the menu, and still sees what waits', async () => {
  const sync = screen('Sync')
  Object.assign(ZORRovo, { Sync: sync })
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // Since the last start nobody could log in.
  vi.spyOn(iZOR, 'LoggedIn').mockReturnValueOnce(false)
  await page.getByRole('button', { name: 'Synchronize' }).click()
  await expect.element(page.getByText(/^Connection error!/)).toBeVisible()
  // The message does not keep the screen closed: Sync is on show under it.
  expect(main.ui.currentCard).toBe(sync)
  await page.getByRole('button', { name: 'OK' }).click()
  // Put back by hand, as afterEach does not restore spies.
  isOnline.mockRestore()
})

// The last value is the web address to be listed; null means that the row must be missing
// altogether. Edition 1 appears twice, so there the account number makes the difference.
it.each([
  ['an order taker of the sample company, who has nobody to call', 1, '4711', null],
  ['an order taker', 1, '1234', 'www.rovo.example'],
  ['a merchandiser', 2, '5001', 'merchandising.rovo.example'],
])('About tells %s whom to call, and support what it asks for', async (_, edition, cAccountId, web) => {
  setEdition(edition)
  // The version comes with an underscore, 17_4, and has to be shown as 17.4.
  Object.assign(iZOR, { getdeviceInfo: () => ['', 'iPad', '17_4'] })
  rememberSetting('cAccountId', cAccountId)
  await page.getByRole('button', { name: 'About' }).click()
  const rows = [...document.querySelectorAll('#infoPopup .field')].map((row) => row.textContent)
  expect(rows.find((row) => row.startsWith('Web:'))).toBe(web ? `Web:${web}` : undefined)
  expect(rows.slice(-3)).toEqual(['Device:iPad', 'iOS:17.4', 'Platform:iOS'])
  await page.getByRole('button', { name: 'Done' }).click()
  // beforeEach sets the device but not the edition, so the merchandiser's would stay for the tests
  // that follow.
  setEdition(1)
})

it('the settings stay closed during a visit', async () => {
  rememberSetting('ActivityInProgress', '501|1')
  // Hides the pending button, so it is the setting above that keeps the settings closed, whatever
  // the button shows.
  slots.showPendingBtn(true)
  await page.getByRole('button', { name: 'Settings' }).click()
  await expect.element(page.getByText('Please finish Activity before continuing!')).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
})

it('the close button does what its screen says, or gives up the pick that another one waits for', async () => {
  const [closed, picked] = [vi.fn(), vi.fn()]
  shell.callbackfn = picked
  main.switchCards(customers, 'Customers')
  main.showSecondButton('Search')
  main.showCloseButton()
  // With a handler of the screen's own in place, the press must go there and leave the waiting
  // pick alone. Without one, the pick is given up, and Search comes back where the close button
  // was.
  shell.secondIconButtonEvt = closed
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect([closed.mock.calls.length, picked.mock.calls.length]).toEqual([1, 0])
  shell.secondIconButtonEvt = null
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect([picked.mock.calls.length, main.state.close.shown, main.state.second.shown]).toEqual([1, false, true])
  shell.callbackfn = null
})

it('the menu gives a screen back to the user that another one had borrowed', async () => {
  let shown = 0
  customers.onShow = () => shown++
  main.showBackButton('Done')
  main.switchCards(customers, 'Customers')
  // The second press finds the card already on show and must still be answered. The borrowed Done
  // has to give way to Home.
  for (let press = 0; press < 2; press++) await home.open('Customers', 'Customers')
  expect([shown, main.state.backText]).toEqual([2, 'Home'])
  delete customers.onShow
})

it('what was saved on the way to another screen leaves no mark over it', async () => {
  const { save } = createRequests()
  const sign = page.getByRole('img', { name: 'Done' })
  main.switchCards(customers, 'Customers')
  // `void` makes this resolve to undefined. A false would mean that nothing could be stored, which
  // the shell answers differently.
  work.leave = async () => void (await save(async () => {}))
  await backButton().click()
  await expect.element(sign).toBeVisible()
  work.leave = async (next) => { await save(async () => {}); next() }
  await backButton().click()
  await expect.poll(() => main.ui.currentCard).toBeUndefined()
  // Read at once, without waiting: the mark has to be gone by the time home is on show, not fade
  // out over it.
  expect(sign.elements()).toEqual([])
})

it.each([
  ['a tablet held upright', 'ios-tablet', 768, ['mainMailBtn', 'mainTimeBtn', 'pendingBtn']],
  ['a tablet lying flat', 'ios-tablet', 1024, ['mainMailBtn', 'pendingBtn']],
  ['a phone', 'ios-phone', 390, ['pendingBtn']],
])('%s shows news, a running clock and unfinished work beside the title', async (_, device, width, expected) => {
  // The view from beforeEach was rendered for a flat tablet. It is taken down, and the device set,
  // before another is rendered; afterEach then disposes of the new one.
  dispose()
  setDevice(device)
  await page.viewport(width, 900)
  rememberSetting('ActivityInProgress', '501|1')
  rememberSetting('ShowMessageIcon', 'true')
  home.checkNavSecurity()
  dispose = render(() => <ShellView navigation={main} home={home} />, document.body)
  slots.showPendingBtn(false)
  home.setIconBadge('Messages', 2)
  home.setIconBadge('TimeSheet', 'In')
  main.switchCards(customers, 'Customers')
  const shown = () => ['mainMailBtn', 'mainTimeBtn', 'pendingBtn'].filter((id) => document.getElementById(id))
  expect(shown()).toEqual(expected)
  // The badge still says 2, but without the settings the user may not open messages, so the button
  // must go.
  clearSettings()
  home.checkNavSecurity()
  expect(shown(), 'nobody hears of messages that they may not open').not.toContain('mainMailBtn')
  main.goHome()
  // At home the button may be there once, not beside the title and in the menu as well.
  expect(document.querySelectorAll('#pendingBtn')).toHaveLength(1)
  main.switchCards(customers, 'Customers')
  home.setIconBadge('Messages', 0)
  home.setIconBadge('TimeSheet', '')
  slots.showPendingBtn(true)
  expect(shown()).toEqual([])
})

it('keys scroll a screen that has just opened, on which there is only something to read', async () => {
  main.switchCards({ id: 'Facts', view: () => <Page><p style={{ height: '3000px' }}>Facts</p></Page> }, 'Facts')
  // Keys go to whatever has the focus, so none is pressed before the title has it.
  await expect.poll(() => document.activeElement?.textContent).toBe('Facts')
  const body = document.querySelector<HTMLElement>('#Facts .body')!
  const places = []
  for (const key of ['PageDown', 'ArrowUp', 'End', 'Home']) {
    await userEvent.keyboard(`{${key}}`)
    places.push(body.scrollTop)
  }
  const { clientHeight, scrollHeight } = body
  // With a body 700 high: PageDown leads to 660 and ArrowUp to 620. End asks for the full
  // scrollHeight, which the browser cuts to the lowest place there is, and Home takes all of it
  // back.
  expect(places).toEqual([clientHeight - 40, clientHeight - 80, scrollHeight - clientHeight, 0])
})
