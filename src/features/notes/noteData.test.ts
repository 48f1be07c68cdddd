/*
 * Checks how notes and call log entries are numbered, listed, changed and deleted, and when a
 * visit may be logged. The helpers send the same commands as the screens, for account 7, and
 * supply defaults for a new record that waits to be sent. Tests then compare the answers with the
 * rows in the tables, and set `SyncFlag` or `mayHaveArrived` by hand to stand for what a
 * synchronisation leaves behind.
 */
import { beforeEach, expect, it } from 'vitest'
import { noteType } from '../../database/accountCodes'
import { createDatabase } from '../../database/createDatabase'
import { iZOR } from '../../database/iZOR'
import { clearSettings } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import '../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { DELETED, WAITING } from './noteData'

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
})

const rows = async (query: string) => (await database.getData(query)).rows
const saveNote = (note: string, cNoteId = 0, SyncFlag = WAITING, noteDate = '') =>
  handleRequest('saveNote', { cNoteId, cNoteGroupId: 1, cAccountId: 7, note, cNoteTypeId: noteType.device, noteDate, SyncFlag })
/**
 * The default time is taken anew at each call, so an entry without a given time belongs to today.
 */
const saveLog = (note: string, cOrderCallGroupLogId = 0, SyncFlag = WAITING, LogDate = iZOR.now()) =>
  handleRequest('saveLog', { cOrderCallGroupLogId, cOrderCallGroupStatusId: 3, cOrderCallGroupStatus: 'Called', cAccountId: 7, note, LogDate, SyncFlag })
const listed = async () =>
  (await handleRequest('getNotesByType', { cAccountId: 7, cNoteTypeId: noteType.device })).map(({ description }) => description)
const check = (cOrderCallGroupLogId = 0) => handleRequest('getLastLogVisit', { cAccountId: 7, cOrderCallGroupLogId })

it('numbers new notes below every other and keeps a deleted one until it was sent', async () => {
  await addRows('cNote', [{ cNoteId: 40, cAccountId: 8, SyncFlag: 0 }])
  // The stored id 40 has no influence: new ids run downwards from -1. The text 'null' and an empty
  // date must both be replaced by the current time.
  expect([await saveNote('first', 0, WAITING, 'null'), await saveNote("Ring at Bob's; twice")]).toEqual([-1, -2])
  expect((await rows('SELECT noteDate FROM cNote WHERE cNoteId = -1'))[0][0]).toMatch(/^\d{4}-\d\d-\d\dT/)
  // Deleting a note is a save with another flag. The row stays in the table and only the list
  // leaves it out.
  await saveNote('first', -1, DELETED)
  expect(await listed()).toEqual(["Ring at Bob's; twice"])
  expect(await rows('SELECT note, SyncFlag FROM cNote WHERE cNoteId = -1')).toEqual([['first', DELETED]])
})

it('lists notes and the whole call log together, newest first', async () => {
  // Saved out of order, so that the sorting has something to do.
  await saveNote('in between', 0, WAITING, '2020-05-02T10:00:00+02:00')
  await saveLog('the year before', 0, 0, '2019-05-02T10:00:00+02:00')
  await saveLog('today')
  const [newest, , oldest] = await handleRequest('getNotesByType', { cAccountId: 7, cNoteTypeId: noteType.device })
  expect(await listed()).toEqual(['today', 'in between', 'the year before'])
  // Notes and log entries are numbered separately: the note in between has the id -1 as well as
  // the oldest entry. Only `type` tells them apart.
  expect(newest).toMatchObject({ Id: -2, type: ' Log ', status: 'Called', statusId: 3 })
  expect(oldest.Id).toBe(-1)
})

it('removes a log entry with its own positions only', async () => {
  const entry = await saveLog('gone')
  // Of the three positions only the first matches in both type and id. The other two share just
  // one of them and must stay.
  await addRows('cGPSData', [[7, entry], [7, 5], [2, entry]].map(([pkTypeId, pkId]) => ({ pkTypeId, pkId })))
  expect(await saveLog('gone', entry, DELETED)).toBe(entry)
  expect(await rows('SELECT pkTypeId, pkId FROM cGPSData')).toEqual([[7, 5], [2, entry]])
  expect(await listed()).toEqual([])
})

it('allows one visit a day and closes it once it was sent', async () => {
  // The Swedish locale writes a day as YYYY-MM-DD, which can be put straight before the time.
  const yesterday = new Date(Date.now() - 86_400_000).toLocaleDateString('sv-SE')
  const old = await saveLog('yesterday', 0, WAITING, `${yesterday}T10:00:00+01:00`)
  // For a new entry only today's are looked up, so none is found. The old one is found, but it
  // still waits and is not of today, so it is open too.
  expect([await check(), await check(old)]).toEqual([0, 0])
  const today = await saveLog('today')
  expect([await check(), await check(today)]).toEqual([1, 1])
  await database.setData('UPDATE cOrderCallGroupLog SET SyncFlag = 0')
  // With the flag at 0 each entry counts as sent. A new visit is refused as well, because today's
  // entry is found and closed.
  expect([await check(), await check(today), await check(old)]).toEqual([2, 2, 2])
})

it('an edited record takes the day of the change, unless the office may know it by the old one', async () => {
  const [before, now, later] = ['2026-03-08T10:00:00+01:00', '2026-03-09T10:00:00+01:00', '2026-03-10T10:00:00+01:00']
  // Each table holds one record, so joining them without a condition gives one row. A second
  // record written by mistake would show as a further row.
  const times = () => rows('SELECT noteDate, LogDate FROM cNote, cOrderCallGroupLog')
  const [note, log] = [await saveNote('first', 0, WAITING, before), await saveLog('first', 0, WAITING, before)]
  await Promise.all([saveNote('second', note, WAITING, now), saveLog('second', log, WAITING, now)])
  expect(await times()).toEqual([[now, now]])
  for (const table of ['cNote', 'cOrderCallGroupLog']) await database.setData(`UPDATE ${table} SET mayHaveArrived = 1`)
  // Two changes, because the first must also keep the mark: if it were lost with 'third', 'fourth'
  // would take the later time.
  for (const text of ['third', 'fourth']) await Promise.all([saveNote(text, note, WAITING, later), saveLog(text, log, WAITING, later)])
  expect(await times()).toEqual([[now, now]])
})
