/*
 * Plays lost answers and delays between the device and the sample office, to show that a repeated
 * or late upload doesn't double a note or a visit. Records are stored through handleRequest and
 * run() exchanges them with the office, while fail() sets whether answers get lost. Between two
 * runs a record is edited, deleted or given its position.
 */
import { expect, it, vi } from 'vitest'
import { gpsKinds, noteType } from '../../database/accountCodes'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { saveGPSData } from '../../shell/devices/gps'
import { useSampleOffice } from '../../testing/sampleOffice'
import { DELETED, WAITING } from './noteData'

/**
 * vi.mock is lifted above the other statements, so the object its factory uses has to be hoisted
 * as well. takeFix stays pending until a test calls device.found.
 */
const device = vi.hoisted(() => ({ found: (_: object): void => {} }))
vi.mock('../../device/position', () => ({ takeFix: () => new Promise((resolve) => (device.found = resolve)) }))

vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} })

const { run, fail, stored } = useSampleOffice()
const cAccountId = 100377
const saveNote = (cNoteId: number, note: string, noteDate: string) =>
  handleRequest('saveNote', { cNoteId, cNoteGroupId: 1, cAccountId, note, cNoteTypeId: noteType.device, noteDate, SyncFlag: WAITING })
const saveLog = (cOrderCallGroupLogId: number, note: string, LogDate: string) => handleRequest('saveLog', {
  cOrderCallGroupLogId, cOrderCallGroupStatusId: 1, cOrderCallGroupStatus: 'Called', cAccountId, note, LogDate, SyncFlag: WAITING,
})

it('a note and a visit that are edited after a lost answer stay one record at the office', async () => {
  const [noteId, logId] = [await saveNote(0, 'Rings at nine', '2026-12-22T09:00:00+01:00'), await saveLog(0, 'Nobody there', '2026-12-22T09:05:00+01:00')]
  await fail('dropped')
  expect(await run()).toHaveLength(2)
  await fail('none')
  // Edits under the number the device gave out, since the office's answer was lost. The next run
  // has to change the record there rather than add another.
  await saveNote(noteId, 'Rings at ten', '2026-12-22T10:00:00+01:00')
  await saveLog(logId, 'Came later', '2026-12-22T10:05:00+01:00')
  expect(await run()).toEqual([])
  expect(stored("SELECT note FROM cNote WHERE note LIKE 'Rings at%'")).toEqual([['Rings at ten']])
  expect(stored("SELECT count(DISTINCT serverId) FROM received WHERE kind = 'newCallLog'")).toEqual([[1]])
})

it.each([
  ['is gone', 'at the office as well', [], 0],
  ['beside the copy that a download has brought', 'is one of two: the other stays', ['Notes'], 1],
])('a note that is deleted after a lost answer %s %s', async (_, text, downloads, left) => {
  const cNoteId = await saveNote(0, text, '2026-12-22T12:00:00+01:00')
  await fail('dropped', 'syncNote')
  await run()
  await fail('none')
  if (downloads.length) await run(...downloads)
  await handleRequest('saveNote', {
    cNoteId, cNoteGroupId: 1, cAccountId, note: text, cNoteTypeId: noteType.device, SyncFlag: DELETED, opened: text,
  })
  // The second round shows that the deletion has settled: further uploads and downloads neither
  // fail nor bring the note back.
  for (const _again of [1, 2]) expect([await run(), await run('Notes')]).toEqual([[], []])
  const notes = await handleRequest('getNotesByType', { cAccountId, cNoteTypeId: noteType.device })
  expect([notes.filter(({ description }) => description === text).length, stored(`SELECT 1 FROM cNote WHERE note = '${text}'`).length]).toEqual([left, left])
})

it('a position that is found after its visit went up belongs to the visit as the office knows it', async () => {
  // Not awaited, as it can't finish before device.found is called. The upload in between renumbers
  // the visit, and the position has to follow: pkId must match it and be above 0.
  const saving = saveGPSData(gpsKinds.callLog, await saveLog(0, 'At the door', '2026-12-22T11:00:00+01:00'))
  expect(await run()).toEqual([])
  device.found({ position: { latitude: 47.4, longitude: 8.5 } })
  await saving
  expect(await run()).toEqual([])
  const { rows } = await database.getData(`SELECT pkId = cOrderCallGroupLogId, pkId > 0, latitude, cGPSData.SyncFlag
    FROM cGPSData, cOrderCallGroupLog WHERE note = 'At the door'`)
  expect(rows).toEqual([[1, 1, 47.4, 0]])
})
