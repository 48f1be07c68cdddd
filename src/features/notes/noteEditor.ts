import { createStore } from 'solid-js/store'
import { noteType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { RecordStore } from '../../database/recordStore'
import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { createRequests } from '../../ui'
import { DELETED, WAITING, type ListedNote } from './noteData'
import { notes } from './state'

/** The group of the notes that are written on a device. */
const DEVICE_GROUP = 1

/** The notes and call log of one customer, and the editor, which other screens also use to ask for a text. */
export function createNotes() {
  const NotesStore = new RecordStore<ListedNote>()
  const [editor, setEditor] = createStore({
    shown: false, title: '', text: '', /** 0 for a new note. */ nId: 0, /** The stored text. */ opened: '',
  })
  const { ask, save } = createRequests()
  /** Counts the openings of the editor. */
  let opening = 0
  let notecallback: ((text: string | null) => void) | null = null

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
    setEditor({ shown: false })
    const answer = notecallback
    notecallback = null
    answer?.(text)
  }

  function showNoteWin(title = Lang.trans('Note'), text = '', nId = 0): void {
    close(null)
    opening++
    setEditor({ shown: true, title, text, nId, opened: text })
  }

  function askNote(title?: string, text?: string): Promise<string | null> {
    showNoteWin(title, text)
    return new Promise((resolve) => { notecallback = resolve })
  }

  async function saveNote(SyncFlag: number): Promise<void> {
    if (notecallback) return close(editor.text)
    const { nId: cNoteId, text, opened } = editor
    const note = {
      cNoteId, cNoteGroupId: DEVICE_GROUP, cAccountId: notes.selectAccountId, note: text, cNoteTypeId: noteType.device,
      opened,
    }
    const mine = opening
    // The editor stays open with its text until the note is stored, and a second try must not write a second note.
    await save(() => handleRequest('saveNote', { ...note, noteDate: iZOR.now(), SyncFlag }), (nId) => {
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
    enter: (text: string): void => setEditor({ text }),
    saveNote: (): Promise<void> => saveNote(WAITING),
    deleteNote: (): Promise<void> => saveNote(DELETED),
    cancel: (): void => close(null),
  }
}

export type NotesModel = ReturnType<typeof createNotes>
