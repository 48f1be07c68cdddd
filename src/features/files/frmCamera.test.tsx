/*
 * Drives the photo screen in a browser page, from pressing Take Photo to the rows and files that
 * come of it. Each test begins with a fresh in-memory database, an emptied photo folder and a
 * canvas in place of the camera's stream, and opens the screen for one question of one visit. It
 * then presses buttons by their names and compares what `stored` reads from cFile with what
 * `files` finds in the folder, since a photo has to be in both or in neither.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import '../../commands'
import { createDatabase } from '../../database/createDatabase'
import { listFolder } from '../../device/folders'
import { remove } from '../../device/files'
import { database } from '../../framework/dataAccess'
import { onProblem } from '../../framework/problems'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, loadLanguage } from '../../lang/lang'
import { buildShell } from '../../shell/navigation'
import { useMemoryDatabase } from '../../testing/memoryDatabase'
import { BusyOverlay, MessageBox, showFailure } from '../../ui'
import '../../ui/styles/index.css'
import { frmCamera } from './frmCamera'
import { photoDeletion } from './photoData'

const VISIT = 31
const QUESTION = 12

/**
 * Does nothing at first, so that `afterEach` can run even if the setup fails before `render`.
 */
let dispose = (): void => {}
let left: number | undefined

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  onProblem(showFailure)
  // Files are not part of the database: a picture left by an earlier test would turn up in
  // `files`.
  for (const name of await listFolder('photos/')) await remove(`photos/${name}`)
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  // A canvas stream delivers a frame only when the canvas is painted, so the repainting keeps
  // pictures coming.
  setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, 640, 480), 50)
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => canvas.captureStream())

  const main = buildShell()
  // `showPhotos` passes `ZORRovo.Camera` to the shell, so the screen has to be registered there
  // before it is opened.
  const camera = (ZORRovo.Camera = frmCamera())
  const root = document.body.appendChild(
    Object.assign(document.createElement('main'), { style: 'display: flex; height: 100vh' }),
  )
  dispose = render(
    () => (
      <>
        {camera.view()}
        <BusyOverlay />
        <MessageBox />
      </>
    ),
    root,
  )
  left = undefined
  // Not awaited: the promise settles only when the screen is left, and the setup would hang on it.
  void camera
    .showPhotos({ kind: 'activity', cAccountId: 7, Id: VISIT, refNumber: QUESTION }, () =>
      main.showBackButton('', main.goHome),
    )
    .then((count) => {
      left = count
    })
  await expect.poll(() => main.ui.currentCard?.id).toBe('Camera')
})
afterEach(() => {
  dispose()
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
const stored = async () =>
  (await database.getData('SELECT title, refNumber, AccountStartEndTimeId, SyncFlag, cFileId < 0 FROM cFile')).rows
const files = () => listFolder('photos/')

async function takePhoto(): Promise<void> {
  await press('Take Photo')
  // The second click of the double click must not add a second photo; the test expects exactly one
  // row and one file.
  await page.getByRole('dialog', { name: 'Take Photo' }).getByRole('button', { name: 'Take Photo' }).dblClick()
  await expect.element(page.getByLabelText('Name')).toBeVisible()
}

it('a photo is there from the moment it was taken, once, and its opener hears of it', async () => {
  await takePhoto()
  expect([await stored(), await files()]).toEqual([
    [[expect.stringMatching(/^7_\d+_12_/), '12', VISIT, 1, 1]],
    [expect.stringMatching(/^7_\d+_12_.*\.jpg$/)],
  ])
  await page.getByLabelText('Name').fill('Shelf')
  await page.getByLabelText('Notes').fill('left')
  // A page that closes now takes nothing along.
  const notes = async () => (await database.getData('SELECT title, note FROM cFile JOIN cNote USING (cNoteId)')).rows
  // Typing is stored a second after the last input, without Save being pressed, hence the polling.
  await expect.poll(notes, { timeout: 5000 }).toEqual([['Shelf', 'left']])
  await page.getByLabelText('Notes').fill('left side')
  await press('Save')
  await expect.element(page.getByText('Note: left side')).toBeVisible()
  expect(await stored()).toEqual([['Shelf', '12', VISIT, 1, 1]])
  ZORRovo.Main!.ui.onUiBack()
  await expect.poll(() => left).toBe(1)
})

it("goes with its file when its user doesn't want it", async () => {
  await takePhoto()
  await press('Done')
  await expect.element(page.getByText(Lang.trans('gen_msg_128'))).toBeVisible()
  await press('No')
  await expect.poll(files).toEqual([])
  expect(await stored()).toEqual([])
})

it('goes with its visit', async () => {
  await takePhoto()
  const { statements, removeFiles } = await photoDeletion(VISIT)
  for (const statement of statements) await database.setData(statement)
  await removeFiles()
  expect([await stored(), await files()]).toEqual([[], []])
})

it("that can't be taken or kept says why, and leaves nothing behind", async () => {
  // Refuses only one call; the next one gets the canvas stream again.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'))
  await press('Take Photo')
  await expect.element(page.getByText(Lang.trans('camera_refused'))).toBeVisible()
  await press('OK')

  // Without its table the record fails after the file was written, so the file has to be taken
  // back.
  await database.setData('ALTER TABLE cFile RENAME TO gone')
  await press('Take Photo')
  await page.getByRole('dialog', { name: 'Take Photo' }).getByRole('button', { name: 'Take Photo' }).click()
  await expect.element(page.getByRole('button', { name: 'OK' })).toBeVisible()
  expect(await files()).toEqual([])
})
