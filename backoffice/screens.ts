import { channelKeys } from './channel'
import { BadRequest, reply, type Keys } from './protocol'

/** A picture of a user's screen, for the agent who helps them. */
interface Screen {
  type: string
  content: Buffer
}

/** By user name. Nobody wants an older one, and none outlives the office's run. */
const screens = new Map<string, Screen>()

/** A file that comes without a login: it shows a screen. */
export const isScreen = (keys: Keys): boolean => keys.get('table') === 'uploadFile' && keys.get('a') === 'v'

/** Without a picture, a device asks whether the office is there. */
export async function keepScreen(keys: Keys, { type, content }: Screen): Promise<string> {
  if (keys.get('token') !== channelKeys.token) throw new BadRequest('Unknown token', 403)
  if (!content.length) return reply({ Result: [] })
  const form = await new Response(new Uint8Array(content), { headers: { 'Content-Type': type } }).formData().catch(() =>
    undefined)
  const file = form?.get('file')
  if (!(file instanceof File) || file.type !== 'image/jpeg') throw new BadRequest('A screen is a JPEG')
  screens.set((keys.get('username') ?? '').toLowerCase(), {
    type: file.type, content: Buffer.from(await file.arrayBuffer()),
  })
  return reply({ Result: [] })
}

export const SCREEN = '/office/screen/'

export function screenOf(userName: string): Screen {
  const screen = screens.get(userName.toLowerCase())
  if (!screen) throw new BadRequest('No such screen', 404)
  return screen
}
