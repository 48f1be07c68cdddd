/*
 * Takes a note through the real screen in a browser: written, saved, opened from the list and
 * deleted.
 */
import { render } from 'solid-js/web'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { createDatabase } from '../../database/createDatabase'
import { useMemoryDatabase } from '../../testing/memoryDatabase'
import { loadLanguage } from '../../lang/lang'
import '../../ui/styles/index.css'
import { frmNotes } from './frmNotes'
import './noteData'

const button = (name: string) => page.getByRole('button', { name, exact: true })

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
})

it('writes a note and deletes it with two taps', async () => {
  const { NotesList, showNotes, newNote } = frmNotes()
  render(() => <NotesList />, document.body)
  await showNotes(7)
  newNote()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  // A new note has the id 0, so there is nothing to delete yet.
  expect(button('Delete').elements()).toEqual([])
  await page.getByRole('textbox').fill('<b>Ring</b> twice')
  await button('Save').click()
  // The markup must appear as typed. The tap opens the stored note, which now has an id and so a
  // Delete button.
  await page.getByText('<b>Ring</b> twice').click()
  await button('Delete').click()
  await button('CONFIRM').click()
  await expect.element(page.getByText('0 Records Found!')).toBeVisible()
})
