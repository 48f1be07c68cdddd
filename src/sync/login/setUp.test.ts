/*
 * Runs the set-up wizard, the login pop-up and the password change against a test database and an
 * office that answers from a function. Before each test the device counts as synchronised and
 * holds one note, so a count of 1 means the data stayed and 0 that they were wiped. The tests
 * compare `user.read`, the messages and questions shown, with whole lists, and set `user.says`
 * before a step that asks. Settings, database and `session` are shared with the code under test,
 * so what a test changes there is part of what it checks.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { keepOwnDocuments } from '../../device/documents'
import { database } from '../../framework/dataAccess'
import { setDevice, setEdition } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../syncMembers'
import { document, useDevice, useOffice, type Request } from '../../testing/office'
import { user } from '../../testing/user'
import { accountIdChange } from './accountChange'
import { createLogin, createPasswordChange, mayChangePassword, passwordProblem } from './loginModel'
import { NewDB } from '../syncSetup'
import { createWelcome } from './welcomeModel'

// Only this one function is replaced. It has to return a promise, because `Login` calls `.catch`
// on its result.
vi.mock('../../device/documents', async (original) => ({ ...(await original<object>()), keepOwnDocuments: vi.fn(async () => {}) }))

const SYNCED = '2024-04-01T00:00:00+02:00'
const { cAccountId, username, password } = config.sampleAccount

/** Knows the sample company and its user, whose password is the one it was changed to last. */
function office({ table, db, id, pw }: Request): string {
  // Any other table gets the login answer below, `resetpwd` too, so a password change is refused
  // by the same rule as a login.
  if (table === 'cfg') {
    return JSON.stringify({ ResultSet: db === cAccountId ? { TotalRecords: 1, Result: [{ n: 'Sample', db: 'RovoSample', url: 'https://sample.example/ws/' }] } : { TotalRecords: 0 } })
  }
  // The office forgives case and trailing blanks in the name and gives the same id 7 for every
  // spelling. With id 0 the login is refused, and the status is what the user reads.
  const known = id.trimEnd().toLowerCase() === username && pw === password
  return document('cUserConfig', [], { Login: [{ id: known ? 7 : 0, status: known ? 'Welcome' : 'Wrong user name or password.', cCId: 1, cEId: 1 }] })
}

const notes = async () => (await database.getData('SELECT count(*) FROM cNote')).rows[0][0]

beforeEach(async () => {
  await useDevice(SYNCED)
  // This is the unsent work behind "Pending: 1" in the loss warning; without it some wipes go
  // ahead unasked.
  await addRows('cNote', [{ cNoteId: -1, cAccountId: 1 }])
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} })
  useOffice(office)
})
// Edition, device and `Home` live outside the tests; left as they are, they would change which
// pages or calls the next test sees.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  delete ZORRovo.Home
  setEdition(1)
  setDevice('desktop')
})

