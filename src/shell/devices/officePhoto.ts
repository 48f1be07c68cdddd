import { session } from '../../database/state'
import { fetchNamed } from '../../device/transfer'
import { encodePairs } from '../../framework/http'

interface OfficePhoto {
  /** The company's number, under which the office keeps its photos. */
  container: string
  cAccountId: number
  nameFile: string
  /** In pixels; without it the photo comes as it was taken. */
  size?: number
}

/**
 * Fetches a photo that is not on this device, to be shown once. Its address carries the
 * login, so no page gets to see it.
 */
export async function fetchOfficePhoto({ container, cAccountId, nameFile, size }: OfficePhoto): Promise<File> {
  const query = encodePairs([
    ['type', 'report'], ...(size ? [['size', size] as [string, number]] : []),
    ['container', container], ['folder', cAccountId], ['filename', nameFile],
  ])
  const photo = await fetchNamed(
    `${session.webservice}downloadfile.aspx?${query}${session.loginData}`, nameFile, { redirect: 'error' },
  )
  return new File([photo], nameFile, { type: photo.type })
}
