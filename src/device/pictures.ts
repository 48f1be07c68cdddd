async function loadPicture(src: string): Promise<HTMLImageElement> {
  const picture = new Image()
  // Without it a picture from another server can be shown but not read.
  picture.crossOrigin = 'anonymous'
  picture.src = src
  await picture.decode()
  return picture
}

function draw(picture: HTMLImageElement, width: number, height: number, degrees: number, [x, y]: [number, number]): string {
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
  return draw(picture, picture.naturalWidth, picture.naturalHeight, 0, [0, 0])
}

/** Turns a picture clockwise. Other angles than quarter turns turn it about its corner and clip it. */
export async function rotateImage(src: string, p_deg: number): Promise<string> {
  if (p_deg === 0) return src
  const picture = await loadPicture(src)
  const { naturalWidth: width, naturalHeight: height } = picture
  switch (p_deg) {
    case 90:
      return draw(picture, height, width, 90, [height, 0])
    case 180:
      return draw(picture, width, height, 180, [width, height])
    case 270:
    case -90:
      return draw(picture, height, width, 270, [0, width])
    default:
      return draw(picture, width, height, p_deg, [0, 0])
  }
}
