import { iZOR } from '../database/iZOR'
import { load } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { warn } from '../ui/messageBox'

export const hasNetwork = (): boolean => globalThis.navigator?.onLine !== false

/** Without a network nothing reaches the office: the user is told so at once. */
export async function isConnected(): Promise<boolean> {
  if (hasNetwork()) return true
  await warn(Lang.trans('gen_msg_36'))
  return false
}

/** The user's own login, anew: before what takes more than having logged in this morning. */
export const logIn = async (): Promise<boolean> => (await isConnected()) && (await load('Login')).showLogin()

/** Stands before every question to the office: true for a user who is logged in, or has just done so. */
export const checkLoginCredentials = async (): Promise<boolean> => iZOR.LoggedIn() || logIn()

/**
 * Another person answers for one action with name and password; false when nobody does. The user stays logged in. `who`
 * says whose login is asked for.
 */
export const checkOtherUser = async (who: string) => (await isConnected()) && (await load('Login')).checkUser(who)
