async function loadPicture(src: string): Promise<HTMLImageElement> {
  const picture = new Image()
  // Without it a picture from another server can be shown but not read.
  picture.crossOrigin = 'anonymous'
  picture.src = src
  await picture.decode()
  return picture
}

interface Canvas {
  width: number
  height: number
  /** How far the picture is turned, and where its corner then lies. */
  degrees?: number
  corner?: [x: number, y: number]
}

function draw(picture: HTMLImageElement, { width, height, degrees = 0, corner: [x, y] = [0, 0] }: Canvas): string {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const surface = canvas.getContext('2d')!
  surface.translate(x, y)
  surface.rotate((degrees * Math.PI) / 180)
  surface.drawImage(picture, 0, 0)
  return canvas.toDataURL()
}

/** The picture at an address as a data URL, in its own size. */
export async function getBase64Image(src: string): Promise<string> {
  const picture = await loadPicture(src)
  return draw(picture, { width: picture.naturalWidth, height: picture.naturalHeight })
}

/** Turns a picture clockwise. Other angles than quarter turns turn it about its corner and clip it. */
export async function rotateImage(src: string, p_deg: number): Promise<string> {
  if (p_deg === 0) return src
  const picture = await loadPicture(src)
  const { naturalWidth: width, naturalHeight: height } = picture
  switch (p_deg) {
    case 90:
      return draw(picture, { width: height, height: width, degrees: 90, corner: [height, 0] })
    case 180:
      return draw(picture, { width, height, degrees: 180, corner: [width, height] })
    case 270:
    case -90:
      return draw(picture, { width: height, height: width, degrees: 270, corner: [0, width] })
    default:
      return draw(picture, { width, height, degrees: p_deg })
  }
}

const JPEG = 'image/jpeg'

/** Draws a picture no wider or higher than `most`. */
async function drawJpeg(picture: ImageBitmap | HTMLVideoElement, most = Infinity): Promise<Blob> {
  const [width, height] = picture instanceof HTMLVideoElement
    ? [picture.videoWidth, picture.videoHeight]
    : [picture.width, picture.height]
  const scale = Math.min(1, most / Math.max(width, height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, JPEG, 0.92))
  if (!file) throw new Error('The picture could not be drawn')
  return file
}

/** A photo as the office takes it; one that is a JPEG already stays as the camera made it. */
export async function toJpeg(photo: Blob | HTMLVideoElement): Promise<Blob> {
  if (photo instanceof HTMLVideoElement) return drawJpeg(photo)
  if (photo.type === JPEG) return photo
  return drawJpeg(await createImageBitmap(photo))
}

/** A copy for lists: a dozen photos in full would fill a phone's memory. */
export async function smallCopy(photo: Blob, most = 240): Promise<Blob> {
  const picture = await createImageBitmap(photo)
  try {
    return await drawJpeg(picture, most)
  } finally {
    picture.close()
  }
}
