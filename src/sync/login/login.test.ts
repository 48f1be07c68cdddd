/*
 * Checks logging in, checking another person, moving to a company and counting unsent rows,
 * through `iZOR` for all but the count. `useOffice` takes a function that turns a request's fields
 * into a reply, and several tests swap it midway to let the office change its mind. The session
 * and the login are shared by the whole file, so they are reset before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { NEVER } from '../../database/lastSync'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { database } from '../../framework/dataAccess'
import { setDevice } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import '../syncMembers'
import { document, useDevice, useOffice } from '../../testing/office'
import { takeLoginRefusal } from '../syncQueue'
import { countUnsent } from '../unsent'

const HOUR = 60 * 60_000
/**
 * An id of 0 stands for a refusal, with `status` as its reason. `cCId` and `cEId` come back as the
 * settings `cContactId` 12 and `cEmployeeId` 13, and each row of `Result` is a setting, `n` its
 * name and `p` its value.
 */
const loginReply = (id: number, status: string, Result: object[] = []) =>
  JSON.stringify({ ResultSet: { Login: [{ id, status, cCId: 12, cEId: 13 }], Result } })

/**
 * The third argument of `Login`, given where another user takes over the device.
 */
const onEmptyDevice = async () => true

beforeEach(async () => {
  await useDevice()
  Object.assign(session, { loginData: '', password: '' })
  iZOR.LoggedIn(false)
})
// Undone here and not in the tests, so that a test that fails halfway doesn't leave its clock or
// its phone to the next.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  setDevice('desktop')
})

it('takes over ids and settings, and counts for two hours', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const requests = useOffice(() => loginReply(7, 'Welcome', [{ n: 'EnableActivities', p: 'true' }, { n: 'OrderCustomReqNumberLastId', p: '2500' }]))
  await SaveSetting('dbName', 'Sample')
  await iZOR.Login('Zoë & co ', 'a+b&pw=1%')
  // The name is sent as typed, with its last space, but kept without it. In `loginData` the `&`,
  // `+`, `=` and `%` have to be encoded, or they would split the password into further fields.
  expect(requests[0]).toMatchObject({ table: 'cUserConfig', id: 'Zoë & co ', pw: 'a+b&pw=1%', db: 'Sample' })
  expect(['username', 'userId', 'cContactId', 'cEmployeeId', 'EnableActivities'].map(GetSetting)).toEqual(['Zoë & co', '7', '12', '13', 'true'])
  expect(session.loginData).toContain('&id=Zo%C3%AB%20%26%20co&pw=a%2Bb%26pw%3D1%25&cContactId=12')
  await addRows('OrderReq', [{ cAccountId: 1 }])
  expect((await database.getData('SELECT OrderReqId FROM OrderReq')).rows).toEqual([[2501]])

  // Just `Date` is faked, so timers and requests run on. The clock stands first at 1 h 59 min
  // after the login, then, two minutes on, at 2 h 01 min, where the password must be gone as well.
  vi.setSystemTime(Date.now() + 2 * HOUR - 60_000)
  expect(iZOR.LoggedIn()).toBe(true)
  vi.setSystemTime(Date.now() + 2 * 60_000)
  expect([iZOR.LoggedIn(), session.password]).toEqual([false, ''])
  expect((await database.getData("SELECT count(*) FROM cConfig WHERE parameter LIKE '%a+b%'")).rows).toEqual([[0]])
})

it('what a login brought goes with its user, although the next one leaves it out, and so does their phone number; other settings stay', async () => {
  const rights: Record<string, object[]> = {
    anna: [{ n: 'WarehouseId', p: '7' }, { n: 'TaxRate', p: '8.1' }, { n: 'EnableActivities', p: 'true' }],
    bruno: [{ n: 'TaxRate', p: '2.6' }],
  }
  const seen = () => ['WarehouseId', 'TaxRate', 'EnableActivities', 'phoneeMail', 'DateFormat'].map(GetSetting)
  useOffice(({ id }) => loginReply(id === 'anna' ? 7 : 8, '', rights[id]))
  await SaveSetting('DateFormat', 'd.m.Y')
  await iZOR.Login('anna', '1234')
  await SaveSetting('phoneeMail', '044 1')
  // The same user logs in again with no settings sent: the warehouse and tax rate stay, whereas
  // `EnableActivities` falls back to 'false'. Only the change to bruno clears the warehouse and
  // the phone number; his tax rate replaces the old one, and the date format, which no login
  // brought, stays.
  rights.anna = []
  await iZOR.Login('anna', '1234')
  expect(seen()).toEqual(['7', '8.1', 'false', '044 1', 'd.m.Y'])
  await iZOR.Login('bruno', '1234', onEmptyDevice)
  expect(seen()).toEqual(['', '2.6', 'false', '', 'd.m.Y'])
})

it('what a user has chosen stays until the office says something new, or somebody else logs in', async () => {
  let p = ''
  useOffice(({ id }) => loginReply(id === 'anna' ? 7 : 8, '', [{ n: 'ShowInventory', p }]))
  const seen: string[] = []
  // Each row is the user, what the office says and what the user picks afterwards; `seen` is read
  // before the pick. Anna picks 'false' against 'true', and it holds while the office repeats
  // 'true'. When the office turns to 'false', that wins. She then picks 'true', which holds again,
  // but bruno gets the office's 'false'.
  for (const [name, said, chosen] of [['anna', 'true', 'false'], ['anna', 'true', ''], ['anna', 'false', 'true'], ['anna', 'false', ''], ['bruno', 'false', '']]) {
    p = said
    await iZOR.Login(name, '1234', onEmptyDevice)
    seen.push(GetSetting('ShowInventory'))
    if (chosen) await SaveSetting('ShowInventory', chosen)
  }
  expect(seen).toEqual(['true', 'false', 'false', 'true', 'false'])
})

