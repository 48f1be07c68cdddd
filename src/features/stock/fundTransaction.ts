/*
 * Keeps the form for changing an employee's funds, fills its two lists from the office and books
 * the result there. `activate` empties the form, offers the button for `save` and reads employees
 * and types. `save` first asks `transactionProblem` for a gap, and only without one does `book`
 * send the values through `callProcedure`. The store is shared by all of this, and the views write
 * to it through `enter`.
 */
import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { encodePairs, HttpFailure, postForm } from '../../framework/http'
import { readNumber } from '../../framework/utilities'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { waitingFor } from '../../sync/procedures'
import { addressOf, procedure, readDocument, type Row } from '../../sync/protocol'
import { createRequests, inform, warn, warning, type Option } from '../../ui'

/**
 * Limits each request, and is also what `activate` hands to `waitingFor`.
 */
const PATIENCE = 20_000

/** These procedures are asked for without a kind of request. */
async function callProcedure(spName: string, params: (string | number)[]): Promise<string> {
  // `loginData` is appended as it stands, so it isn't encoded here.
  const fields = encodePairs(procedure(spName, params))
  return (await postForm(addressOf(session.webservice), fields + session.loginData, { timeout: PATIENCE })).text
}

/**
 * An answer without `Result` gives an empty list, not an error.
 */
const readRows = async (spName: string, param: string | number): Promise<Row[]> =>
  readDocument(await callProcedure(spName, [param])).Result ?? []

/** Without an answer it may be booked all the same, and a second time counts twice. */
async function book(params: (string | number)[]): Promise<string> {
  try {
    return await callProcedure('spTransactionHistoryInsert', params)
  } catch (failure) {
    // Offline, the request counts as never sent, and a status from 400 to 499 as a refusal: both
    // failures pass unchanged. Any other `HttpFailure`, such as a 502, leaves the outcome open and
    // becomes the warning.
    const hasLeft = failure instanceof HttpFailure && globalThis.navigator?.onLine !== false
    const isRefused = hasLeft && failure.status >= 400 && failure.status < 500
    throw hasLeft && !isRefused ? warning(Lang.trans('err_outcome')) : failure
  }
}

/**
 * 0 is a real choice here, so "nothing picked" has to be -1, unlike the ids, where 0 stands for
 * it.
 */
const transactionType = { none: -1, reset: 0, change: 1 } as const

/**
 * Holds no lists: `setForm` merges it into the store, so emptying the form leaves `employees` and
 * `types` in place.
 */
const emptyForm = {
  usertochange: 0, transactionId: 0, trantypemath: transactionType.none as number, newTranValue: '', tranRefNum: '',
}
type FundTransaction = typeof emptyForm

/** The phrase that says what is missing first, if anything is. */
export function transactionProblem({
  usertochange, transactionId, newTranValue, trantypemath,
}: FundTransaction): Phrase | undefined {
  // The order is the order of the messages, because `find` stops at the first gap. An amount of 0
  // is no gap, only one that can't be read.
  const checks: [isMissing: boolean, phrase: Phrase][] = [
    [trantypemath < 0, 'gen_msg_76'],
    [Number.isNaN(readNumber(newTranValue)), 'gen_msg_75'],
    [!transactionId, 'gen_msg_74'],
    [!usertochange, 'gen_msg_73'],
  ]
  return checks.find(([isMissing]) => isMissing)?.[1]
}

const ways = (): Option[] => [
  { value: transactionType.reset, label: Lang.trans('Reset1') },
  { value: transactionType.change, label: Lang.trans('Add/Subtract') },
]
const byLabel = (a: Option, b: Option): number => a.label.localeCompare(b.label)

/** What a manager changes of an employee's funds. The office keeps them. */
export function createFundTransaction() {
  const [form, setForm] = createStore({ ...emptyForm, employees: [] as Option[], types: [] as Option[] })
  const { ask, save: saving } = createRequests()

  const withNone = (options: Option[], none: number = 0): Option[] =>
    [{ value: none, label: Lang.trans('SELECTTXT') }, ...options]

  async function loadEmployees(): Promise<void> {
    const rows = await readRows('spGetManagerOrgTree', GetSetting('cContactId'))
    setForm({ employees: rows.map((row) => ({
      value: Number(row.cContactId), label: `${row.firstName} ${row.lastName}`,
    })).toSorted(byLabel) })
  }

  async function loadTypes(): Promise<void> {
    const rows = await readRows('spGetTransactionTypes', 1)
    setForm({ types: rows.map((row) => ({
      value: Number(row.cTransactionTypeId), label: String(row.name),
    })).toSorted(byLabel) })
  }

  async function save(): Promise<void> {
    const problem = transactionProblem(form)
    if (problem) return warn(Lang.trans(problem))
    const { usertochange, transactionId, newTranValue, tranRefNum, trantypemath } = form
    // The values go by position and are joined with pipes, so a pipe in the notes would shift the
    // user and the type behind it. The form is emptied only on an empty answer; otherwise the
    // typed values stay for another try.
    const answer = await saving(() => book([
      transactionId, usertochange, 0, iZOR.now(), readNumber(newTranValue), tranRefNum.replaceAll('|', ' '),
      GetSetting('userId'), trantypemath,
    ]), (text) => { if (text === '') setForm(emptyForm) })
    await inform(Lang.trans(answer === '' ? 'gen_msg_78' : 'gen_msg_77'))
  }

  /** Each time the form is shown. */
  async function activate(): Promise<void> {
    setForm(emptyForm)
    ZORRovo.Main?.showSecondButton(Lang.trans('Save'), save)
    // Both lists load at once. Each function writes only its own key of the store, so it doesn't
    // matter which answer comes first.
    await ask(() => Promise.all([loadEmployees(), loadTypes()]), {
      message: Lang.trans('Connecting'), ...waitingFor(PATIENCE),
    })
  }

  return {
    form, activate, save,
    enter: (values: Partial<FundTransaction>): void => setForm(values),
    employees: () => withNone(form.employees),
    types: () => withNone(form.types),
    ways: () => withNone(ways(), transactionType.none),
  }
}

export type FundForm = ReturnType<typeof createFundTransaction>
