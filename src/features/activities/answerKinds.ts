import { questionType } from '../../database/activityCodes'
import { readNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { CHECKED, DRAWN, isRuledOut, UNANSWERED, type Question } from './lines'

/** How questions are answered. Each kind is a row, from its control to what counts as done. */

/** The answer's own fields of a question. */
export type Answer = Partial<Pick<Question, 'resultValue' | 'miscValue2' | 'resultValueDisplay'>>

export interface Option {
  Id: number
  name: string
}

/** What the controls of the answer editor hand over: a button's value, or what was typed. */
interface EditorEntries {
  yesNo: 0 | 1
  number: string
  text: string
}

/** What else answers a question: a count, whether something was drawn, the chosen options. */
export interface Entries extends EditorEntries {
  photos: number
  signature: boolean
  option: Option[]
  /** To be read or watched; it counts as answered once it was offered. */
  document: true
  none: never
}
export type Control = keyof Entries
export type EditorControl = keyof EditorEntries

/** A number outside the bounds of its question. */
export const OUT_OF_RANGE = 'out of range'

/** What buttons hand over is the whole answer; a text may stand half typed in its field, which begins with `typed`. */
type Given<Name extends Control> = Name extends EditorControl
  ? EditorEntries[Name] extends string
    ? { typed(question: Question): string; isTapped?: never }
    : { typed?: never; isTapped: true }
  : { typed?: never; isTapped?: never }

type KindOf<Name extends Control> = Given<Name> & {
  control: Name
  store(entry: Entries[Name], question: Question): Answer | typeof OUT_OF_RANGE
  /** Whoever walks through the questions isn't asked again. */
  isAnswered(question: Question): boolean
  /** It doesn't hold the survey back. */
  isDone(question: Question): boolean
  /** What the last visit's answer would be entered as; nothing where it is never taken over. */
  earlier: ((question: Question) => Entries[Name] | undefined) | undefined
  /** What a value is entered as that is known from elsewhere: counted in the visit, or of the customer. */
  known: ((value: string) => Entries[Name] | undefined) | undefined
  /** What questions that depend on this one compare with the answer they want; nothing where none can. */
  compared: ((question: Question, wanted: number) => string | number) | undefined
  /** How a printed form shows the answer: its value where a format follows, else its words. */
  onForm?(question: Question, isFormatted: boolean): string
  /** The answer that rules out the questions below, where they name none themselves. */
  rulesOut?: 0 | 1
  /** "Yes" to such a question, before a commitment, leads to the commitment itself. */
  opensCommitment?: true
  /** A text of one line. */
  isShort?: true
  /** Several options may be chosen. */
  isMulti?: true
  /** How the name of the file ends that is read or watched. */
  file?: '.pdf' | '.mp4'
  /** Such a question is answered from the start. */
  startsAnswered?: true
}
type AnswerKind = KindOf<Control>

const hasValue = ({ resultValue }: Question): boolean => resultValue !== UNANSWERED
const hasText = ({ miscValue2 }: Question): boolean => miscValue2 !== ''
const isChosen = (question: Question): boolean => hasValue(question) || isRuledOut(question)
const isWritten = (question: Question): boolean => hasText(question) || isRuledOut(question)
const always = (): boolean => true
const ownValue = ({ resultValue }: Question): number => resultValue
const ownText = ({ miscValue2 }: Question): string => miscValue2
const ownWords = ({ resultValueDisplay }: Question): string => resultValueDisplay
const valueOrNone = ({ resultValue }: Question): string => (resultValue >= 0 ? String(resultValue) : '')

function numberIn(entry: string, { minValue, maxValue }: Question): number | typeof OUT_OF_RANGE {
  const number = readNumber(entry.trim() || '0')
  return number >= (minValue ?? -Infinity) && number <= (maxValue ?? Infinity) ? number : OUT_OF_RANGE
}

const positive = (text: string): string | undefined => (text.trim() !== '' && Number(text) >= 0 ? text : undefined)

const asItIs = (value: string): string => value

/** Only their user answers such questions, and no other depends on them, unless their kind goes on to say so. */
const onlyAsked = { earlier: undefined, known: undefined, compared: undefined }

const yesNo: KindOf<'yesNo'> = {
  control: 'yesNo',
  isTapped: true,
  store: (value) => ({ resultValue: value, resultValueDisplay: Lang.trans(value ? 'Yes' : 'No') }),
  isAnswered: hasValue,
  isDone: isChosen,
  // The words may be another language's.
  earlier: ({ resultValueH1 }) => (resultValueH1 === 0 || resultValueH1 === 1 ? resultValueH1 : undefined),
  known: (value) => (Number(value) >= 0 ? (Number(value) === 1 ? 1 : 0) : undefined),
  compared: ownValue,
}

const wholeNumber: KindOf<'number'> = {
  control: 'number',
  typed: ownWords,
  store(entry, question) {
    const number = numberIn(entry, question)
    return number === OUT_OF_RANGE
      ? number
      : { resultValue: Math.floor(number), resultValueDisplay: String(Math.floor(number)) }
  },
  // One degree below zero is an answer, though the database writes "none" in the same way.
  isAnswered: (question) => question.resultValueDisplay !== '' && !isRuledOut(question),
  isDone: ({ resultValueDisplay }) => resultValueDisplay !== '',
  earlier: ({ resultValueDisplayH1 }) => positive(resultValueDisplayH1),
  known: asItIs,
  compared: ownValue,
}

const LONGEST_SHOWN = 86
const shortened = (text: string): string => (text.length > LONGEST_SHOWN ? `${text.slice(0, LONGEST_SHOWN)}...` : text)

const text: KindOf<'text'> = {
  control: 'text',
  typed: ownText,
  store: (entry) => ({ miscValue2: entry, resultValueDisplay: shortened(entry), resultValue: entry ? 1 : UNANSWERED }),
  isAnswered: hasText,
  isDone: isWritten,
  earlier: ({ miscValue2H1 }) => (miscValue2H1.length > 1 ? miscValue2H1 : undefined),
  known: asItIs,
  compared: undefined,
  onForm: ownText,
}

const option: KindOf<'option'> = {
  ...onlyAsked,
  control: 'option',
  store: ([chosen]) =>
    chosen
      ? { resultValue: chosen.Id, resultValueDisplay: chosen.name }
      : { resultValue: UNANSWERED, resultValueDisplay: '' },
  isAnswered: hasValue,
  isDone: isChosen,
  compared: ownValue,
  onForm: (question, isFormatted) => (isFormatted ? valueOrNone(question) : question.resultValueDisplay),
}

const document: KindOf<'document'> = {
  ...onlyAsked,
  control: 'document',
  store: () => ({ resultValue: 1, resultValueDisplay: CHECKED }),
  isAnswered: ({ resultValueDisplay }) => resultValueDisplay === CHECKED,
  isDone: always,
}

export const chosenIds = ({ miscValue2 }: Question): number[] => miscValue2.split(',').filter(Boolean).map(Number)

const decimal: KindOf<'number'> = {
  ...wholeNumber,
  store(entry, question) {
    const number = numberIn(entry, question)
    return number === OUT_OF_RANGE
      ? number
      : { miscValue2: String(number), resultValueDisplay: String(number), resultValue: 1 }
  },
  isAnswered: hasText,
  isDone: (question) => !Number.isNaN(Number(question.miscValue2)) || isChosen(question),
  earlier: ({ miscValue2H1 }) => positive(miscValue2H1),
  compared: ({ miscValue2 }) => Number.parseInt(miscValue2, 10),
  onForm: ownText,
}

const photos: KindOf<'photos'> = {
  ...onlyAsked,
  control: 'photos',
  store: (count) => ({ resultValue: count || UNANSWERED, resultValueDisplay: String(count || UNANSWERED) }),
  isAnswered: hasValue,
  isDone: isChosen,
  compared: ownValue,
}

/** Whoever has nothing to say has answered, too. */
const comment: KindOf<'text'> = {
  ...text,
  isDone: isChosen,
  store: (entry) => ({ miscValue2: entry, resultValueDisplay: shortened(entry), resultValue: 1 }),
}

const signature: KindOf<'signature'> = {
  ...onlyAsked,
  control: 'signature',
  store: (isDrawn, { resultValue }) =>
    isDrawn
      ? { resultValue: resultValue > 0 ? resultValue : DRAWN, resultValueDisplay: CHECKED }
      : { resultValue: UNANSWERED, resultValueDisplay: '---' },
  isAnswered: hasValue,
  isDone: isChosen,
  // The number of its image says nothing to a reader.
  onForm: (question, isFormatted) => (hasValue(question) ? (isFormatted ? '1' : CHECKED) : ''),
}

const options: KindOf<'option'> = {
  ...option,
  isMulti: true,
  store: (chosen) => ({
    miscValue2: chosen.map(({ Id }) => Id).join(),
    resultValueDisplay: chosen.map(({ name }) => name).join(),
    resultValue: chosen.length ? 1 : UNANSWERED,
  }),
  isAnswered: hasText,
  isDone: (question) => hasText(question) || question.resultValueDisplay !== '',
  compared: (question, wanted) => (chosenIds(question).includes(wanted) ? wanted : `,${question.miscValue2},`),
  onForm: ({ miscValue2, resultValueDisplay }, isFormatted) => (isFormatted ? miscValue2 : resultValueDisplay),
}

const information: KindOf<'none'> = {
  ...onlyAsked,
  control: 'none',
  startsAnswered: true,
  onForm: ownText,
  store: () => ({}),
  isAnswered: always,
  isDone: always,
}

/** What was chosen while there were options stays, and decides on the questions below. */
const nothingToChoose: KindOf<'none'> = {
  ...information,
  startsAnswered: undefined,
  compared: (question, wanted) => (hasText(question) ? options : option).compared!(question, wanted),
  onForm: option.onForm,
}

const kinds: Record<(typeof questionType)[keyof typeof questionType], AnswerKind> = {
  // Without an answer, too, the survey is complete.
  [questionType.yesNo]: { ...yesNo, rulesOut: 0, isDone: always },
  [questionType.noYes]: { ...yesNo, rulesOut: 1, opensCommitment: true },
  [questionType.number]: wholeNumber,
  [questionType.decimal]: decimal,
  [questionType.text]: { ...text, isShort: true },
  [questionType.photos]: photos,
  [questionType.comment]: comment,
  [questionType.signature]: signature,
  [questionType.option]: option,
  [questionType.document]: { ...document, file: '.pdf', startsAnswered: true },
  [questionType.information]: information,
  [questionType.options]: options,
  [questionType.film]: { ...document, file: '.mp4' },
  [questionType.nothingToChoose]: nothingToChoose,
}

/** A kind that a later version brings is answered with a number, whatever that is. */
const unknown: AnswerKind = {
  ...wholeNumber,
  store: (entry) => ({ resultValue: Number(entry), resultValueDisplay: String(entry) }),
}

export const kindOf = ({ cActivityLegendTypeId }: Pick<Question, 'cActivityLegendTypeId'>): AnswerKind =>
  (kinds as Partial<Record<number, AnswerKind>>)[cActivityLegendTypeId] ?? unknown

/** Only what is typed can be -1: elsewhere the database writes so that there is nothing. */
export const shownAnswer = (question: Pick<Question, 'cActivityLegendTypeId'>, answer: string): string =>
  answer === String(UNANSWERED) && !kindOf(question).typed ? '' : answer

/** A question that doesn't apply has none. */
export const answerOnForm = (question: Question, isFormatted: boolean): string =>
  isRuledOut(question) ? '' : (kindOf(question).onForm ?? valueOrNone)(question, isFormatted)
