import { CameraFailure } from '../device/cameraFailure'
import { PrinterFailure } from '../device/printerFailure'
import { DatabaseFailure, type FailureReason } from '../framework/engine'
import { HttpFailure } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { isPartMissing } from '../framework/parts'
import { Lang, type Phrase } from '../lang/lang'
import { tell } from './messageBox'

/** A failure whose message is meant for the user. Without one it only ends what was begun. */
export class Refusal extends Error {
  constructor(message: string, readonly title = Lang.trans('Error')) {
    super(message)
  }
}

/** One that the user can do something about. */
export const warning = (message: string): Refusal => new Refusal(message, Lang.trans('Warning'))

const databaseWords: Record<FailureReason, Phrase> = {
  statement: 'err_statement',
  full: 'err_full',
  elsewhere: 'err_elsewhere',
  refused: 'err_refused',
  closed: 'err_closed',
}

const printerWords: Record<PrinterFailure['reason'], Phrase> = {
  none: 'no_printer',
  silent: 'printer_silent',
  unavailable: 'no_printing',
}

/** A service that answers was reached: then looking for a better connection is in vain. */
const requestWords = ({ status }: HttpFailure): string =>
  (status ? `${Lang.trans('gen_msg_35')} ${Lang.label('Status')} ${status}` : Lang.trans('gen_msg_36'))

/** What the user is told, in the user's words. */
export function wordsFor(failure: unknown): string {
  if (failure instanceof Refusal) return failure.message
  if (failure instanceof DatabaseFailure) return Lang.trans(databaseWords[failure.reason])
  if (failure instanceof DOMException && failure.name === 'QuotaExceededError') return Lang.trans('err_full')
  if (failure instanceof CameraFailure) return Lang.trans(failure.reason === 'refused' ? 'camera_refused' : 'no_camera')
  if (failure instanceof PrinterFailure) return Lang.trans(printerWords[failure.reason])
  if (failure instanceof HttpFailure) return requestWords(failure)
  if (isPartMissing(failure)) return Lang.trans('gen_msg_36')
  return Lang.trans('err_unexpected')
}

export function showFailure(failure: unknown): void {
  if (!(failure instanceof Refusal)) logError(failure)
  const title = failure instanceof Refusal
    ? failure.title
    : Lang.trans(failure instanceof PrinterFailure ? 'Warning' : 'Error')
  const words = wordsFor(failure)
  if (words) void tell(title, words)
}

/** What nobody waits for fails as well: without a word, its user would press in vain. */
export function hearFailures(): void {
  addEventListener('unhandledrejection', (event) => {
    const failure: unknown = event.reason
    if (!(failure instanceof Refusal || failure instanceof DatabaseFailure)) return
    event.preventDefault()
    showFailure(failure)
  })
}
