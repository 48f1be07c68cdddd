/*
 * Plays two starts of the app on one stubbed localStorage: the slot that dbName opens notes its
 * company and login, then freshly loaded modules read slots 1 to 3 from the first one.
 */
import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.resetModules()
})

it.each([
  ['never set up', {}, 'db_not_set'],
  ['set up, and nobody has logged in', { Company: 'Alpina' }, 'db_needs_login'],
  ['in use', { Company: 'Alpina', validLogin: 'true' }, 'Alpina'],
  ['emptied with its settings', { Company: '', validLogin: '' }, 'db_not_set'],
])('a database that is %s shows it in the others, too', async (_, settings, label) => {
  const notes = new Map([['dbName', 'ZORRovo2']])
  vi.stubGlobal('localStorage', { getItem: (key: string) => notes.get(key) ?? null, setItem: (key: string, value: string) => notes.set(key, value) })
  const second = { ...(await import('./slotNotes')), ...(await import('./settings')) }
  for (const [key, value] of Object.entries(settings)) second.rememberSetting(key, value)
  second.noteSlot()
  // Back in the first one, without its having been left.
  notes.set('dbName', 'ZORRovo')
  // openSlot is imported as a constant, so the changed dbName shows only in modules that are
  // loaded anew.
  vi.resetModules()
  const { companyIn } = await import('./slotNotes')
  expect([1, 2, 3].map(companyIn)).toEqual(['db_not_set', label, 'db_not_set'])
})
