/*
 * Drives the real login pop-up in a browser, with the office's answers faked by password. One test
 * follows a single pop-up through a refusal, a success, a cancel before anything is sent and a
 * cancel during the request.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { GetSetting, SaveSetting } from '../../database/settings'
import { loadLanguage } from '../../lang/lang'
import { BusyOverlay, MessageBox } from '../../ui'
import '../../ui/styles/index.css'
import '../syncMembers'
import { document as reply, useDevice } from '../../testing/office'
import { frmLogin } from './frmLogin'

let sent: URLSearchParams[]
let endings: (() => void)[]

// The saved user name is what sends the focus to the password field. `load` is taken before the
// spy replaces it, or requests that aren't for the office would call the spy again without end.
// The password 'slow' gets no answer until its request is aborted, '1 & 2' gets user 7, and others
// are refused with id 0.
beforeEach(async () => {
  await useDevice()
  await loadLanguage('Rovo')
  await SaveSetting('username', 'demo')
  sent = []
  const load = window.fetch
  vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    if (!String(address).endsWith('Getdata.aspx')) return load(address, options)
    const fields = new URLSearchParams(String(options?.body))
    sent.push(fields)
    if (fields.get('pw') === 'slow') {
      await new Promise((_, reject) => { options!.signal!.addEventListener('abort', reject) })
    }
    const known = fields.get('pw') === '1 & 2'
    return new Response(reply('cUserConfig', [], { Login: [{ id: known ? 7 : 0, status: 'Wrong user name or password.', cCId: 1, cEId: 1 }] }))
  })
  endings = [render(() => <><BusyOverlay /><MessageBox /></>, document.body)]
})
afterEach(() => {
  endings.forEach((end) => end())
  vi.restoreAllMocks()
})

const popUp = () => document.querySelector<HTMLDialogElement>('#loginForm')!
const password = () => document.querySelector<HTMLInputElement>('#txtPassword')!
/**
 * Looks in open dialogs alone, since the closed sheet for changing the password has a Cancel
 * button too.
 */
const press = (name: string) =>
  userEvent.click([...document.querySelectorAll('dialog[open] button')].find(({ textContent }) => textContent === name)!)

it('the login waits in the password field, comes back after a refusal, and answers whoever asked for it', async () => {
  const { showLogin } = frmLogin()
  const loggedIn = showLogin()
  await expect.poll(() => document.activeElement).toBe(password())
  await userEvent.keyboard('wrong{Enter}')
  await expect.poll(() => document.querySelector('#messageText')?.textContent).toBe('Wrong user name or password.')
  expect(popUp().open).toBe(false)
  await press('OK')
  // While the form is closed this yields false, so the poll waits until it is open again and its
  // password is emptied.
  await expect.poll(() => popUp().open && password().value).toBe('')
  await userEvent.fill(password(), '1 & 2')
  await press('Login')
  expect(await loggedIn).toBe(true)
  expect([popUp().open, sent.map((fields) => fields.get('pw')), GetSetting('userId')]).toEqual([false, ['wrong', '1 & 2'], '7'])

  const cancelled = showLogin()
  await press('Cancel')
  expect(await cancelled).toBe(false)

  const waited = showLogin()
  await userEvent.fill(password(), 'slow')
  await press('Login')
  await expect.poll(() => document.querySelector('.busy')?.textContent).toContain('Connecting')
  // This Cancel calls off the request and brings the form back; `waited` is still open until the
  // second one answers it with false.
  await press('Cancel')
  await expect.poll(() => popUp().open).toBe(true)
  await press('Cancel')
  expect(await waited).toBe(false)
})
