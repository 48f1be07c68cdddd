import { checkOperator } from '../../framework/values'
import { kindOf, type Answer } from './answerKinds'
import { isRuledOut, NOT_APPLICABLE, UNANSWERED, type Question } from './lines'

/** Whether the question applies after what was answered above it; also where nothing there decides that. */
function applies({ cOperatorId, parentResult }: Question, parent: Question): boolean {
  if (isRuledOut(parent)) return false
  const kind = kindOf(parent)
  if (Number(cOperatorId) > 0 && parentResult !== null && parentResult >= 0) {
    return !kind.compared || checkOperator(Number(cOperatorId), kind.compared(parent, parentResult), parentResult)
  }
  return parent.resultValue !== kind.rulesOut
}

/** What the question's own state must become, if anything. */
function settled(question: Question, parent: Question): Answer | undefined {
  const isWanted = applies(question, parent)
  if (isWanted !== isRuledOut(question)) return undefined
  return { resultValue: UNANSWERED, miscValue2: '', resultValueDisplay: isWanted ? '' : NOT_APPLICABLE }
}

/** After an answer: every question below it, however deep, that now applies or no longer does. */
export function dependentsOf(
  answered: Question,
  questions: readonly Question[],
): [question: Question, change: Answer][] {
  const below = questions.filter(
    ({ parentId, cActivityDetailId }) => parentId === answered.cActivityDetailId && cActivityDetailId !== parentId,
  )
  return below.flatMap((question) => {
    const change = settled(question, answered)
    return change
      ? [[question, change] as [Question, Answer], ...dependentsOf({ ...question, ...change }, questions)]
      : []
  })
}
