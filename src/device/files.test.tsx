/*
 * Checks storing, reading, deleting and turning with a browser's own canvas, workers and file
 * system. A tiny picture drawn on the spot serves as the stored photo and as the one to turn,
 * while the last test reads a path over and over as large files are written to it. Both storage
 * tests remove what they stored.
 */
import { expect, it } from 'vitest'
import { readFile, remove, saveFile } from './files'
import { rotateImage } from './pictures'

/** Two pixels side by side: red, then blue. */
async function twoPixels(): Promise<{ url: string; file: Blob }> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 2, height: 1 })
  const surface = canvas.getContext('2d')!
  for (const [x, colour] of ['#f00', '#00f'].entries()) {
    surface.fillStyle = colour
    surface.fillRect(x, 0, 1, 1)
  }
  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  return { url: canvas.toDataURL(), file: file! }
}

it('a stored photo is gone once deleted', async () => {
  const { file } = await twoPixels()
  await saveFile('photos/7.png', file)
  expect((await readFile('photos/7.png'))?.size).toBe(file.size)
  expect(await remove('photos/7.png')).toBe(true)
  expect(await readFile('photos/7.png')).toBeUndefined()
  expect(await remove('photos/7.png')).toBe(true)
  // The browser refuses ".." as a folder name with an error other than NotFoundError, so it isn't
  // taken for a missing file.
  await expect(remove('../rovo/7.png')).rejects.toThrow()
  expect(await remove('')).toBe(false)
})

it('a picture turns clockwise', async () => {
  const { url } = await twoPixels()
  const colours = async (degrees: number) => {
    const picture = new Image()
    picture.src = await rotateImage(url, degrees)
    await picture.decode()
    const surface = Object.assign(document.createElement('canvas'), { width: 2, height: 2 }).getContext('2d')!
    surface.drawImage(picture, 0, 0)
    const first = surface.getImageData(0, 0, 1, 1).data[0] ? 'red' : 'blue'
    return [picture.naturalWidth, picture.naturalHeight, first]
  }
  expect(await colours(90)).toEqual([1, 2, 'red'])
  expect(await colours(180)).toEqual([2, 1, 'blue'])
  // Red was on the left and ends at the bottom, so the top pixel is blue.
  expect(await colours(-90)).toEqual([1, 2, 'blue'])
})

it('a file has its name only once it is whole, and what was there stays until then', async () => {
  const path = 'photos/large.bin'
  /** Its size, and whether its end has been written. */
  const look = async (): Promise<string> => {
    const file = await readFile(path)
    // The content is all ones, so a last byte of 0 would give away a file that has its full size
    // but not its data.
    return file ? `${file.size} ${new Uint8Array(await file.slice(-1).arrayBuffer())[0]}` : 'none'
  }
  for (const [before, size] of [['none', 40_000_000], ['40000000 1', 50_000_000]] as const) {
    const seen = new Set<string>()
    let isWritten = false
    const writing = saveFile(path, new Blob([new Uint8Array(size).fill(1)])).finally(() => { isWritten = true })
    // A look that fails counts as the old state; only successful ones can add a wrong state.
    while (!isWritten) seen.add(await look().catch(() => before))
    await writing
    expect([...seen].filter((each) => each !== before && each !== `${size} 1`)).toEqual([])
    expect(await look()).toBe(`${size} 1`)
  }
  await remove(path)
})
