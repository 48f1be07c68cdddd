import { keyPad } from './keypad'
import { answerMessage, message } from './messageBox'

/** Closes what lies over the screens, as steps back would. What they ask about first goes. */
export function dropPopUps(): void {
  keyPad.hide()
  // The set-up stays: it may be what has changed the company.
  const popUps = '.sheet[open]:not(#Welcome), .fullScreen[open], :popover-open'
  for (const popUp of globalThis.document?.querySelectorAll(popUps) ?? []) {
    popUp.dispatchEvent(new Event('cancel', { cancelable: true }))
    const question = message()
    if (question) answerMessage(question.yes === 'final' ? 'yes' : 'no', null)
  }
}
