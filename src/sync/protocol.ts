import { session } from '../database/state'
import { encodePairs, postForm, type Fields } from '../framework/http'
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

/** The office no longer accepts the login keys, and says why. Without a password the next request asks for a new login. */
export function refuseLogin(status = ''): never {
  session.password = ''
  throw new LoginRefused(status || 'The login was refused')
}

function parse(text: string): ResultSet {
  let set: ResultSet | undefined
  try {
    set = (JSON.parse(text) as { ResultSet?: ResultSet } | null)?.ResultSet
  } catch {
    throw new ReplyProblem('The reply is no JSON document')
  }
  if (!set || typeof set !== 'object') throw new ReplyProblem('The reply holds no result')
  return set
}

/** Any answer but a login's own. */
export function readDocument(text: string): ResultSet {
  const set = parse(text)
  if (set.Login) refuseLogin(set.Login[0]?.status)
  return set
}

/** The first element of a reply's login, which tells whether it was accepted. */
export function readLogin(text: string) {
  const set = parse(text)
  const [login] = set.Login ?? []
  if (!login) throw new ReplyProblem('The reply holds no login')
  return { ...login, accepted: Number(login.id) > 0, settings: set.Result ?? [] }
}

/** The documents of a download. One that can't be read doesn't keep the others out, but the area is not complete then. */
export function readResultSets(text: string): { sets: ResultSet[]; problems: string[] } {
  const sets: ResultSet[] = []
  const problems: string[] = []
  for (const document of text.split('^|')) {
    try {
      const set = readDocument(document)
      if (!set.table || !Array.isArray(set.Result)) throw new ReplyProblem('The reply holds a set without a name or rows')
      sets.push(set)
    } catch (problem) {
      if (!(problem instanceof ReplyProblem)) throw problem
      problems.push(problem.message)
    }
  }
  return { sets, problems }
}

const PAGE = 'Getdata.aspx'
export const addressOf = (base: string): string => `${base}${PAGE}`

/** Asks the company's web service on behalf of the user who is logged in: the kind, own fields, login keys, more fields. */
export async function askOffice(kind: string, before: Fields, after: Fields, timeout: number): Promise<string> {
  const tail = after.length ? `&${encodePairs(after)}` : ''
  const { text } = await postForm(addressOf(session.webservice), `${encodePairs([['table', kind], ...before])}${session.loginData}${tail}`, { timeout })
  return text
}
