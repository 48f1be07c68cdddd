/*
 * Runs the note editor and the visit log against a fresh in-memory database for each test. Both
 * write into the same list of a customer's notes, which `listed` reads back from the model's
 * store. The models find each other through `ZORRovo`, so the tests register them there by hand
 * and take them away afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createDatabase } from '../database/createDatabase'
import { clearSettings } from '../database/settings'
import { database } from '../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../framework/memoryDatabase'
import { ZORRovo } from '../framework/zorRovo'
import './noteDataMappings'
import { createNotes, type NotesModel } from './noteEditor'
import { createVisitLog } from './visitLog'

let model: NotesModel
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  // The visit test picks this row as its reason, by the id 3.
  await addRows('cOrderCallGroupStatus', [{ cOrderCallGroupStatusId: 3, name: 'Called', active: 1 }])
  model = createNotes()
  // With the member in place, `load('Notes')` returns this model instead of building another.
  ZORRovo.Notes = { ...model, NotesList: () => null }
  await model.showNotes(7)
})
// Deleted rather than set to undefined, since `load` asks with `in` whether a member exists.
afterEach(() => { delete ZORRovo.Notes })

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
  // The first note written to the fresh database has the id -1.
  expect(model.editor).toMatchObject({ shown: true, nId: -1, text: 'Ring twice' })
  model.enter('Ring once')
  await model.saveNote()
  expect(listed()).toEqual(['Ring once'])
  await model.onNoteTap(model.NotesStore.records[0])
  await model.deleteNote()
  expect(listed()).toEqual([])
  await write('For seven')
  // Notes belong to one customer: what was written for 7 must not show up for 8.
  await model.showNotes(8)
  expect(listed()).toEqual([])
})

it('keeps the text in the editor when it could not be stored', async () => {
  // With its table renamed, storing the note fails.
  await database.setData('ALTER TABLE cNote RENAME TO gone')
  await expect(write('Precious')).rejects.toThrow()
  expect(model.editor).toMatchObject({ shown: true, text: 'Precious' })
})

it('hands a text to the screen that asked, and writes no note for it', async () => {
  // While a text is asked for, the editor settles the promise of `askNote`: `cancel` with null,
  // `saveNote` with the text, here the one it was opened with.
  const cancelled = model.askNote('Why?')
  model.cancel()
  const answered = model.askNote('Why?', 'Because')
  await model.saveNote()
  expect(await Promise.all([cancelled, answered])).toEqual([null, 'Because'])
  expect((await database.getData('SELECT count(*) FROM cNote')).rows).toEqual([[0]])
  // The request is over once answered, so the same `saveNote` writes to the database again.
  await write('A real one')
  expect(listed()).toEqual(['A real one'])
})

it('logs one visit a day and lets it be changed and deleted', async () => {
  const visit = createVisitLog()
  ZORRovo.LogVisit = visit
  await visit.initLogStatus(0)
  visit.enter({ note: 'Nobody there' })
  void visit.saveLog()
  await vi.waitFor(() => expect(visit.log.shown).toBe(true))
  // Without a reason nothing is stored, and the log stays open with what was entered.
  expect(listed()).toEqual([])
  visit.enter({ reasonId: 3 })
  await visit.saveLog()
  expect([listed(), visit.log.shown]).toEqual([['Nobody there'], false])
  // The message that refuses a second entry waits for the user.
  const pause = new Promise((resolve) => setTimeout(resolve, 100, 'refused'))
  // `initLogStatus` doesn't settle while its message is open, so the timer wins the race after 100
  // ms. Awaiting the call alone would hang the test.
  expect([await Promise.race([visit.initLogStatus(0), pause]), visit.log.shown]).toEqual(['refused', false])
  // A visit is listed among the notes, but tapping it opens the visit log and not the note editor.
  await model.onNoteTap(model.NotesStore.records[0])
  expect(visit.log).toMatchObject({ shown: true, id: -1, note: 'Nobody there', reasonId: 3 })
  await visit.deleteLog()
  expect(listed()).toEqual([])
  delete ZORRovo.LogVisit
})