describe('the set-up', () => {
  // The first step leads to the account page, where the number is then filled in as if typed.
  async function accountPage(newAccountId = '') {
    const startFirstSync = vi.fn(async () => {})
    const model = createWelcome(startFirstSync)
    model.show()
    await model.nextStep()
    model.setWizard({ newAccountId })
    return { ...model, startFirstSync }
  }

  // The first four are no usable numbers. 99 is one, but the office finds no company for it, hence
  // the other message.
  it.each([['', 'wel_msg5'], ['0', 'wel_msg5'], ['-3', 'wel_msg5'], ['abc', 'wel_msg5'], ['99', 'gen_msg_10']])(
    'stays on the account page for the number "%s", and loses nothing', async (number, message) => {
      const { wizard, nextStep } = await accountPage(number)
      await nextStep()
      expect([wizard.page, user.read, GetSetting('cAccountId'), await notes()]).toEqual(['account', [message], '', 1])
    })

  // A rejected fetch has no HTTP status, so 0 is shown. A lost line would read gen_msg_36 instead.
  it('does not blame the network for a service that is down', async () => {
    useOffice(() => new TypeError('Failed to fetch'))
    const { wizard, nextStep } = await accountPage(cAccountId)
    await nextStep()
    expect([wizard.page, user.read]).toEqual(['account', ['con_err: gen_msg_35 Status: 0']])
  })

  it('says what another company would cost, and takes no for an answer', async () => {
    const { wizard, setWizard, nextStep } = await accountPage(cAccountId)
    user.says = 'no'
    await nextStep()
    expect(user.read).toEqual([expect.stringMatching(/Pending: 1\ngen_msg_82\n\nset_msg_1/)])
    // A no also clears the typed number, which is why it is set again before the second try.
    expect([wizard.page, wizard.newAccountId, GetSetting('cAccountId'), await notes(), session.webservice]).toEqual(['account', '', '', 1, 'https://office.example/ws/'])
    user.says = 'yes'
    setWizard({ newAccountId: cAccountId })
    // Also before the first synchronisation there can be something to lose.
    session.syncFlag = -1
    await nextStep()
    expect(user.read).toHaveLength(2)
    expect([wizard.page, GetSetting('cAccountId'), GetSetting('dbName'), await notes(), NewDB()]).toEqual(['template', cAccountId, 'RovoSample', 0, true])
    expect(session.webservice).toBe('https://sample.example/ws/')
  })

  // The number is left empty here: with a company stored that is enough to go on, while without
  // one it gives wel_msg5. The empty request list shows that the office wasn't asked.
  it.each(['nextStep', 'useDemo'] as const)('keeps the data of the company that is set already, and their user, without asking anyone: %s', async (step) => {
    await SaveSetting('cAccountId', cAccountId)
    await SaveSetting('username', 'anna')
    const requests = useOffice(office)
    const { wizard, [step]: goOn } = await accountPage()
    await goOn()
    expect([wizard.page, requests, await notes(), GetSetting('username')]).toEqual(['template', [], 1, 'anna'])
  })

  // Leading zeros don't count, on either side, and the number ends up stored without them.
  it.each([[cAccountId, `00${cAccountId}`], [`0${cAccountId}`, cAccountId]])('takes %s for the same company as %s, which costs nothing', async (stored, typed) => {
    await SaveSetting('cAccountId', stored)
    expect([await accountIdChange(typed), user.read, await notes(), GetSetting('cAccountId')]).toEqual([true, [], 1, cAccountId])
  })

  // Walks through all the pages without choosing anything; a page that wrote its default on the
  // way would overwrite the stored value.
  it.each([[1, 'KeyPadEnabled', 'false'], [2, 'CheckInventory', 'true']])(
    'of edition %d, run again on a device at work, leaves %s as its user set it', async (edition, key, chosen) => {
      setEdition(edition)
      setDevice('ios-phone')
      await SaveSetting('cAccountId', cAccountId)
      await SaveSetting(key, chosen)
      const { wizard, nextStep } = await accountPage()
      while (wizard.page !== 'final') await nextStep()
      expect(GetSetting(key)).toBe(chosen)
    })

  it("doesn't show one company the other's pictures", async () => {
    setDevice('ios-phone')
    // The mock is shared by the whole run, so calls from earlier tests would be counted too.
    vi.mocked(keepOwnDocuments).mockClear()
    await SaveSetting('cAccountId', '55')
    await accountIdChange(cAccountId)
    expect(keepOwnDocuments).toHaveBeenCalledTimes(1)
  })

  // Among these rows the inventory page comes with edition 1 only, and the keypad page on iOS
  // only.
  it.each([
    [1, 'ios-phone', ['template', 'inventory', 'keypad', 'final']],
    [1, 'android-phone', ['template', 'inventory', 'final']],
    [2, 'ios-tablet', ['template', 'keypad', 'final']],
    [4, 'android-tablet', ['template', 'final']],
  ])('of edition %d on %s leads through its pages to the first login', async (edition, device, pages) => {
    setEdition(edition)
    setDevice(device)
    // Only `setTimeout` stands still, which holds `mayFinish` at false until the timers are run;
    // promises go on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    const { wizard, useDemo, nextStep, startFirstSync } = await accountPage()
    await useDemo()
    const seen = [wizard.page]
    // Starts at 1 because `useDemo` has already led to the first page of the list.
    for (let step = 1; step < pages.length; step++) {
      await nextStep()
      seen.push(wizard.page)
    }
    expect(seen).toEqual(pages)
    expect([wizard.isDemo, wizard.mayFinish, GetSetting('username')]).toEqual([true, false, username])
    vi.runAllTimers()
    expect(wizard.mayFinish).toBe(true)
    await nextStep()
    expect([wizard.shown, startFirstSync.mock.calls.length]).toEqual([false, 1])
  })
})

