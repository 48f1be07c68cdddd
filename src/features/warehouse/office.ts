import { GetSetting } from '../../database/settings'
import { HttpFailure } from '../../framework/http'
import { Lang } from '../../lang/lang'
import { checkLoginCredentials } from '../../shell/loginGate'
import { runDBChange, runDBScript, told, waitingFor } from '../../sync/procedures'
import type { Row } from '../../sync/protocol'
import { createRequests } from '../../ui'
import { forgetPresses } from '../../ui/action'

/** The warehouse's data are the office's own: each screen reads and changes them there. */

/** A warehouse has dead spots: whoever waits for an answer there wants to know soon that none comes. */
const PATIENCE = 15_000
/** For a step that asks twice. */
const askingTwice = waitingFor(2 * PATIENCE)
/** A truck holds thousands of lines, each sent by itself. */
export const tenMinutes = { timeout: 600_000 }

/**
 * A screen's questions to the office, which answers nobody who isn't logged in: so that comes first. The `await` of
 * whoever would rather not goes no further.
 */
export function createQuestions() {
  const { ask } = createRequests()
  return async <T>(work: () => Promise<T>, options = askingTwice): Promise<T> => {
    if (await checkLoginCredentials()) return ask(work, options)
    forgetPresses()
    return new Promise(() => {})
  }
}

export const documentKind = { order: 1, invoice: 2 } as const
export type DocumentKind = (typeof documentKind)[keyof typeof documentKind]

/** The status of an invoice on its way to the customer. */
export const invoiceStatus = { ready: 1, loading: 4, loaded: 5, dispatched: 6 } as const

type Params = (string | number)[]
export const read = (procedure: string, params: Params): Promise<Row[]> =>
  told(Lang.trans('Error Getting data, please try again!'), () => runDBScript(procedure, params, PATIENCE))

export const write = (procedure: string, params: Params, userId = GetSetting('userId')): Promise<Row[]> =>
  runDBChange(procedure, [...params, userId], PATIENCE)

/** The documents that didn't take a status. */
const refusedIn = ([first]: Row[]): number[] => String(first?.name ?? '').split(/\D+/).filter(Boolean).map(Number)

/** Gives documents a status that others must know of: without a clear answer it counts for nothing. */
export async function setStatus(
  kind: DocumentKind, ids: number[], status: number, userId = GetSetting('userId'),
): Promise<number[]> {
  const params = [kind, ids.join(','), status, userId]
  return refusedIn(await told(Lang.trans('Error updating status, please try again!'), () =>
    runDBScript('spUpdateProcessStatus', params, PATIENCE)))
}

export async function dispatchInvoice(id: number): Promise<void> {
  if (refusedIn(await write('spUpdateProcessStatus', [documentKind.invoice, id, invoiceStatus.dispatched])).length) {
    throw new Error(`${id} was refused`)
  }
}

const AT_ONCE = 4

const isUnanswered = (failure: unknown): boolean => failure instanceof HttpFailure && !failure.status

/**
 * A few at a time. Those that failed come back, so that they can be sent again. A sender that gets no answer stops: a
 * truck's lines would wait for a silent office by the hour.
 */
export async function sendEach<T>(items: readonly T[], send: (item: T) => Promise<unknown>): Promise<T[]> {
  const waiting = [...items]
  const failed: T[] = []
  const work = async (): Promise<void> => {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) {
      try {
        await send(item)
      } catch (failure) {
        failed.push(item)
        if (isUnanswered(failure)) return
      }
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  return [...failed, ...waiting]
}

/** A day's bounds as procedures read them, whatever the user's own format. */
export const fromDay = (day: string): string => day && `${day} 00:00:00:00`
export const toDay = (day: string): string => day && `${day} 23:59:59:59`
export const dayOf = (date: unknown): string => String(date ?? '').slice(0, 10)

export interface Truck {
  Id: number
  name: string
  code: string
  barCode: string
}

export const readTrucks = async (): Promise<Truck[]> =>
  (await read('spGetTrucksToLoad', [0])).map(({ cTruckId, name, code, barCode }) =>
    ({ Id: Number(cTruckId), name: String(name), code: String(code ?? ''), barCode: String(barCode ?? '') }))
