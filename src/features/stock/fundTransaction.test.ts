/*
 * Checks the booking of fund transactions against a simulated office: which phrase names a gap in
 * the form, what is sent, and what the user is told afterwards. The form's state matters as much
 * as the messages, since typed values may go only once the office has confirmed them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { SaveSetting } from '../../database/settings'
import { document, useDevice, useOffice } from '../../testing/office'
import { user } from '../../testing/user'
import { createFundTransaction, transactionProblem } from './fundTransaction'

/**
 * The amount has a decimal comma and the notes hold a pipe, so that the request below shows both
 * being converted.
 */
const filled = { usertochange: 3, transactionId: 1, trantypemath: 1, newTranValue: '-2,5', tranRefNum: 'lost|found' }
const people = document('General', [{ cContactId: 3, firstName: 'Zoe', lastName: 'Ammann' }, { cContactId: 4, firstName: 'Ann', lastName: 'Lee' }])

beforeEach(async () => {
  await useDevice('2026-01-01T00:00:00+00:00')
  await SaveSetting('userId', '2')
})

afterEach(() => vi.unstubAllGlobals())

// Where several things are missing, the earliest check decides: without transaction and employee
// it is still 'gen_msg_74', not 'gen_msg_73'.
it.each([
  ['everything', { usertochange: 0, transactionId: 0, trantypemath: -1, newTranValue: '' }, 'gen_msg_76'],
  ['the amount', { usertochange: 0, newTranValue: ' ' }, 'gen_msg_75'],
  ['a readable amount', { newTranValue: '1,000' }, 'gen_msg_75'],
  ['the transaction', { usertochange: 0, transactionId: 0 }, 'gen_msg_74'],
  ['the employee', { usertochange: 0 }, 'gen_msg_73'],
  ['nothing', {}, undefined],
])('misses %s', (_, missing, phrase) => expect(transactionProblem({ ...filled, ...missing })).toBe(phrase))

it('sends a transaction, and keeps what was typed until the office has it', async () => {
  // Any text but an empty one counts as not booked, even a single space.
  let answer = ' '
  const requests = useOffice(({ spName }) => (spName === 'spTransactionHistoryInsert' ? answer : people))
  const { form, activate, employees, enter, save } = createFundTransaction()
  await activate()
  expect(employees().map(({ label }) => label)).toEqual(['SELECTTXT', 'Ann Lee', 'Zoe Ammann'])
  await save()
  enter(filled)
  await save()
  expect([user.read, form.newTranValue]).toEqual([['gen_msg_76', 'gen_msg_77'], '-2,5'])
  answer = ''
  await save()
  expect([user.read.at(-1), form.newTranValue, form.employees.length]).toEqual(['gen_msg_78', '', 2])
  // Two requests fill the lists and two try to book. The first `save` adds none, because the empty
  // form stops it.
  expect(requests.length).toBe(4)
  expect(requests[3]).toMatchObject({ params: expect.stringMatching(/^1\|3\|0\|\d{4}-[^|]+\|-2.5\|lost found\|2\|1$/), id: 'demo' })
  expect(requests[3]).not.toHaveProperty('table')
})

it.each([
  ['a broken answer', true, new Error('broken'), 'err_outcome'],
  ['an answer of the way to the office', true, new Response('', { status: 502 }), 'err_outcome'],
  ['a refusal', true, new Response('', { status: 403 }), 'The web service answered 403'],
  ['no network', false, new Error('offline'), 'No connection'],
])('says after %s whether the transaction may be booked', async (_, onLine, answer, told) => {
  // `book` looks at `onLine` to tell a request that never left from one whose answer got lost.
  vi.stubGlobal('navigator', { onLine })
  useOffice(() => answer)
  const { enter, save, form } = createFundTransaction()
  enter(filled)
  await expect(save()).rejects.toThrow(told)
  expect(form.newTranValue).toBe(filled.newTranValue)
})
