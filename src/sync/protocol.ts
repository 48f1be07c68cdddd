import { session } from '../database/state'
import { encodePairs, post, postForm, type Fields, type HttpOptions } from '../framework/http'
import { Lang } from '../lang/lang'
import { Refusal } from '../ui'

export type Row = Record<string, string | number | boolean | null | undefined>

export interface ResultSet {
  table: string
  /** The office's time of the reply, sent back as it came with the area's next request. */
  serverTime: string
  Result: Row[]
  LastPageNumber?: number
  RemainingRecords?: number
  noReset?: number
  TotalRecords?: number
  Login?: { id: number; status: string; cCId: number | string; cEId: number | string }[]
}

/** A reply that arrived and makes no sense, or says no. */
export class ReplyProblem extends Error {}

/** Every further request would be refused as well, until the user has logged in anew. */
export class LoginRefused extends Refusal {}

/**
 * The office no longer accepts the login keys, and says why. Without a password the next request asks for a new login.
 */
export function refuseLogin(status = ''): never {
  session.password = ''
  throw new LoginRefused(status || Lang.trans('The login was refused'))
}

function parse(text: string): ResultSet {
  let set: ResultSet | undefined
  try {
    set = (JSON.parse(text) as { ResultSet?: ResultSet } | null)?.ResultSet
  } catch {
    throw new ReplyProblem(Lang.trans('The reply is no JSON document'))
  }
  if (!set || typeof set !== 'object') throw new ReplyProblem(Lang.trans('The reply holds no result'))
  return set
}

/** An office that refuses the login says so in any answer. */
function checkLogin(set: ResultSet): ResultSet {
  const [login] = set.Login ?? []
  if (login && !(Number(login.id) > 0)) refuseLogin(login.status)
  return set
}

/** Any answer but a login's own. */
export const readDocument = (text: string): ResultSet => checkLogin(parse(text))

/** The first element of a reply's login, which tells whether it was accepted. */
export function readLogin(text: string) {
  const set = parse(text)
  const [login] = set.Login ?? []
  if (!login) throw new ReplyProblem(Lang.trans('The reply holds no login'))
  return { ...login, accepted: Number(login.id) > 0, settings: set.Result ?? [] }
}

const BETWEEN = '^|'
const beginsDocument = (piece = ''): boolean => /^\s*\{\s*"ResultSet"/.test(piece)

/** The document that begins with the first piece, and how many make it: texts inside may hold the sign between two. */
function firstDocument(pieces: string[]): { count: number; set?: ResultSet; problem?: unknown } {
  let problem: unknown
  for (let count = 1; count <= pieces.length; count++) {
    // Where no document ends there is none to read: a long reply is parsed once.
    if (count > 1 && !pieces[count - 1].trimEnd().endsWith('}')) continue
    try {
      return { count, set: parse(pieces.slice(0, count).join(BETWEEN)) }
    } catch (failure) {
      problem ??= failure
    }
  }
  const next = pieces.findIndex((piece, index) => index > 0 && beginsDocument(piece))
  return { count: next < 0 ? pieces.length : next, problem }
}

/**
 * The documents of a download. One that can't be read doesn't keep the others out, but the area is not complete then.
 */
export function readResultSets(text: string): { sets: ResultSet[]; problems: string[] } {
  const sets: ResultSet[] = []
  const problems: string[] = []
  for (let pieces = text.split(BETWEEN); pieces.length;) {
    const { count, set, problem } = firstDocument(pieces)
    pieces = pieces.slice(count)
    if (!set) problems.push((problem as ReplyProblem).message)
    else if (checkLogin(set).table && Array.isArray(set.Result)) sets.push(set)
    else problems.push(Lang.trans('The reply holds a set without a name or rows'))
  }
  return { sets, problems }
}

/**
 * The rows of each document, where their order says what they are. One that can't be read makes the reply worthless.
 */
export function readRowLists(text: string): Row[][] {
  const lists: Row[][] = []
  for (let pieces = text.split(BETWEEN); pieces.length;) {
    const { count, set, problem } = firstDocument(pieces)
    if (!set) throw problem
    pieces = pieces.slice(count)
    lists.push(checkLogin(set).Result ?? [])
  }
  return lists
}

const PAGE = 'Getdata.aspx'
export const addressOf = (base: string): string => `${base}${PAGE}`

/** Several values as the office takes them. */
export function joinValues(params: (string | number)[]): string {
  // The office knows no way to write one inside a value.
  if (params.some((param) => String(param).includes('|'))) throw new Refusal(Lang.trans('err_bar'))
  return params.join('|')
}

/** What names one of the office's stored procedures, and gives it its values. */
export const procedure = (spName: string, params: (string | number)[]): Fields =>
  [['spName', spName], ['params', joinValues(params)]]

interface Question extends HttpOptions {
  /** Fields before the login keys, and behind them. */
  before?: Fields
  after?: Fields
  timeout: number
}

/** Asks the company's web service on behalf of the user who is logged in. */
export async function askOffice(
  kind: string,
  { before = [], after = [], ...options }: Question,
): Promise<string> {
  const tail = after.length ? `&${encodePairs(after)}` : ''
  const form = `${encodePairs([['table', kind], ...before])}${session.loginData}${tail}`
  return (await postForm(addressOf(session.webservice), form, options)).text
}

/** Servers refuse long addresses. */
const LONGEST_QUERY = 2000

/**
 * Sends a record, whose pairs are encoded already: in the address without a body, or as a form where it is too long.
 */
export async function postRecord(pairs: string, options: HttpOptions): Promise<string> {
  const address = addressOf(session.webservice)
  const isLong = pairs.length > LONGEST_QUERY
  return (await (isLong
    ? postForm(address, pairs, options)
    : post(`${address}?${pairs}`, undefined, undefined, options))).text
}
