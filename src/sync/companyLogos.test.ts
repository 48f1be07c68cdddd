import { afterEach, expect, it, vi } from 'vitest'
import { GetSetting, SaveSetting } from '../database/settings'
import { useDevice, useOffice } from '../testing/office'
import { checkLogo } from './companyLogos'
import { QueueSync, StartSync } from './syncQueue'
import { fullRun, optionsOnOpening } from './syncPlan'

vi.mock('../device/pictures', () => ({ getBase64Image: async (address: string) => `picture of ${address.split('/').at(-1)}` }))
afterEach(() => vi.unstubAllGlobals())

it.each([
  [[], ['', '']],
  [['printerLogo.jpg'], ['picture of printerLogo.jpg', '']],
  [['printerLogo.jpg', 'printerLogo2.jpg'], ['picture of printerLogo.jpg', 'picture of printerLogo2.jpg']],
])('a company with the logos %j prints none of the company before it', async (there, kept) => {
  await useDevice()
  await SaveSetting('printerLogo', 'old')
  await SaveSetting('printerLogo2', 'old')
  useOffice((_, address) => new Response('', { status: there.some((name) => address.endsWith(`/${name}`)) ? 200 : 404 }))
  await checkLogo()
  expect(['printerLogo', 'printerLogo2'].map(GetSetting)).toEqual(kept)
})

it('a logo that a lost line has kept back at the set-up comes with the next synchronisation', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await useDevice()
  const hasLogoJob = (): boolean => fullRun(optionsOnOpening(undefined, false), false).includes('Logos')
  for (const answer of [new TypeError('Failed to fetch'), new Response('', { status: 502 })]) {
    useOffice(() => answer)
    await checkLogo().catch(() => {})
    expect([hasLogoJob(), GetSetting('printerLogo')]).toEqual([true, ''])
  }
  useOffice(() => new Response(''))
  QueueSync('Logos')
  await StartSync()
  expect([hasLogoJob(), GetSetting('printerLogo')]).toEqual([false, 'picture of printerLogo.jpg'])
})
