/*
 * Tests taking and choosing photos in a real browser, with a canvas stream in place of the camera.
 * Besides the result, the cases check what is left behind: the camera track has ended, and neither
 * the dialog nor the file field remains in the page.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { choosePhoto, photograph } from './camera'
import { CameraFailure } from './cameraFailure'
import { smallCopy } from './pictures'

afterEach(() => vi.restoreAllMocks())

function useCamera(width: number, height: number): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const surface = canvas.getContext('2d')!
  // A canvas stream gives a new frame only when something is painted; without repainting, the
  // video might have nothing to play.
  setInterval(() => surface.fillRect(0, 0, width, height), 50)
  const stream = canvas.captureStream()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  return stream
}
const shutter = page.getByRole('button', { name: 'Take Photo' })

it('two quick taps take one photo, a JPEG, and the camera goes off', async () => {
  const stream = useCamera(640, 480)
  const photo = photograph('Take Photo')
  await shutter.dblClick()
  const { type, size } = (await photo)!
  expect([type, size > 0, stream.getTracks()[0].readyState]).toEqual(['image/jpeg', true, 'ended'])
  await expect.poll(() => document.querySelector('dialog')).toBeNull()
  const small = await createImageBitmap(await smallCopy((await photo)!))
  // 640 by 480 shrinks to 240 by 180, so the proportions of 4 to 3 are kept.
  expect([small.width, small.height]).toEqual([240, 180])
})

it.each<[string, (stream: MediaStream) => unknown]>([
  ['presses "Cancel"', () => page.getByRole('button', { name: 'Cancel' }).click()],
  ['goes back', () => document.querySelector('dialog')!.dispatchEvent(new Event('cancel', { cancelable: true }))],
  ['opens another app, which takes the camera', (stream) => stream.getTracks()[0].dispatchEvent(new Event('ended'))],
])('whoever %s has no photo, and the camera goes off', async (_, giveUp) => {
  const stream = useCamera(640, 480)
  const photo = photograph('Take Photo')
  // The shutter is added only once the video plays, so from here on the user gives up with the
  // camera running, not while it is still opening.
  await expect.element(shutter).toBeVisible()
  const { scrollHeight, clientHeight } = document.querySelector('dialog')!
  expect(scrollHeight, 'the picture slides under the finger').toBe(clientHeight)
  await giveUp(stream)
  expect(await photo).toBeUndefined()
  expect([stream.getTracks()[0].readyState, document.querySelector('dialog')]).toEqual(['ended', null])
})

// Only 'NotAllowedError' means that the user or the browser has refused; other failures count as a
// missing camera.
it.each([['NotAllowedError', 'refused'], ['NotFoundError', 'missing']])('%s is told as: %s', async (name, reason) => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('no', name))
  await expect(photograph('Take Photo')).rejects.toEqual(new CameraFailure(reason as 'refused'))
})

it('the field of the album stands in the page until its user has chosen, and is hidden', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 })
  const album = new DataTransfer()
  album.items.add(new File([await new Promise<Blob>((done) => { canvas.toBlob((image) => done(image!)) })], 'shelf.png'))
  // Keeps the browser's file dialog shut; the events below answer in its place.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {})
  const field = () => document.querySelector<HTMLInputElement>('input[type=file]')
  for (const [answer, type] of [['change', 'image/jpeg'], ['cancel', undefined]]) {
    // Not awaited yet: `choosePhoto` runs up to its first wait at once, so the field is already in
    // the page on the next line.
    const photo = choosePhoto()
    expect(field()!.checkVisibility()).toBe(false)
    // Filled in both rounds, which shows that "cancel" yields no photo even when the field holds a
    // file. After "change", the PNG comes back as a JPEG.
    field()!.files = album.files
    field()!.dispatchEvent(new Event(answer!))
    expect([(await photo)?.type, field()]).toEqual([type, null])
  }
})
