import { isAudit } from '../../database/activityCodes'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { checkOperator } from '../../framework/values'
import { listgeneralOptions } from '../../ui'
import { kindOf, type Option } from './answerKinds'
import { auditAnswer, CHECKED, type Question } from './lines'
import { opened, setOpened, touch } from './openActivity'

/** What auditors say of an answer. Only their edition has it. */

/** Questions that can be audited. */
export const hasAudit = ({ cAuditId }: Question): boolean => isBOJ && cAuditId > 0

/** An earlier result is checked, not answered again. */
export const isChecked = (): boolean => isBOJ && isAudit(opened.activity)

function change(question: Question, values: Partial<Question>): void {
  setOpened('lines', ({ cActivityDetailId }) => cActivityDetailId === question.cActivityDetailId, values)
  touch()
}
const setAudit = (question: Question, found: readonly Option[]): void => change(question, auditAnswer(found))

/** The user says which of the audit's questions a line raises; undefined leaves them as they were. */
export async function askAudit(
  options: Option[],
  { details, auditValue }: Pick<Question, 'details' | 'auditValue'>,
): Promise<Option[] | undefined> {
  const value = auditValue.split(',').filter(Boolean).map(Number)
  const found = await listgeneralOptions<Option>({ title: details, options, value, isMulti: true, hasClear: true })
  return found === 'clear' ? [] : found === 'new' ? undefined : found
}

export async function chooseAudit(question: Question): Promise<void> {
  const found = await askAudit(await handleRequest('getAuditQuestions', question.cAuditId), question)
  if (found) setAudit(question, found)
}

/** Some choices of options raise the audit's usual question by themselves, and the others take it back. */
export async function auditChoice(question: Question): Promise<void> {
  const { cAuditId, auditOperatorId, auditResultValue, miscValue2 } = question
  if (!hasAudit(question) || !kindOf(question).isMulti || !Number(auditOperatorId)) return
  const isRaised = checkOperator(Number(auditOperatorId), miscValue2, auditResultValue)
  const usual = isRaised
    ? (await handleRequest('getAuditQuestions', cAuditId)).filter(({ isDefault }) => isDefault === 1).slice(0, 1)
    : []
  if (!isRaised || usual.length) setAudit(question, usual)
  // Nothing there is a finding, too.
  if (!miscValue2) change(question, { resultValue: 0, resultValueDisplay: CHECKED })
}
