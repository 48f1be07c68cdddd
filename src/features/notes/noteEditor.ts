import { createStore } from 'solid-js/store'
import { noteType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { RecordStore } from '../../database/recordStore'
import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { keepWork } from '../../shell/keptWork'
import { createRequests } from '../../ui'
import { DELETED, WAITING, type ListedNote } from './noteData'
import { notes } from './state'
import { confirmDrop, titleWithName } from './writing'

/** The group of the notes that are written on a device. */
const DEVICE_GROUP = 1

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
  let notecallback: ((text: string | null) => void) | null = null
  /** A text for another screen is that one's to keep. */
  const isUnsaved = (): boolean => editor.shown && !notecallback && editor.text !== editor.opened
  const { inTurn, keep, reopen } = keepWork({
    owner: 'Notes',
    isUnsaved,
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
    setEditor({ shown: false })
    const answer = notecallback
    notecallback = null
    answer?.(text)
  }

  function showNoteWin(title = Lang.trans('Note'), text = '', nId = 0): void {
    close(null)
    opening++
    setEditor({ shown: true, title, text, nId, opened: text, cAccountId: notes.selectAccountId })
  }

  function askNote(title?: string, text?: string): Promise<string | null> {
    showNoteWin(title, text)
    return new Promise((resolve) => { notecallback = resolve })
  }

  async function saveNote(SyncFlag: number): Promise<void> {
    if (notecallback) return close(editor.text)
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
    enter: (text: string): void => setEditor({ text }),
    saveNote: (): Promise<void> => saveNote(WAITING),
    deleteNote: (): Promise<void> => saveNote(DELETED),
    cancel: (): void => close(null),
    /** Unlike Cancel, a step back is easily made by mistake. */
    stepBack: async (): Promise<void> => { if (!isUnsaved() || (await confirmDrop())) close(null) },
    keep,
    resume: reopen,
  }
}

export type NotesModel = ReturnType<typeof createNotes>
