import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { list, raw, sql, type Sql } from '../../framework/sql'

interface Copied {
  copy: 'cTaskQuestion' | 'cTaskAnswer'
  original: 'cAuditQuestion' | 'cAuditAnswer'
  /** Further columns of a copy, with their values. */
  more?: [columns: string, values: Sql]
}

/** Copies what of an audit's questions isn't there yet, and brings the others up to date. */
function copying(
  { copy, original, more: [columns, values] = ['', raw('')] }: Copied,
  questions: Sql,
  cUserDBId: string,
): Sql[] {
  const source = raw(`original.${original}Id`)
  return [
    sql`INSERT INTO ${raw(copy)} (${raw(copy)}Id, refId, code, name, active, cUserDBId, insertDateTime,
      SyncFlag${raw(columns)})
      SELECT ${ownKey(copy)} - ${source}, ${source}, original.code, original.name, original.active, ${cUserDBId},
      ${iZOR.now()}, 1${values}
      FROM ${raw(original)} original WHERE cAuditQuestionId IN (${questions})
        AND NOT EXISTS (SELECT 1 FROM ${raw(copy)} copy WHERE copy.refId = ${source}
        AND copy.cUserDBId = ${cUserDBId})`,
    sql`UPDATE ${raw(copy)} SET name = original.name, active = original.active, SyncFlag = 1,
      modifyDateTime = ${iZOR.now()}
      FROM ${raw(original)} original WHERE original.cAuditQuestionId IN (${questions}) AND refId = ${source}
      AND cUserDBId = ${cUserDBId}
        AND (${raw(copy)}.name <> original.name OR ${raw(copy)}.active <> original.active)`,
  ]
}

/** Tasks have questions and answers of their own: the audit's may change while they are worked on. */
export function questionCopies(auditQuestions: number[], cUserDBId: string): Sql[] {
  if (!auditQuestions.length) return []
  const questions = list([...new Set(auditQuestions)])
  const ofQuestion = sql`, (SELECT cTaskQuestionId FROM cTaskQuestion copy
    WHERE copy.refId = original.cAuditQuestionId AND copy.cUserDBId = ${cUserDBId})`
  return [
    ...copying({ copy: 'cTaskQuestion', original: 'cAuditQuestion' }, questions, cUserDBId),
    ...copying(
      { copy: 'cTaskAnswer', original: 'cAuditAnswer', more: [', cTaskQuestionId', ofQuestion] },
      questions,
      cUserDBId,
    ),
  ]
}
