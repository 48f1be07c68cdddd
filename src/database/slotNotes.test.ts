import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.resetModules()
})

it.each([
  ['never set up', {}, 'Not Set'],
  ['set up, and nobody has logged in', { Company: 'Alpina' }, 'Login Needed'],
  ['in use', { Company: 'Alpina', validLogin: 'true' }, 'Alpina'],
  ['emptied with its settings', { Company: '', validLogin: '' }, 'Not Set'],
])('a database that is %s shows it in the others, too', async (_, settings, label) => {
  const notes = new Map([['dbName', 'ZORRovo2']])
  vi.stubGlobal('localStorage', { getItem: (key: string) => notes.get(key) ?? null, setItem: (key: string, value: string) => notes.set(key, value) })
  const second = { ...(await import('./slotNotes')), ...(await import('./settings')) }
  for (const [key, value] of Object.entries(settings)) second.rememberSetting(key, value)
  second.noteSlot()
  // Back in the first one, without its having been left.
  notes.set('dbName', 'ZORRovo')
  vi.resetModules()
  const { companyIn } = await import('./slotNotes')
  expect([1, 2, 3].map(companyIn)).toEqual(['Not Set', label, 'Not Set'])
})
