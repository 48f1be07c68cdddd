import { reportProblem } from '../framework/problems'
import { Lang } from '../lang/lang'
import { forgetPresses } from './action'
import { coverApp, tellTimeout } from './busy'
import { signForPress } from './doneSign'
import { tell } from './messageBox'

interface Options {
  /** Shown while the user waits. */
  message?: string
  timeout?: number
}

interface SaveOptions extends Options {
  /** "Cancel" gives the app back at once. The work goes on, and its answer is stored whenever it comes. */
  mayGoOn?: boolean
}

const ASKING = 10_000
const SAVING = 30_000

/** Work that throws at once fails like any other. */
const start = async <T>(work: () => Promise<T>): Promise<T> => work()

/** A screen's own requests. What follows the `await` runs only while the answer is there and still wanted. */
export function createRequests() {
  let latest = 0

  /**
   * Asks for data. After a time-out, or once the screen has asked again, the old question's `await` goes no further.
   */
  function ask<T>(work: () => Promise<T>, { message = '', timeout = ASKING }: Options = {}): Promise<T> {
    const mine = ++latest
    const uncover = coverApp(message)
    return new Promise<T>((resolve, reject) => {
      const clock = setTimeout(() => {
        if (mine !== latest) return
        latest++
        forgetPresses()
        uncover()
        tellTimeout()
      }, timeout)
      const ifWanted = <V>(next: (value: V) => void) => (value: V): void => {
        clearTimeout(clock)
        if (mine !== latest) return forgetPresses()
        uncover()
        next(value)
      }
      start(work).then(ifWanted(resolve), ifWanted(reject))
    })
  }

  /**
   * Saves or sends. `stored` runs with the answer however late it comes: the record's number, its unchanged mark. The
   * line after the `await` runs only in time; after a time-out the user learns that the outcome is unknown, and of a
   * failure that comes later still. That it worked is said where the user has pressed.
   */
  function save<T>(
    work: () => Promise<T>,
    stored: (answer: T) => void = () => {},
    { message = Lang.trans('Saving'), timeout = SAVING, mayGoOn = false }: SaveOptions = {},
  ): Promise<T> {
    const showDone = signForPress()
    let inTime = true
    return new Promise<T>((resolve, reject) => {
      const giveBack = (): void => {
        inTime = false
        clearTimeout(clock)
        forgetPresses()
        uncover()
      }
      const uncover = coverApp(message, mayGoOn ? giveBack : undefined)
      const clock = setTimeout(() => {
        giveBack()
        void tell(Lang.trans('Timeout'), Lang.trans('err_outcome'))
      }, timeout)
      const finish = <V>(next: (value: V) => void, late: (value: V) => void) => (value: V): void => {
        clearTimeout(clock)
        if (!inTime) return late(value)
        uncover()
        next(value)
      }
      start(work).then((answer) => {
        stored(answer);
        return answer
      }).then(finish((answer) => { showDone(); resolve(answer) }, () => {}), finish(reject, reportProblem))
    })
  }

  return { ask, save }
}
