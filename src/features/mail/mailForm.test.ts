/*
 * Checks the mail form's model without its view, from opening to sending, against a simulated
 * office that records each request. The user is simulated too: user.read collects the messages
 * shown, user.says answers questions and user.picks chooses from a list. Most cases open a form,
 * change its store, send, and then compare what was told with what is left in the form. The desk
 * hours of support are checked at the end.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { GetSetting, SaveSetting } from '../../database/settings'
import { iZOR } from '../../database/iZOR'
import { unzip } from '../../device/zip'
import { runAction, running } from '../../ui'
import { addRows } from '../../testing/memoryDatabase'
import { silence, useDevice, useOffice, type Request } from '../../testing/office'
import { user } from '../../testing/user'
import '../../sync/syncMembers'
import { keptSettings } from '../../shell/keptWork'
import { createMailForm } from './mailForm'
import { isDeskOpen } from './support'

// Vitest lifts this above the imports, so the copy that gets zipped is this short text, which a
// test below can unzip and compare.
vi.mock('../../framework/storedDatabase', () => ({ copyStoredDatabase: async () => new Blob(['the database']) }))

// The user name and account make the tag demo_5001 seen in senders and subjects. Company and
// SalesRepName stay unset, hence the gaps in the call-back text expected below.
beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  for (const [key, value] of Object.entries({ username: 'demo', cAccountId: '5001', dbName: 'Sample' })) await SaveSetting(key, value)
  vi.spyOn(iZOR, 'LoggedIn').mockReturnValue(true)
})

/**
 * One case passes the text '1' and still succeeds, though the sender compares Id with the number
 * 1: the conversion has to happen before that comparison.
 */
const answer = (Id: number | string, msg = ''): string => JSON.stringify({ ResultSet: { Result: [{ Id, msg }] } })
const refusal = JSON.stringify({ ResultSet: { Login: [{ id: 0, status: 'Wrong password' }] } })

/** As the button does, which shows what fails. */
async function send(form: ReturnType<typeof createMailForm>): Promise<void> {
  // The wait ends at the first message in user.read, so a test that sends twice must empty that
  // list in between.
  runAction(form.send)
  await vi.waitFor(() => expect(user.read).not.toEqual([]))
}

// The reply 'queued' is no document, yet a plain mail counts as sent with it. The blanks around
// the second address are gone from the request.
it('sends what was written, to several, from the address of the user', async () => {
  const requests = useOffice(() => 'queued')
  const form = createMailForm()
  await form.createEmail()
  form.setForm({ to: 'a@b.ch; c@d.ch ', subject: 'Käse & Brot', message: 'a=1+1\n\nä' })
  await send(form)
  expect(requests).toEqual([{ to: 'a@b.ch;c@d.ch', from: 'demo_5001@rovo.example', subject: 'Käse & Brot', body: 'a=1+1\n\nä' }])
  expect([user.read, form.form.isOpen, form.form.message]).toEqual([['gen_msg_97'], false, ''])
})

// The first two offices answer with an empty text, which would pass as sent, so those refusals can
// only come from the checks in send. Every case expects an open form with its message intact.
it.each<[string, Partial<Record<'to' | 'message', string>>, () => string | Response | Promise<never>, string]>([
  ['an address that is none', { to: 'a@b' }, () => '', 'Please enter a valid email!'],
  ['the untouched prompt of support', { message: 'Issue: ' }, () => '', 'Please enter a brief message describing issue!'],
  ['a refused login', {}, () => refusal, 'gen_msg_98: Wrong password'],
  ['an office that fails', {}, () => new Response('', { status: 500 }), 'gen_msg_98: gen_msg_35 Status: 500'],
])('tells the user of %s, and keeps the text', async (_, typed, reply, told) => {
  useOffice(reply)
  const form = createMailForm()
  await form.createEmail({ to: 'a@b.ch', body: 'Hello' })
  form.setForm(typed)
  await send(form)
  expect([user.read, form.form.isOpen, form.form.message]).toEqual([[told], true, typed.message ?? 'Hello'])
})

it('gives up an office that is silent', async () => {
  vi.useFakeTimers()
  // Fake timers do not move the clock behind AbortSignal.timeout, so the signal is rebuilt on
  // setTimeout, which they do move.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => {
    const end = new AbortController()
    setTimeout(() => end.abort(), time)
    return end.signal
  })
  useOffice(() => silence)
  const form = createMailForm()
  await form.createEmail({ to: 'a@b.ch', body: 'Hello' })
  runAction(form.send)
  // 31 s lies past the 30 s of the request but short of the 60 s that the form allows around it,
  // so the failure is the request's own.
  await vi.advanceTimersByTimeAsync(31_000)
  vi.useRealTimers()
  vi.restoreAllMocks()
  expect([user.read, form.form.message]).toEqual([[expect.stringContaining('gen_msg_98')], 'Hello'])
})

