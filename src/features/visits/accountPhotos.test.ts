/*
 * Plays one long scenario through the photo search, against a sample office and rows in a test
 * database. The steps share one model and one set of settings, so each relies on the state that
 * the earlier ones left, and their order matters.
 */
import { expect, it, vi } from 'vitest'
import '../../commands'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { localDay } from '../../framework/values'
import { fetchOfficePhoto } from '../../shell/devices/officePhoto'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'
import { useShell } from '../../testing/shell'
import { createAccountPhotos } from './accountPhotos'

// The content of each file is its own path, so a fetched photo shows by its text which file was
// read.
vi.mock('../../device/files', () => ({ readFile: async (path: string) => new Blob([path]) }))

const [SHOP, OTHER] = [2001, 2002]
const { run, fail } = useSampleOffice()

it('photos of an account come back from the office, today included and each under its own account', async () => {
  useShell()
  // Dated at this moment, so it is found only if the period reaches past the start of today.
  const photo = { cFileTypeId: 3, fileDate: iZOR.now(), active: 1, SyncFlag: 1 }
  await addRows('cFile', [
    { ...photo, cFileId: -1, cAccountId: SHOP, title: 'Shelf & more', nameFile: 'a&b.jpg' },
    { ...photo, cFileId: -2, cAccountId: OTHER, title: 'Door', nameFile: 'door.jpg' },
  ])
  expect(await run()).toEqual([])

  const { search, open, activate, find, setSearch } = createAccountPhotos()
  open(SHOP)
  await activate()
  expect([search.isFormOpen, search.reps.map(({ Id }) => Id)]).toEqual([true, search.chosen])
  await find()
  expect(search.photos).toMatchObject([{ name: 'Shelf & more', nameFile: 'a&b.jpg' }])
  const wanted = { container: GetSetting('cAccountId'), nameFile: 'a&b.jpg' }
  expect(await (await fetchOfficePhoto({ ...wanted, cAccountId: SHOP })).text()).toContain('a&b.jpg')
  await expect(fetchOfficePhoto({ ...wanted, cAccountId: OTHER })).rejects.toThrow('404')
  const page = new Response('<html>Not found</html>', { headers: { 'content-type': 'text/html' } })
  // Replaces a single answer. The status is 200, so it is the content type that has to give the
  // page away.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(page)
  await expect(fetchOfficePhoto({ ...wanted, cAccountId: SHOP })).rejects.toThrow('A page came instead')

  open(OTHER)
  expect(search.photos).toEqual([])
  // A period in 1970 holds no photo: an empty result still counts as searched.
  setSearch({ startDate: localDay(new Date(0)), endDate: localDay(new Date(0)) })
  await find()
  expect([search.photos, search.isSearched]).toEqual([[], true])
  // Stays in force until it is set back to 'none' below.
  await fail('empty', 'spGetAccountPhotos')
  await expect(find()).rejects.toThrow('Error getting data, please try again!')
  await fail('none')

  const colleague = 999
  // Another user on the same model: activate must drop the earlier choice and begin with the new
  // number.
  await SaveSetting('cContactId', String(colleague))
  await activate()
  expect(search.chosen).toEqual([colleague])
})
