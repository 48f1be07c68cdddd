/*
 * Checks which address is asked for the newest version, by company and edition, and when a newer
 * build is announced. The second test plays the browser's service worker with a plain object and
 * moves it by hand from installing to waiting.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { SaveSetting } from '../database/settings'
import { useDevice, useOffice } from '../testing/office'
import './syncMembers'
import { isSyncing, QueueSync, StartSync } from './syncQueue'
import { versionAddress } from './versionCheck'

afterEach(() => vi.unstubAllGlobals())

// An address that matches /^$/ is empty, which means that this company doesn't ask at all.
it.each([
  ['any company', 1, '5001', /version\.aspx\?os=i&appId=1&v=\d+&id=5001&isAppStore=0&duid=/],
  ['a company that wants no check', 1, config.accounts.withoutVersionCheck[0], /^$/],
  ['a client with a version of its own', 2, config.accounts.kivGrocery[0], /qelversion330\.txt$/],
  ['its convenience stores', 2, config.accounts.kivCStore[0], /qelversion330c\.txt$/],
  ['the same client in the order edition', 1, config.accounts.kivCStore[0], /^$/],
  ['the audit edition, always', 3, config.accounts.withoutVersionCheck[0], /version\.aspx/],
])('asks for the newest version on behalf of %s', async (_, edition, cAccountId, address) => {
  await useDevice(undefined, edition)
  await SaveSetting('cAccountId', cAccountId)
  expect(versionAddress()).toMatch(address)
})

it('offers a new build once it is here, and not before', async () => {
  await useDevice()
  useOffice(() => '99999')
  const next = new EventTarget()
  const registration: { update: () => Promise<void>; installing?: EventTarget; waiting?: object } = { update: async () => {} }
  vi.stubGlobal('navigator', { serviceWorker: { getRegistration: async () => registration } })
  QueueSync('CheckVersion')
  // The office names a higher build, but nothing is installing or waiting, so the run succeeds
  // without announcing it.
  expect([await StartSync(), iZOR.isNewVersion()]).toEqual([true, false])

  registration.installing = next
  QueueSync('CheckVersion')
  const run = StartSync()
  // Gives the run time to reach the point where it listens; an event sent earlier would be lost.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect([isSyncing(), iZOR.isNewVersion()]).toEqual([true, false])
  // Has to be set before the event, because the job looks at `waiting` as soon as it hears of the
  // change.
  registration.waiting = next
  next.dispatchEvent(new Event('statechange'))
  expect([await run, iZOR.isNewVersion()]).toEqual([true, true])
})