// The second and third cases differ in the request for the version: if it is answered, the line
// works and the office is at fault, which gives another message. Status 0 means that no HTTP
// answer came. `toThrow` looks for part of the message, and the texts are phrase keys.
it.each([
  ['a refusal', () => loginReply(0, 'Wrong password'), 'Wrong password'],
  ['a lost line', () => new TypeError('Failed to fetch'), 'Error: gen_msg_36 Status: 0'],
  ['an office that is out of reach', (_: object, url: string) => (url.includes('version') ? '346' : new TypeError('Failed to fetch')), 'Error: gen_msg_35 Status: 0'],
  ['a broken office', () => new Response('', { status: 503 }), 'Error: gen_msg_35 Status: 503'],
  ['a reply that makes no sense', () => '<html>', 'Error: gen_msg_35'],
])('tells the user after %s, and changes nothing else', async (_, answer, message) => {
  setDevice('ios-phone')
  useOffice(answer)
  await expect(iZOR.Login('demo', 'wrong')).rejects.toThrow(message)
  expect([iZOR.LoggedIn(), GetSetting('username'), GetSetting('LastLoginDateTime'), session.loginData]).toEqual([false, '', '', ''])
})

it('ends once the office no longer accepts it, and the next run starts without that mark', async () => {
  useOffice(() => loginReply(7, ''))
  await iZOR.Login('demo', '1234')
  useOffice(() => loginReply(0, 'Your password has changed.'))
  iZOR.QueueSync('Routes')
  // The entries are evaluated from left to right, so the login is read after the run has ended it.
  // The same order matters for `takeLoginRefusal` below, which must be asked after the second run.
  expect([await iZOR.StartSync(), iZOR.LoggedIn()]).toEqual([false, false])
  await expect(iZOR.runDBScript('spGetEmployeeLocation', [1])).rejects.toThrow('Your password has changed.')
  useOffice(() => document('cRoute', []))
  iZOR.QueueSync('Routes')
  expect([await iZOR.StartSync(), takeLoginRefusal()]).toEqual([true, false])
})

it("checks another person's password without touching the user's own login", async () => {
  useOffice(() => loginReply(7, ''))
  await iZOR.Login('demo', '1234')
  useOffice(({ id }) => (id === 'boss' ? loginReply(8, '', [{ n: 'UserRoles', p: '3,9' }]) : loginReply(0, 'Who?')))
  expect(await iZOR.CheckLogin('boss', 'secret')).toEqual({ userName: 'boss', UserRoles: '3,9', userId: 8, cContactId: 12 })
  await expect(iZOR.CheckLogin('nobody', 'secret')).rejects.toThrow('Who?')
  // Boss stays the name last checked, although nobody was tried after him, since that check was
  // refused. A refused password change, by contrast, does end the user's own login.
  expect([iZOR.LoggedIn(), session.password, GetSetting('username'), GetSetting('LoginCheckUserName')]).toEqual([true, '1234', 'demo', 'boss'])
  await expect(iZOR.ChangePassword('demo', '1234', 'new!')).rejects.toThrow('Who?')
  expect(iZOR.LoggedIn()).toBe(false)
})

it('asks the central service for the company, and moves there at once', async () => {
  await SaveSetting('cAccountId', '5001')
  const asked: string[] = []
  const company = { n: 'Alpina', db: 'Alp', add: 'Chur', sl: 'Fresh', url: 'https://alpina.example/ws/' }
  useOffice(({ table, db }, url) => {
    // `saveCompany` starts `checkLogo` without waiting for it, so a picture may be asked for at
    // any moment; it is answered before the request is noted, to keep `asked` exact.
    if (url.endsWith('.jpg')) return new Response('', { status: 404 })
    asked.push(`${table} ${db} ${url}`)
    return JSON.stringify({ ResultSet: { TotalRecords: 1, Result: [company] } })
  })
  await iZOR.GetConfig()
  expect(asked).toEqual([`cfg 5001 ${config.centralService}Getdata.aspx`])
  expect([GetSetting('Company'), GetSetting('dbName'), session.webservice]).toEqual(['Alpina', 'Alp', company.url])
})

// Both cases fail in `readCompany`, before `saveCompany` is reached, so neither the settings nor
// the session's address change.
it.each([
  ['an unknown number', { TotalRecords: 0, Result: [] }, 'gen_msg_10'],
  ['an address that would send passwords in the clear', { TotalRecords: 1, Result: [{ n: 'Evil', url: 'http://evil.example/' }] }, 'con_err'],
])('keeps the old company after %s', async (_, ResultSet, message) => {
  useOffice(() => JSON.stringify({ ResultSet }))
  await expect(iZOR.GetConfig()).rejects.toThrow(message)
  expect([GetSetting('Company'), session.webservice]).toEqual(['', 'https://office.example/ws/'])
})

it('counts what is unsent in every edition', async () => {
  for (const edition of [1, 2, 3, 4, 5, 6, 7]) {
    // Sets the device up anew for each edition, or the flagged note of the one before would spoil
    // the count of 0. Of the two notes added, the one with flag 1 counts and the one with flag 0
    // doesn't.
    await useDevice(NEVER, edition)
    expect(await countUnsent()).toBe(0)
    await addRows('cNote', [{ cNoteId: -1, SyncFlag: 1 }, { cNoteId: 5, SyncFlag: 0 }])
    expect(await countUnsent()).toBe(1)
  }
})
