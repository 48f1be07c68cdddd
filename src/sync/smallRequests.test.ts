/*
 * Checks that checkLogo replaces both stored logos with what the office has now, against a stubbed
 * office that answers 200 for the files listed and 404 for others.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { GetSetting, SaveSetting } from '../database/settings'
import { useDevice, useOffice } from '../testing/office'
import { checkLogo } from './smallRequests'

vi.mock('../device/pictures', () => ({ getBase64Image: async (address: string) => `picture of ${address.split('/').at(-1)}` }))
afterEach(() => vi.unstubAllGlobals())

it.each([
  [[], ['', '']],
  [['printerLogo.jpg'], ['picture of printerLogo.jpg', '']],
  [['printerLogo.jpg', 'printerLogo2.jpg'], ['picture of printerLogo.jpg', 'picture of printerLogo2.jpg']],
])('a company with the logos %j prints none of the company before it', async (there, kept) => {
  await useDevice()
  // Both settings start filled, so a logo that the office lacks must be emptied, not just skipped.
  await SaveSetting('printerLogo', 'old')
  await SaveSetting('printerLogo2', 'old')
  useOffice((_, address) => new Response('', { status: there.some((name) => address.endsWith(`/${name}`)) ? 200 : 404 }))
  await checkLogo()
  expect(['printerLogo', 'printerLogo2'].map(GetSetting)).toEqual(kept)
})
