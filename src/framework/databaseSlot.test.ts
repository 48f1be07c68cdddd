import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.resetModules()
})

it.each([
  ['nothing', null, 'ZORRovo', ''],
  ['the main database', 'ZORRovo', 'ZORRovo', ''],
  ['another one', 'ZORRovo3', 'ZORRovo3', 'ZORRovo3/'],
  ['one of another edition', 'QELRovo2', 'ZORRovo', ''],
  ['one that there never was', 'ZORRovo5', 'ZORRovo', ''],
])('a device on which %s was chosen opens what it has', async (_, chosen, name, folder) => {
  vi.resetModules()
  vi.stubGlobal('localStorage', { getItem: () => chosen })
  const { databaseName } = await import('./databaseSlot')
  const { storedPath } = await import('../device/storedFiles')
  expect([databaseName(), storedPath('document'), storedPath('photo')]).toEqual([name, folder, `${folder}photos/`])
})