describe('the login', () => {
  // `open` comes first, since it fills in the stored name and clears the password. Its promise is
  // handed back inside an object: returned bare or awaited, it would hold up the test until the
  // pop-up is answered.
  async function typed(name: string, secret: string, who = '') {
    const model = createLogin()
    const result = model.open(who)
    model.setLogin({ username: name, password: secret })
    await model.loginHandler()
    return { ...model, result }
  }

  // The stored name wins over the typed one: "anna" comes back although another name was typed.
  // Only with nothing stored does the typed name return.
  it.each([['anna', 'anna'], ['', username]])('on a device of "%s" comes back after a refusal with the name "%s" and no password', async (lastUser, shownName) => {
    await SaveSetting('username', lastUser)
    const { login, cancel, result } = await typed(username, 'wrong')
    expect(user.read).toEqual(['Wrong user name or password.'])
    expect(login).toMatchObject({ shown: true, username: shownName, password: '' })
    cancel()
    expect(await result).toBe(false)
  })

  // Three tries on one pop-up: a wrong password fails before any question, a no keeps the note, a
  // yes wipes it. There were data at opening and none afterwards, so the handler answers false and
  // opens the synchronisation.
  it('of another user empties the database only once the office knows that user, and begins with the synchronisation', async () => {
    await SaveSetting('username', 'anna')
    const open = vi.fn()
    Object.assign(ZORRovo, { Home: { open, checkNavSecurity: () => {} } })
    const { login, loginHandler, setLogin, result } = await typed(username, 'wrong')
    expect([await notes(), user.read]).toEqual([1, ['Wrong user name or password.']])
    // Every try clears the password from the pop-up, so it has to be typed again.
    setLogin({ username, password })
    user.says = 'no'
    await loginHandler()
    expect([await notes(), user.read[1], login.shown]).toEqual([1, expect.stringMatching(/^Pending: 1\n/), true])
    setLogin({ username, password })
    user.says = 'yes'
    await loginHandler()
    expect([await notes(), NewDB(), ...['username', 'LoginCheckUserName', 'isDBRefresh'].map(GetSetting)]).toEqual([0, true, username, '', ''])
    // Whoever asked for the login wanted to go on with the last user's data.
    expect([await result, open.mock.calls]).toEqual([false, [['Synchronize', 'Synchronize']]])
  })

  it('of another user leaves them nothing of what a first synchronisation that broke off has brought', async () => {
    // The stored id 6 against the office's 7 makes this another user. With no note and `syncFlag`
    // at -1 there is nothing to ask about, yet the database is still wiped.
    await Promise.all([SaveSetting('userId', 6), database.setData('DELETE FROM cNote')])
    session.syncFlag = -1
    await addRows('cContractNumber', [{ cContractNumberId: 5, cContractId: 1, number: '7005', active: 1, SyncFlag: 0 }])
    // The device already counted as new when the pop-up opened, so the login answers true instead
    // of leading to the synchronisation.
    expect(await (await typed(username, password)).result).toBe(true)
    const { rows } = await database.getData('SELECT number FROM cContractNumber')
    expect([rows, user.read, String(GetSetting('userId'))]).toEqual([[], [], '7'])
  })

  const spellings = [username, `${username} `, username.toUpperCase()]
  // The stored id 7 decides. By name alone the upper-case spelling would pass for another user and
  // bring up the question about the data.
  it.each(spellings)('of the same user keeps the data however the name is typed: "%s"', async (name) => {
    await SaveSetting('username', username)
    await SaveSetting('userId', 7)
    const { result } = await typed(name, password)
    expect([await notes(), user.read, await result]).toEqual([1, [], true])
  })

  // Opening the pop-up again answers the earlier promise with false, so the manager's check ends
  // there and the login reaches the second caller only.
  it('answers only whoever asked for it, and not a check that was put aside', async () => {
    const { open, setLogin, loginHandler } = createLogin()
    const results = [open('A manager'), open()]
    setLogin({ username, password })
    await loginHandler()
    expect(await Promise.all(results)).toEqual([false, true])
  })

  // Id 7 is not the user of this device, but a check never gets as far as `takeOver`, so no
  // question comes and the note stays.
  it('of a manager for one action tells who it is and changes nothing', async () => {
    await SaveSetting('username', 'anna')
    const { result } = await typed(username, password, 'A manager')
    expect(await result).toMatchObject({ userName: username, userId: 7 })
    expect([GetSetting('username'), await notes(), user.read]).toEqual(['anna', 1, []])
  })
})

describe('a new password', () => {
  // The order of the checks matters: "new " is long enough at four characters and fails for its
  // blank, and an empty new password is reported as too short before anything counts as missing.
  it.each([
    ['old', 'new ', 'new ', 'login_msg_2'],
    ['old', '', '', 'login_msg_5'],
    ['', 'long', 'long', 'login_msg_4'],
    ['old', 'long', 'lung', 'login_msg_3'],
    ['old', 'long', 'long', undefined],
  ])('"%s" to "%s" and "%s": %s', (txtOldPassword, newpassword, confirmpassword, problem) =>
    expect(passwordProblem({ txtOldPassword, newpassword, confirmpassword })).toBe(problem))

  // "demo" is refused as an exact match, so "demonstrator" may pass; the fixed names are refused
  // wherever they occur within a name.
  it('is refused to users whom everyone knows', () => {
    expect(['anna', 'demo', 'demonstrator', 'x-vrelk'].filter(mayChangePassword)).toEqual(['anna', 'demonstrator'])
  })

  // The office doesn't know "anna", so it refuses. The form is hidden during the request and shown
  // again without a reset; only a success empties the fields.
  it('that the office refuses leaves what was typed', async () => {
    await SaveSetting('username', 'anna')
    const { change, setChange, showchange, validarPasswd } = createPasswordChange()
    await showchange(true)
    setChange({ txtOldPassword: 'wrong', newpassword: 'long', confirmpassword: 'long' })
    await validarPasswd()
    expect([user.read, change]).toMatchObject([['Wrong user name or password.'], { shown: true, newpassword: 'long' }])
  })
})
