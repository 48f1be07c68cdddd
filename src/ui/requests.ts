import { Lang } from '../lang/lang'
import { LoadingDone, showBusy, tellTimeout } from './busy'
import { tell } from './messageBox'

interface Options {
  /** Shown while the user waits. */
  message?: string
  timeout?: number
}

const ASKING = 10_000
const SAVING = 30_000

/** A screen's own requests. What follows the `await` runs only while the answer is there and still wanted. */
export function createRequests() {
  let latest = 0

  /** Asks for data. After a time-out, or once the screen has asked again, the old question's `await` goes no further. */
  function ask<T>(work: () => Promise<T>, { message = '', timeout = ASKING }: Options = {}): Promise<T> {
    const mine = ++latest
    return new Promise<T>((resolve, reject) => {
      const ifWanted = <V>(next: (value: V) => void) => (value: V): void => {
        if (mine !== latest) return
        LoadingDone()
        next(value)
      }
      showBusy(message, timeout, () => {
        if (mine !== latest) return
        latest++
        tellTimeout()
      })
      work().then(ifWanted(resolve), ifWanted(reject))
    })
  }

  /**
   * Saves or sends. `stored` runs with the answer however late it comes: the record's number, its unchanged mark. The
   * line after the `await` runs only in time; after a time-out the user learns that the outcome is unknown.
   */
  function save<T>(work: () => Promise<T>, stored: (answer: T) => void = () => {}, { message = Lang.trans('Saving'), timeout = SAVING }: Options = {}): Promise<T> {
    let inTime = true
    return new Promise<T>((resolve, reject) => {
      const finish = <V>(next: (value: V) => void) => (value: V): void => {
        if (!inTime) return
        LoadingDone()
        next(value)
      }
      showBusy(message, timeout, () => {
        inTime = false
        void tell(Lang.trans('Timeout'), Lang.trans('err_outcome'))
      })
      work().then((answer) => { stored(answer); return answer }).then(finish(resolve), finish(reject))
    })
  }

  return { ask, save }
}
