/** What the database keeps of an answer. */
export interface StoredLine {
  /** 0 or below until the answer is stored. */
  cActivityResultDetailId: number
  cActivityDetailId: number
  resultValueTypeId: number
  cItemId: number
  /** The answer; which of the two holds it depends on its kind. */
  resultValue: number
  miscValue2: string
  resultValue2: number
  miscValue: number | ''
  /** The answer in words. */
  resultValueDisplay: string
  resultValue2Display: string
  code: string
  auditValue: string
  auditValueDisplay: string
  miscValueDisplay: string
}

/** A line of the activity as the company planned it, with its answer. */
interface ActivityLine extends StoredLine {
  lineNumber: number
  /** The question, or the text of a note. */
  details: string
}

/** What the customer's last three results said, the newest first. */
interface History {
  resultValueH1: number | null
  miscValue2H1: string
  resultValueDisplayH1: string
  resultValueDisplayH2: string
  resultValueDisplayH3: string
}

export interface Question extends ActivityLine, History {
  /** How it is answered. */
  cActivityLegendTypeId: number
  cActivityLegendId: number
  legendname: string
  minValue: number | null
  maxValue: number | null
  /** The question that this one depends on; 0 for none. */
  parentId: number
  /** What the answer there must be, compared by this operator. */
  parentResult: number | null
  cOperatorId: number | null
  autoFill: number
  autoFillType: number
  autoFillValue: string
  /** The audit that belongs to it, and the answer that chooses its usual question. */
  cAuditId: number
  auditResultValue: string
  auditOperatorId: number | null
}

/** Nobody has answered. */
export const UNANSWERED = -1
/** A signature that has no image of its own yet; the save gives it one. */
export const DRAWN = 99999999
/** What a question shows that another answer rules out. */
export const NOT_APPLICABLE = 'NA'
export const CHECKED = '√'

/** Whoever types or chooses "NA" has answered. */
export const isRuledOut = ({
  resultValue, resultValueDisplay,
}: Pick<StoredLine, 'resultValue' | 'resultValueDisplay'>): boolean =>
  resultValue === UNANSWERED && resultValueDisplay === NOT_APPLICABLE

/** How a line keeps the audit's questions that it raises. */
export const auditAnswer = (
  found: readonly { Id: number }[],
): Pick<StoredLine, 'auditValue' | 'auditValueDisplay'> => ({
  auditValue: found.map(({ Id }) => Id).join(),
  auditValueDisplay: found.length ? CHECKED : '',
})
