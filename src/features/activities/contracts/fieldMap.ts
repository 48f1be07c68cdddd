import type { Contact } from '../../../database/models'
import { answerOnForm, kindOf, OUT_OF_RANGE, type Answer } from '../answerKinds'
import type { Question } from '../lines'
import { formatted, valueOf, type Signer } from './operations'

/** What the office says of a field: how it is filled, and where it stands. */
export interface FieldDefinition {
  cContractDataId: number
  cContractFieldTypeId: number
  name: string
  /** A name of the customer's record, an operation, or the text itself. */
  source1: string
  /** How an answer is written; of buttons, what their place is multiplied with for their text. */
  formatfn: string
  required: number
  /** The question whose answer it shows; of a button, the field that it leads to. */
  misc1Id: number
  /** Of a button, the field without which it isn't there. */
  misc2Id: number
  pageNumber: number
  posx: number
  posy: number
  width: number
  height: number
  fontSize: number
}

/** In points, from the upper left corner of the page. */
export interface Box {
  x: number
  y: number
  width: number
  height: number
}

export type FieldKind = 'text' | 'sign' | 'confirm' | 'button' | 'savebutton'

/** A field as it stands on the form. */
export interface PlacedField extends Box {
  id: number
  kind: FieldKind
  /** What it is for, in the office's words. */
  name: string
  text: string
  page: number
  fontSize: number
  /** The contract isn't signed without it. */
  isRequired: boolean
  leadsTo: number
  /** Where its text stands, if not in the field itself. */
  label?: Box
}

const [ACCOUNT_FIELD, FUNCTION] = [1, 5]
/** All others are texts. */
const kinds: Record<number, FieldKind> = { 6: 'sign', 7: 'confirm', 8: 'button', 9: 'savebutton' }
const kindOfField = ({ cContractFieldTypeId }: FieldDefinition): FieldKind => kinds[cContractFieldTypeId] ?? 'text'

/** What the field holds without an answer. */
function ownText({ cContractFieldTypeId, source1 }: FieldDefinition, signer: Signer): string {
  if (cContractFieldTypeId === FUNCTION) return String(valueOf(source1, signer))
  if (cContractFieldTypeId !== ACCOUNT_FIELD) return source1
  const value = Object.hasOwn(signer.customer, source1) && signer.customer[source1 as keyof Contact]
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}

/** The question that belongs to the field. What a button names is another field. */
const questionOf = (field: FieldDefinition, questions: readonly Question[]): Question | undefined =>
  field.misc1Id > 0 && kindOfField(field) !== 'button'
    ? questions.find(({ cActivityDetailId }) => cActivityDetailId === field.misc1Id)
    : undefined

/** Nothing for a field that an answer leaves out. */
function textOf(field: FieldDefinition, questions: readonly Question[], signer: Signer): string | undefined {
  const question = questionOf(field, questions)
  if (!question) return ownText(field, signer)
  const answer = answerOnForm(question, field.formatfn !== '')
  return (field.formatfn ? formatted(field.formatfn, answer) : answer) || undefined
}

/** Shorter texts hold no four factors. */
const NO_FACTORS = 3

function labelOf(field: FieldDefinition): Pick<PlacedField, 'label'> {
  if (['text', 'sign'].includes(kindOfField(field)) || field.formatfn.length <= NO_FACTORS) return {}
  const [x, y, width, height] = field.formatfn.split(',').map(Number)
  if (!(x + y + width + height > 0)) return {}
  return {
    label: { x: field.posx * x, y: field.posy * y, width: field.width * width, height: field.height * height },
  }
}

/** Some definitions give no size. What has none could be neither read nor signed. */
const usualSize = (kind: FieldKind): [width: number, height: number] => (kind === 'sign' ? [200, 50] : [200, 16])

/** Every field of a contract's form, filled from the answers and the customer. */
export function fieldMap(
  definitions: readonly FieldDefinition[],
  questions: readonly Question[],
  signer: Signer,
): PlacedField[] {
  const placed: PlacedField[] = []
  // Whoever is led there by a button may as well pass by.
  const optional = definitions
    .filter((field) => kindOfField(field) === 'button')
    .flatMap(({ misc1Id, misc2Id }) => [misc1Id, misc2Id])
  for (const field of definitions) {
    const [id, kind, text] = [field.cContractDataId, kindOfField(field), textOf(field, questions, signer)]
    const isLedTo =
      kind !== 'button' || field.misc2Id <= 0 || placed.some((other) => other.id === field.misc2Id && other.text)
    if (text === undefined || !isLedTo) continue
    const [width, height] = usualSize(kind)
    placed.push({
      id,
      kind,
      text,
      name: field.name,
      page: Math.max(field.pageNumber, 1),
      x: field.posx,
      y: field.posy,
      width: field.width || width,
      height: field.height || height,
      fontSize: field.fontSize,
      isRequired: kind === 'sign' && field.required > 0 && !optional.includes(id),
      leadsTo: kind === 'button' ? field.misc1Id : 0,
      ...labelOf(field),
    })
  }
  return placed
}

/** "NA " is how the office writes that it knows no value. */
const isKnown = (text: string): boolean => text !== '' && text !== 'NA '

function prefilled(question: Question, text: string): Answer | undefined {
  const { known, store } = kindOf(question)
  if (!known) return { miscValue2: text, resultValueDisplay: text }
  const entry = known(text)
  const answer = entry === undefined ? OUT_OF_RANGE : store(entry, question)
  return answer === OUT_OF_RANGE ? undefined : answer
}

/** What is known before anybody is asked. Answers that were stored stay. */
export const prefills = (
  definitions: readonly FieldDefinition[],
  questions: readonly Question[],
  signer: Signer,
): [question: Question, answer: Answer][] =>
  definitions.flatMap((field) => {
    const [question, text] = [questionOf(field, questions), ownText(field, signer)]
    const answer = question && question.cActivityResultDetailId <= 0 && isKnown(text) && prefilled(question, text)
    return answer ? [[question, answer] as [Question, Answer]] : []
  })
