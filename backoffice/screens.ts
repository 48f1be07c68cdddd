import { channelKeys } from './channel'
import { fileIn, type Body } from './fileIn'
import { BadRequest, reply, type Keys } from './protocol'

/**
 * Pictures of users' screens, for the agent who helps them. Nobody wants an older one, and
 * none outlives the office's run.
 */
const screens = new Map<string, Body>()

/** A file that comes without a login: it shows a screen. */
export const isScreen = (keys: Keys): boolean => keys.get('table') === 'uploadFile' && keys.get('a') === 'v'

/** Without a picture, a device asks whether the office is there. */
export async function keepScreen(keys: Keys, body: Body): Promise<string> {
  if (keys.get('token') !== channelKeys.token) throw new BadRequest('Unknown token', 403)
  if (!body.content.length) return reply({ Result: [] })
  const file = await fileIn(body)
  if (file?.type !== 'image/jpeg') throw new BadRequest('A screen is a JPEG')
  screens.set((keys.get('username') ?? '').toLowerCase(), {
    type: file.type, content: Buffer.from(await file.arrayBuffer()),
  })
  return reply({ Result: [] })
}

export const SCREEN = '/office/screen/'

export function screenOf(userName: string): Body {
  const screen = screens.get(userName.toLowerCase())
  if (!screen) throw new BadRequest('No such screen', 404)
  return screen
}
