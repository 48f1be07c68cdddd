/*
 * Draws a customer's notes and call log as a list, and the editor for a single note. Both share
 * one model: a tap on a row goes to the model, which opens the editor or hands a log entry to its
 * own pop-up. The editor is rendered apart from the list, so `askNote` can open it for another
 * screen while no list is shown.
 */
import { Show, type JSX } from 'solid-js'
import { formatDate } from '../../database/formats'
import { Lang } from '../../lang/lang'
import { Badge, BtnDeleteToggle, Button, List, ListRow, renderOver, Sheet, TextArea } from '../../ui'
import { LONGEST_NOTE } from './noteData'
import { createNotes, type NotesModel } from './noteEditor'
import './notes.css'
import type { Notes } from './screens'

/**
 * The type is compared with its surrounding blanks, exactly as the query for the list writes it.
 * Without them each row would be labelled as a log entry.
 */
const NotesList = ({ model }: { model: NotesModel }): JSX.Element => (
  <List id="NotesList" each={model.NotesStore.records} empty={Lang.trans('no_rec_fnd')}>
    {(note) => (
      <ListRow onPress={() => model.onNoteTap(note)}>
        <span class="noteText">{note.description}</span>
        <span class="sub">
          <span>{formatDate(note.date)}</span>
          <Badge>{Lang.trans(note.type === ' Note ' ? 'Note' : 'Log')}</Badge>
          <span class="grow">{note.status}</span>
        </span>
      </ListRow>
    )}
  </List>
)

function NoteEdit({ model }: { model: NotesModel }): JSX.Element {
  // The store is kept whole, since fields taken out of it here would no longer follow its changes.
  const { editor } = model
  return (
    <Sheet id="NoteEdit" title={editor.title} full open={editor.shown} onClose={model.stepBack}>
      <TextArea id="txtactNote" label={editor.title} value={editor.text} maxLength={LONGEST_NOTE}
        autofocus={!editor.nId} onInput={model.enter} />
      <footer class="sheetButtons">
        <Button look="action" autofocus={!!editor.nId} onPress={model.cancel}>{Lang.trans('Cancel')}</Button>
        <Show when={editor.nId}><BtnDeleteToggle of={editor.nId} onPress={model.deleteNote} /></Show>
        <Button look="confirm" onPress={model.saveNote}>{Lang.trans('Save')}</Button>
      </footer>
    </Sheet>
  )
}

/** Builds the list and, over whatever screen is there, the editor. */
export function frmNotes(): Notes {
  const model = createNotes()
  renderOver(() => <NoteEdit model={model} />)
  const { NotesStore, showNotes, newNote, askNote, resume } = model
  return { NotesStore, NotesList: () => <NotesList model={model} />, showNotes, newNote, askNote, resume }
}
