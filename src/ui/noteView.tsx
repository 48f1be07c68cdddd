import { createSignal, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button } from './buttons'
import { Sheet } from './layout'

interface Note {
  title: string
  text: string
  close: () => void
}

const [note, setNote] = createSignal<Note>()

function close(): void {
  const read = note()
  setNote()
  read?.close()
}

/** A longer text to read, such as a customer's notes. */
export const notePopUp = {
  /** Goes on once the user has closed it. */
  show: (title: string, text: string): Promise<void> =>
    new Promise((resolve) => {
      close()
      setNote({ title, text, close: resolve })
    }),
}

export const NoteView = (): JSX.Element => (
  <Sheet id="notePopUp" open={!!note()} title={note()?.title} full onClose={close}>
    <div class="note">
      <p>{note()?.text}</p>
      <Button look="confirm" onPress={close}>{Lang.trans('Done')}</Button>
    </div>
  </Sheet>
)
