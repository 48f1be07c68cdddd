/*
 * Takes the note editor and the visit log through opening, typing, storing, changing and deleting,
 * against a database in memory. The tests act as the screens would and then look at the listed
 * records, the model's own state or the rows behind them. Both models write for the account in the
 * shared notes state, which showNotes sets. They reach one another through ZORRovo, so a test that
 * taps a visit in the list has to register its visit log there first.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { iZOR } from '../../database/iZOR'
import { clearSettings } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { DAY } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { keptSettings } from '../../shell/keptWork'
import { user } from '../../testing/user'
import '../customers/customerData'
import './noteData'
import { createNotes, type NotesModel } from './noteEditor'
import { notes } from './state'
import { createVisitLog } from './visitLog'

let model: NotesModel
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  await addRows('cOrderCallGroupStatus', [{ cOrderCallGroupStatusId: 3, name: 'Called', active: 1 }])
  model = createNotes()
  // Storing a visit ends in load('Notes') and showNotes. Registering this model lets that refresh
  // reach the NotesStore the tests read, which is how a saved visit turns up in listed().
  ZORRovo.Notes = { ...model, NotesList: () => null }
  await model.showNotes(7)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  delete ZORRovo.Notes
})

const listed = () => model.NotesStore.records.map(({ description }) => description)

async function write(text: string): Promise<void> {
  model.newNote()
  model.enter(text)
  await model.saveNote()
}

it('writes, changes and deletes a note of the customer on show', async () => {
  await write('Ring twice')
  expect([listed(), model.editor.shown]).toEqual([['Ring twice'], false])
  await model.onNoteTap(model.NotesStore.records[0])
  expect(model.editor).toMatchObject({ shown: true, text: 'Ring twice' })
  model.enter('Ring once')
  await model.saveNote()
  expect(listed()).toEqual(['Ring once'])
  await model.onNoteTap(model.NotesStore.records[0])
  await model.deleteNote()
  expect(listed()).toEqual([])
  await write('For seven')
  await model.showNotes(8)
  expect(listed()).toEqual([])
})

it('keeps the text in the editor when it could not be stored', async () => {
  await database.setData('ALTER TABLE cNote RENAME TO gone')
  await expect(write('Precious')).rejects.toThrow()
  expect(model.editor).toMatchObject({ shown: true, text: 'Precious' })
})

it('knows a note and a visit again that the office has numbered while they were open', async () => {
  await write('Ring twice')
  await write('Ring twice, too')
  const rows = () => database.getData('SELECT cNoteId, note, SyncFlag FROM cNote ORDER BY cNoteId').then((found) => found.rows)
  await model.onNoteTap(model.NotesStore.records.find(({ description }) => description === 'Ring twice')!)
  // Plays the office's part while the editor is open: the note becomes 899, its neighbour 898, and
  // the date is rewritten in another format. The editor can no longer rely on its old number and
  // date, yet the save has to land on 899 and set its SyncFlag to 1, with 898 left as it was.
  await database.setData("UPDATE cNote SET cNoteId = iif(note = 'Ring twice', 899, 898), SyncFlag = 0, noteDate = '12/22/2026 9:00'")
  model.enter('Ring once')
  await model.saveNote()
  expect(await rows()).toEqual([[898, 'Ring twice, too', 0], [899, 'Ring once', 1]])

  // The hours 8 and 9 give the local numbers -2 and -1. Adding 700 further down turns them into
  // 698 and 699, so the entry opened as -2 must be found again as 698.
  await addRows('cOrderCallGroupLog', [8, 9].map((hour) =>
    ({ cOrderCallGroupLogId: hour - 10, cOrderCallGroupStatusId: 3, cAccountId: 7, note: '', LogDate: `2026-12-22T0${hour}:00:00+01:00`, SyncFlag: 1 })))
  await model.showNotes(7)
  const visit = createVisitLog()
  ZORRovo.LogVisit = visit
  await model.onNoteTap(model.NotesStore.records.find(({ Id, type }) => type === ' Log ' && Id === -2)!)
  await database.setData('UPDATE cOrderCallGroupLog SET cOrderCallGroupLogId = cOrderCallGroupLogId + 700, SyncFlag = 0')
  visit.enter({ note: 'Nobody there' })
  await visit.saveLog()
  expect((await database.getData('SELECT cOrderCallGroupLogId, note FROM cOrderCallGroupLog ORDER BY cOrderCallGroupLogId')).rows)
    .toEqual([[698, 'Nobody there'], [699, '']])
  delete ZORRovo.LogVisit
})

it('never stores a new record in the place of one whose answer came late', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const settled = () => new Promise((resolve) => setImmediate(resolve))
  const stored = database.executeBatch.bind(database)
  let answer = (): void => {}
  vi.spyOn(database, 'executeBatch').mockImplementation(async (statements) => {
    // Holds the write back until answer() is called; each call replaces answer, so it releases the
    // write begun last.
    await new Promise<void>((resolve) => { answer = resolve })
    return stored(statements)
  })
  const visit = createVisitLog()
  const cases = [
    { begin: async () => model.newNote(), save: model.saveNote, id: () => model.editor.nId },
    { begin: () => visit.initLogStatus(0), save: async () => { visit.enter({ reasonId: 3 }); await visit.saveLog() }, id: () => visit.log.id },
  ]
  for (const { begin, save, id } of cases) {
    await begin()
    void save()
    await settled()
    vi.advanceTimersByTime(30_000)
    // The second record has to be opened before the first write is let through: afterwards
    // initLogStatus(0) would find today's visit and open nothing. Opening it replaces the visit
    // log's opened object, by which store() sees that the late number belongs to an earlier entry
    // and leaves log.id at 0.
    await begin()
    answer()
    await settled()
    expect(id()).toBe(0)
  }
})

const keep = vi.fn()

it('hands a text to the screen that asked, and writes no note for it', async () => {
  const cancelled = model.askNote({ title: 'Why?', keep })
  model.cancel()
  const answered = model.askNote({ title: 'Why?', text: 'Because', keep })
  // Saving an answer resolves the promise of askNote with the text instead of inserting a row. The
  // write() below shows that the editor goes back to storing notes afterwards.
  await model.saveNote()
  expect(await Promise.all([cancelled, answered])).toEqual([null, 'Because'])
  expect((await database.getData('SELECT count(*) FROM cNote')).rows).toEqual([[0]])
  await write('A real one')
  expect(listed()).toEqual(['A real one'])
})

it('logs one visit a day and lets it be changed and deleted', async () => {
  const visit = createVisitLog()
  ZORRovo.LogVisit = visit
  await visit.initLogStatus(0)
  // No reason is chosen yet: reasonId 0 matches no entry of log.reasons, so saveLog goes to tell()
  // instead of store() and the pop-up stays open.
  visit.enter({ note: 'Nobody there' })
  void visit.saveLog()
  await vi.waitFor(() => expect(visit.log.shown).toBe(true))
  expect(listed()).toEqual([])
  visit.enter({ reasonId: 3 })
  await visit.saveLog()
  expect([listed(), visit.log.shown]).toEqual([['Nobody there'], false])
  // A second new entry on the same day gets visitCheck.editToday, so initLogStatus informs the
  // user and returns before setLog opens the pop-up.
  await visit.initLogStatus(0)
  expect([user.read.at(-1), visit.log.shown]).toEqual(['Log Entry already saved, please edit instead.', false])
  await model.onNoteTap(model.NotesStore.records[0])
  expect(visit.log).toMatchObject({ shown: true, note: 'Nobody there', reasonId: 3 })
  await visit.deleteLog()
  expect(listed()).toEqual([])
  delete ZORRovo.LogVisit
})

describe('what is being written', () => {
  it('is there again after the page was closed, for its customer, until it is stored', async () => {
    await addRows('cAccount', [{ cAccountId: 7, cContactId: 7, name: 'Adler' }])
    const visit = createVisitLog()
    model.newNote()
    model.enter('Ring twice')
    await visit.initLogStatus(0)
    visit.enter({ note: 'Nobody there', reasonId: 3 })
    await Promise.all([model.keep(), visit.keep()])
    expect(keptSettings().toSorted()).toEqual(['unsaved.LogVisit', 'unsaved.Notes'])

    // Imitates a fresh page where no customer has been chosen, so the account 7 in the stored rows
    // has to come from the kept copies.
    notes.selectAccountId = 0
    // Read before the clock moves on by three days. A new visit is stored with the time it was
    // begun, which is kept along with its text, so LogDate must still show this day.
    const today = iZOR.now().slice(0, 10)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * DAY })
    const [next, nextVisit] = [createNotes(), createVisitLog()]
    await Promise.all([next.resume(), nextVisit.resume()])
    expect([next.editor, nextVisit.log]).toMatchObject([
      { shown: true, text: 'Ring twice', title: 'New_Note – Adler' },
      { shown: true, note: 'Nobody there', reasonId: 3, title: 'Log_Visit – Adler' },
    ])
    await next.saveNote()
    await nextVisit.saveLog()
    expect((await database.getData('SELECT note, cAccountId FROM cNote')).rows).toEqual([['Ring twice', 7]])
    expect((await database.getData('SELECT note, cAccountId, substr(LogDate, 1, 10) FROM cOrderCallGroupLog')).rows)
      .toEqual([['Nobody there', 7, today]])
    expect((await database.getData("SELECT name FROM cConfig WHERE name LIKE 'unsaved.%'")).rows).toEqual([])
  })

  it('reaches the screen that asked for it a moment later, and is taken back with "Cancel"', async () => {
    vi.useFakeTimers()
    keep.mockClear()
    const asked = model.askNote({ title: 'Why?', text: 'Because', keep })
    model.enter('Because of')
    model.enter('Because of the rain')
    // Two quick entries lead to one call, with the latest text, once this time has passed.
    // Cancelling then hands over the text the question began with.
    vi.advanceTimersByTime(1000)
    expect(keep.mock.calls).toEqual([['Because of the rain']])
    model.cancel()
    expect([await asked, keep.mock.lastCall]).toEqual([null, ['Because']])
  })

  it('goes with a step back only when its user says so; what nobody has changed at once', async () => {
    const visit = createVisitLog()
    await visit.initLogStatus(0)
    visit.enter({ note: 'Nobody there' })
    model.newNote()
    // Nothing has been typed in the note, so it closes without a question, although the visit log
    // has unsaved text of its own.
    await model.stepBack()
    expect([user.read, model.editor.shown]).toEqual([[], false])
    model.newNote()
    model.enter('Ring twice')
    user.says = 'no'
    await Promise.all([model.stepBack(), visit.stepBack()])
    expect([user.read, model.editor.shown, visit.log.shown]).toEqual([['drop_note', 'drop_note'], true, true])
    user.says = 'yes'
    await model.stepBack()
    expect(model.editor.shown).toBe(false)
    const asked = model.askNote({ title: 'Why?', keep })
    model.enter('Because')
    user.read = []
    await model.stepBack()
    expect([await asked, user.read]).toEqual([null, ['drop_note']])
  })
})
