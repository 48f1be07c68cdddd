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
}
