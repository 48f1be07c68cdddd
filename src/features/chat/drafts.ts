import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'

/**
 * What is being written, and to whom: phones close pages without asking. It is no unsent work, of which the menu and a
 * wipe would tell: so `keepWork` doesn't keep it.
 */
interface Drafts {
  chosen: string
  /** By user name. */
  drafts: Record<string, string>
}

const SETTING = 'chatDrafts'
const HALF_A_SECOND = 500

/** Those of this user: another one may have taken over the device since. */
export function keptDrafts(): Partial<Drafts> {
  const { writer, ...kept } = JSON.parse(GetSetting(SETTING) || '{}') as Partial<Drafts> & { writer?: string }
  return writer === iZOR.getUserName() ? kept : {}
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