// The phone and language come back from the settings, not from the form, which was emptied after
// the first request.
it('asks support for a call, and offers the number again the next time', async () => {
  const requests = useOffice(() => '')
  const form = createMailForm()
  await form.createEmail({ to: 's@b.ch', body: 'Issue: ', mode: 'callBack' })
  form.setForm({ phone: '044 1', language: 'Español', message: 'Issue: scanner' })
  await send(form)
  const [{ subject, body }] = requests
  expect(subject).toBe('Support call back request from: demo_5001')
  expect(body).toBe('Company:  (5001)\rName: \rLogin: demo\rPhone: 044 1\rSeverity: Non-Critical\rTime: within 30 Minutes\rLanguage: Español\rIssue: scanner')
  await form.createEmail({ mode: 'callBack' })
  expect([GetSetting('phoneeMail'), form.form.phone, form.form.language]).toEqual(['044 1', '044 1', 'Español'])

  // Without this the message of the first request would end the wait in send at once.
  user.read = []
  form.setForm({ to: 's@b.ch', phone: ' ', message: 'Issue: scanner' })
  await send(form)
  expect([user.read, requests.length]).toEqual([['Please enter a phone number!'], 1])
})

// A database copy needs a clear yes: unlike a plain mail, it fails on a reply such as '<html>',
// and only Id 1 closes the form.
it.each<[string | Error, string, boolean]>([
  [answer('1'), 'gen_msg_97', false],
  [answer(0, 'Too large'), 'gen_msg_98: Too large', true],
  ['<html>', 'gen_msg_98: gen_msg_35', true],
  [refusal, 'gen_msg_98: Wrong password', true],
  [new TypeError('Failed to fetch'), 'gen_msg_98: gen_msg_35 Status: 0', true],
])(
  'sends a copy of the database; the answer %s is told as it is', async (reply, told, stays) => {
    const sent: { fields: Request; form: FormData }[] = []
    useOffice((_, url, form) => {
      sent.push({ fields: Object.fromEntries(new URL(url).searchParams), form: form as unknown as FormData })
      return reply
    })
    const form = createMailForm()
    await form.createEmail({ to: 's@b.ch', body: 'Issue: a & b', mode: 'database' })
    await send(form)
    expect([user.read, form.form.isOpen]).toEqual([[told], stays])
    const [{ fields, form: parts }] = sent
    // The s flag is needed because the facts are joined by \r, which a plain dot does not match.
    expect(fields).toMatchObject({ table: 'sendEmail', to: 's@b.ch', fileName: 'ZORRovo.zip', body: expect.stringMatching(/^Customer Account#: 5001\r.*Description: Issue: a & b$/s) })
    const file = parts.get('file') as File
    expect([file.name, await (await unzip(file)).text()]).toEqual(['ZORRovo.zip', 'the database'])
  })

// The second form plays the page that is loaded later: it shares nothing with the first but the
// kept settings. Sending must empty those too.
it('is there again after the page was closed, until it is sent', async () => {
  useOffice(() => '')
  const closed = createMailForm()
  await closed.createEmail({ to: 'a@b.ch', subject: 'News' })
  closed.setForm({ message: 'A long text' })
  await closed.keep()
  expect(keptSettings()).toEqual(['unsaved.eMail'])

  const form = createMailForm()
  await form.resume()
  expect(form.form).toMatchObject({ isOpen: true, to: 'a@b.ch', subject: 'News', message: 'A long text' })
  await send(form)
  expect(keptSettings()).toEqual([])
})

// Three steps back raise just two questions, as the last form holds only the prompt 'Issue: ' and
// closes unasked.
it('asks before a step back throws away what was written', async () => {
  const form = createMailForm()
  await form.createEmail()
  form.setForm({ message: 'A long text' })
  user.says = 'no'
  await form.stepBack()
  expect([user.read, form.form.message]).toEqual([['drop_mail'], 'A long text'])
  user.says = 'yes'
  await form.stepBack()
  await form.createEmail({ body: 'Issue: ' })
  await form.stepBack()
  expect([user.read.length, form.form.isOpen]).toEqual([2, false])
})

it('adds the address of a customer to those that are there, and shows that the list of thousands comes', async () => {
  await addRows('cAccount', [{ cAccountId: 1, cContactId: 1, name: 'Berg', email: 'anna@berg.ch' }])
  const form = createMailForm()
  await form.createEmail({ to: 'a@b.ch' })
  user.picks = 0
  const picked = form.pickAddress()
  // Read before the await, so the sign of waiting must be there from the call itself.
  expect(running()).toBe(true)
  await picked
  expect(form.form.to).toBe('a@b.ch; anna@berg.ch')
})

// The desk runs five hours behind UTC: 13:00 gives 8 and is open, 01:00 gives 20 and is shut. A
// day in July shows that summer time shifts nothing.
it.each([['12:59', false], ['13:00', true], ['00:59', true], ['01:00', false]])('at %s UTC the support desk is open: %s', (time, isOpen) =>
  expect(isDeskOpen(new Date(`2026-07-01T${time}:00Z`))).toBe(isOpen))
