import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'

/**
 * What is being written, and to whom: phones close pages without asking. It is no unsent work, of which the menu and a
 * wipe would tell: so `keepWork` doesn't keep it.
 */
interface Drafts {
  /** The user name of the contact whose conversation is shown. */
  chosen: string
  /** By user name. */
  drafts: Record<string, string>
}

/** Without the names that every other object has: a user may be called "constructor". */
export const noDrafts = (): Drafts['drafts'] => Object.create(null) as Drafts['drafts']

const SETTING = 'chatDrafts'
const HALF_A_SECOND = 500

/** Those of this user: another one may have taken over the device since. */
export function keptDrafts(): Drafts {
  const { writer, chosen, drafts } = JSON.parse(GetSetting(SETTING) || '{}') as Partial<Drafts> & { writer?: string }
  const isOwn = writer === iZOR.getUserName()
  return { chosen: (isOwn && chosen) || '', drafts: Object.assign(noDrafts(), isOwn && drafts) }
}

let clock: ReturnType<typeof setTimeout> | undefined

/** A little behind, so that not each letter is written down. */
export function keepDrafts(chat: Drafts): void {
  clock ??= setTimeout(() => {
    clock = undefined
    const { chosen, drafts } = chat
    const isEmpty = !Object.values(drafts).some((text) => text.trim())
    void SaveSetting(SETTING, isEmpty ? '' : JSON.stringify({ writer: iZOR.getUserName(), chosen, drafts }))
  }, HALF_A_SECOND)
}
