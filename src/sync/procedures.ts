import { session } from '../database/state'
import { encodePairs, get } from '../framework/http'
import { Lang } from '../lang/lang'
import { Refusal } from '../ui'
import { addressOf, askOffice, procedure, readDocument, readResultSets, ReplyProblem, type Row } from './protocol'

/** The stored procedures of the office: what screens ask for while their user waits. */

/** How long the usual request may take. */
export const PATIENCE = 30_000

/** The screen waits longer than its request, whose own failure says more. */
export const waitingFor = (patience: number) => ({ timeout: patience + 1000 })
export const askingOffice = waitingFor(PATIENCE)

const CALL_PATIENCE = 60_000

type Params = (string | number)[]

/** The answer as it came. */
const callProcedure = async (spName: string, params: Params, patience: number): Promise<string> =>
  askOffice('General', { after: procedure(spName, params), timeout: patience })

function rowsIn(answer: string): Row[] {
  const { Result } = readDocument(answer)
  if (!Array.isArray(Result)) throw new ReplyProblem(Lang.trans('The reply holds no rows'))
  return Result
}

/** Runs one that answers with rows. */
export async function runDBScript(spName: string, params: Params, patience = CALL_PATIENCE): Promise<Row[]> {
  return rowsIn(await callProcedure(spName, params, patience))
}

/** The same for one that is asked for by a kind of request of its own. */
export const readRows = async (kind: string, spName: string, params: Params): Promise<Row[]> =>
  rowsIn(await askOffice(kind, { after: procedure(spName, params), timeout: PATIENCE }))

/** Runs one that answers as a download does. An unreadable answer must not pass for no rows. */
export async function readSets(kind: string, spName: string, params: Params, timeout: number): Promise<Row[]> {
  const { sets, problems } = readResultSets(await askOffice(kind, { after: procedure(spName, params), timeout }))
  if (problems.length) throw new ReplyProblem(problems[0])
  return sets.flatMap(({ Result }) => Result)
}

/** Reads one of the lists that the office gives out by address only. */
export async function readList(table: string, spName: string, params: Params, timeout = PATIENCE): Promise<Row[]> {
  const query = encodePairs([...procedure(spName, params), ['table', table]])
  return rowsIn((await get(`${addressOf(session.webservice)}?${query}${session.loginData}`, { timeout })).text)
}

/** Runs one that writes: no rows or an empty answer mean that it has. */
export async function runDBChange(spName: string, params: Params, patience: number): Promise<Row[]> {
  const answer = await callProcedure(spName, params, patience)
  return answer.trim() ? (readDocument(answer).Result ?? []) : []
}

/** An answer that can't be read is told in the words of what was asked. */
export async function told<T>(words: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (failure) {
    throw failure instanceof ReplyProblem ? new Refusal(`${words} (${failure.message})`) : failure
  }
}
