import { createStore } from 'solid-js/store'
import { noteType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { RecordStore } from '../../database/recordStore'
import { handleRequest } from '../../framework/commands'
import { reportProblem } from '../../framework/problems'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { keepWork } from '../../shell/keptWork'
import { createRequests } from '../../ui'
import { DELETED, WAITING, type ListedNote } from './noteData'
import type { Question } from './screens'
import { notes } from './state'
import { confirmDrop, titleWithName } from './writing'

/** The group of the notes that are written on a device. */
const DEVICE_GROUP = 1
const A_SECOND = 1000

/** Another screen has asked for the text, and keeps it. */
interface Asked {
  keep: (text: string) => unknown
  answer: (text: string | null) => void
  /** It has what its user may still give up. */
  isAhead: boolean
}

/** The notes and call log of one customer, and the editor, which other screens also use to ask for a text. */
export function createNotes() {
  const NotesStore = new RecordStore<ListedNote>()
  const [editor, setEditor] = createStore({
    shown: false, title: '', text: '', /** 0 for a new note. */ nId: 0, /** The stored text. */ opened: '',
    /** Whose note it is. */
    cAccountId: 0,
  })
  const { ask, save } = createRequests()
  /** Counts the openings of the editor. */
  let opening = 0
  let asked: Asked | undefined
  const isChanged = (): boolean => editor.shown && editor.text !== editor.opened
  /** What is typed for another screen follows a moment behind. */
  function follow(): void {
    if (!asked || !isChanged()) return
    asked.isAhead = true
    Promise.resolve(asked.keep(editor.text)).catch(reportProblem)
  }
  let following: ReturnType<typeof setTimeout> | undefined
  const { inTurn, keep, reopen } = keepWork({
    owner: 'Notes',
    isUnsaved: () => isChanged() && !asked,
    storeRest: follow,
    onScreen: () => ({ ...editor }),
    show: async (copy) => setEditor({ ...copy, title: await titleWithName(copy) }),
  })

  const reload = async (): Promise<void> => NotesStore.load(await ask(() =>
    handleRequest('getNotesByType', { cAccountId: notes.selectAccountId, cNoteTypeId: noteType.device })))

  async function showNotes(cAccountId: number): Promise<void> {
    // The notes of the last customer must not stand there while these are read.
    if (cAccountId !== notes.selectAccountId) NotesStore.clear()
    notes.selectAccountId = cAccountId
    await reload()
  }

  /** Ends the opening of the editor; whoever asked for a text gets it. */
  function close(text: string | null): void {
    clearTimeout(following)
    setEditor({ shown: false })
    const ended = asked
    asked = undefined
    ended?.answer(text)
  }

  function showNoteWin(title = Lang.trans('Note'), text = '', nId = 0): void {
    close(null)
    opening++
    setEditor({ shown: true, title, text, nId, opened: text, cAccountId: notes.selectAccountId })
  }

  async function askNote({ title, text = '', typed = text, keep }: Question): Promise<string | null> {
    showNoteWin(title, text)
    setEditor({ text: typed })
    const asking = { keep, isAhead: typed !== text }
    const written = await new Promise<string | null>((answer) => { asked = Object.assign(asking, { answer }) })
    if (written !== null || asking.isAhead) await keep(written ?? text)
    return written
  }

  function enter(text: string): void {
    setEditor({ text })
    clearTimeout(following)
    if (asked) following = setTimeout(follow, A_SECOND)
  }

  async function saveNote(SyncFlag: number): Promise<void> {
    if (asked) return close(editor.text)
    const { nId: cNoteId, text, opened, cAccountId } = editor
    const note = {
      cNoteId, cNoteGroupId: DEVICE_GROUP, cAccountId, note: text, cNoteTypeId: noteType.device, opened,
    }
    const mine = opening
    // The editor stays open with its text until the note is stored, and a second try must not write a second note.
    const store = () => handleRequest('saveNote', { ...note, noteDate: iZOR.now(), SyncFlag })
    await save(() => inTurn(store), (nId) => {
      // A late answer must not make the next note take this one's place.
      if (mine === opening) setEditor({ nId, opened: text })
    })
    close(null)
    await reload()
  }

  async function onNoteTap({ Id, type, description, statusId, date }: ListedNote): Promise<void> {
    if (type === ' Note ') showNoteWin(Lang.trans('Edit Note'), description ?? '', Id)
    else await (await load('LogVisit')).initLogStatus(Id, description ?? '', statusId, date)
  }

  return {
    NotesStore, editor, showNotes, askNote, onNoteTap,
    newNote: (): void => showNoteWin(Lang.trans('New_Note')),
    enter,
    saveNote: (): Promise<void> => saveNote(WAITING),
    deleteNote: (): Promise<void> => saveNote(DELETED),
    cancel: (): void => close(null),
    /** Unlike Cancel, a step back is easily made by mistake. */
    stepBack: async (): Promise<void> => { if (!isChanged() || (await confirmDrop())) close(null) },
    keep,
    resume: reopen,
  }
}

export type NotesModel = ReturnType<typeof createNotes>
