/*
 * Tests the recovery of the database from the user's answers through to the restart. The storage,
 * the restart, the network, the login and the editor for the address are replaced, while
 * unpacking, checking and the order of steps run for real. The replacements record what reaches
 * them in shared arrays, which are emptied before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { iZOR } from '../../database/iZOR'
import { zip } from '../../device/zip'
import { DatabaseFailure } from '../../framework/engine'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../../sync/syncMembers'
import { useDevice } from '../../testing/office'
import { user } from '../../testing/user'
import { recoverDatabase } from './recovery'

/**
 * Vitest moves vi.mock above the imports, so whatever its factories use has to be hoisted along
 * with it.
 */
const doRefresh = vi.hoisted(() => vi.fn())
vi.mock('../../shell/restart', async (original) => ({ ...(await original<object>()), doRefresh }))
/**
 * The mock keeps hold of this object, so tests set its fields and never replace it. A failure set
 * here is thrown instead of storing the file.
 */
const device = vi.hoisted(() => ({ stored: [] as string[], failure: undefined as Error | undefined }))
vi.mock('../../framework/storedDatabase', () => ({
  async recoverStoredDatabase(file: Blob) {
    if (device.failure) throw device.failure
    device.stored.push(await file.text())
  },
}))

/** The addresses that the editor offers, and what the user makes of them; the last answer is always to cancel. */
const offered: string[] = []
/**
 * When the typed answers run out, the editor returns null, which counts as cancelling. Without
 * that, recoverDatabase would go on asking for ever after a refusal.
 */
function answerWith(userName: string, ...typed: string[]): void {
  ZORRovo.Login = { checkUser: async () => ({ userName, UserRoles: '1', userId: 4, cContactId: 1 }) } as never
  ZORRovo.Notes = { askNote: async ({ text }: { text: string }) => (offered.push(text), typed.shift() ?? null) } as never
}

const requests: [string, RequestInit][] = []
beforeEach(async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  doRefresh.mockClear()
  Object.assign(device, { stored: [], failure: undefined })
  // Emptied in place, because the replaced editor and fetch push into these same arrays.
  offered.length = requests.length = 0
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    requests.push([address, options])
    // The end of the address decides the answer: missing.zip is not found, page.zip is a web page
    // instead of an archive, and anything else is a proper archive.
    if (address.endsWith('missing.zip')) return new Response('', { status: 404 })
    return new Response(address.endsWith('page.zip') ? '<html></html>' : await zip('x', new Blob(['the database'])))
  })
})

const site = 'https://office.example/'

it('is for the recovery user only', async () => {
  answerWith('anna', `${site}a.zip`)
  await recoverDatabase()
  expect([user.read, offered, requests]).toEqual([['recover_user'], [], []])
})

it('names what would be lost, stores the unpacked file and restarts', async () => {
  await addRows('OrderReq', [{ OrderReqId: 1001, SyncFlag: 1 }])
  // The space and the line break around the address show that it is trimmed, since the request
  // below has neither.
  answerWith(config.recoveryUser, ` ${site}a.zip\n`)
  await recoverDatabase()
  expect(offered).toEqual([`${config.centralService}downloadfile.aspx?type=dbfile&filename=ZORRovo_`])
  expect(requests).toMatchObject([[`${site}a.zip`, { redirect: 'error', credentials: 'omit' }]])
  // The s flag lets the dots run across line breaks, as the warning and the question arrive in one
  // text. The one unsent order is what makes it say 1.
  expect(user.read).toEqual([expect.stringMatching(/Pending: 1\n.*gen_msg_82.*recover_ask/s), 'recover_done'])
  expect([device.stored, doRefresh.mock.calls.length]).toEqual([['the database'], 1])
})

// The last column counts the requests: an address that is refused by its form never reaches the
// network.
it.each([
  ['http://office.example/a.zip', 'recover_address', 0],
  ['a.zip', 'recover_address', 0],
  [`${site}missing.zip`, 'File Not found!', 1],
  [`${site}page.zip`, 'recover_broken', 1],
])('tells what is wrong with %s, and offers it for mending', async (address, words, asked) => {
  answerWith(config.recoveryUser, address)
  await recoverDatabase()
  // The first offer is the standard address, so the second is the one that comes back for mending.
  expect([user.read, offered[1], requests.length]).toEqual([[words], address, asked])
  expect([device.stored, doRefresh.mock.calls.length]).toEqual([[], 0])
})

it('waits for the end of a synchronisation, whose rows would go nowhere', async () => {
  // The one true answer meets the check that follows the confirmation, which is why the refusal is
  // the last text read and not the first.
  vi.spyOn(iZOR, 'isSyncing').mockReturnValueOnce(true)
  answerWith(config.recoveryUser, `${site}a.zip`)
  await recoverDatabase()
  expect([user.read.at(-1), device.stored]).toEqual(['sync_running', []])
})

it('keeps the database when the user would rather not, or the new one proves unsound', async () => {
  user.says = 'no'
  answerWith(config.recoveryUser, `${site}a.zip`)
  await recoverDatabase()
  expect(device.stored).toEqual([])
  user.says = 'yes'
  answerWith(config.recoveryUser, `${site}a.zip`)
  // Without a reason of its own this failure counts as a wrong file and becomes a refusal.
  device.failure = new DatabaseFailure('damaged')
  await recoverDatabase()
  expect([user.read.at(-1), doRefresh.mock.calls.length]).toEqual(['recover_broken', 0])
  answerWith(config.recoveryUser, `${site}a.zip`)
  // A full device is no fault of the file, so the very same failure has to come out of
  // recoverDatabase.
  device.failure = new DatabaseFailure('full', 'full')
  await expect(recoverDatabase()).rejects.toBe(device.failure)
})
