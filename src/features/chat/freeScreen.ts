import { pause } from '../../framework/pause'
import { running } from '../../ui'
import { message } from '../../ui/messageBox'

const LOOK_AGAIN = 300

/**
 * There is one box for all messages: what others have to say would take the place of the user's own question, or
 * uncover work that is going on.
 */
export const isTaken = (): boolean => !!message() || running()

export async function untilFree(): Promise<void> {
  while (isTaken()) await pause(LOOK_AGAIN)
}
