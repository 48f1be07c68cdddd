/** Darker than this is ink. */
const INK = 160

/** A picture as black dots on white, as large as fits. The width comes in whole bytes. */
export async function pictureDots(source: string, widest: number, highest: number) {
  const picture = new Image()
  picture.src = source
  await picture.decode()
  const scale = Math.min(widest / picture.width, highest / picture.height)
  const width = Math.max(8, Math.floor((picture.width * scale) / 8) * 8)
  const height = Math.max(1, Math.floor(picture.height * scale))
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const ink = canvas.getContext('2d')!
  // What is transparent is paper.
  ink.fillStyle = 'white'
  ink.fillRect(0, 0, width, height)
  ink.drawImage(picture, 0, 0, width, height)
  const { data } = ink.getImageData(0, 0, width, height)
  const isBlack = (x: number, y: number): boolean => {
    const [red, green, blue] = data.subarray((y * width + x) * 4)
    return 0.3 * red + 0.59 * green + 0.11 * blue < INK
  }
  return { width, height, isBlack }
}
