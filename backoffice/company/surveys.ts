/*
 * Turns one list of survey questions into table rows: the lines of the surveys, the kinds of
 * answers with their options, and invented answers from earlier visits. Numbers come from places
 * in the lists, so moving a question, a kind or an option renumbers its neighbours. Follow-up
 * questions and the history find their question by its text, through idOf. The rows that need no
 * customers are built when the module loads; answerHistory waits for the customers that visitRows
 * passes, and visitRows joins its rows with those of the scans.
 */
import { COMMITMENT } from './commitments'
import { dice, type Account, type Rows, type Value } from './rows'

export const NOTE = 1
export const STORE_CHECK = 2
export const SATISFACTION = 4
export const COMPETITOR = 7
/**
 * Listed in visits.ts as a survey, kind 2; that number already belongs to the store check, so this
 * activity is not numbered like its kind.
 */
export const LISTING = 11

/** How a question is answered: its kind from 1 to 13, and the bounds of a number. */
const answers: [name: string, least: Value, most: Value][] = [
  ['Yes or no', '', ''],
  ['No or yes', '', ''],
  ['Whole number', 0, 200],
  ['Decimal number', 0, 100],
  ['Short text', '', ''],
  ['Photos', '', ''],
  ['Comment', '', ''],
  ['Signature', '', ''],
  ['Shelf position', '', ''],
  ['Document to read', '', ''],
  ['Information', '', ''],
  ['Advertising used', '', ''],
  ['Film to watch', '', ''],
]
/**
 * A kind's number is its place in answers, from 1 to 13. A new kind belongs at the end, since a
 * row in the middle would shift the names taken from this list and leave NUMBER behind.
 */
const kinds = answers.map((_, index) => index + 1)
/**
 * The gap skips the third kind, which is NUMBER; without it DECIMAL would become 3 and each later
 * name one too low.
 */
const [YES_NO, NO_YES, , DECIMAL, TEXT, PHOTOS, COMMENT, SIGNATURE, ONE_OPTION, DOCUMENT, INFORMATION, OPTIONS, FILM] =
  kinds
const NUMBER = 3

/**
 * The options of ONE_OPTION have to stay in front. answerRows numbers options by their place in
 * this whole list, while answerHistory numbers positions among themselves; both give 1 to 4 only
 * in this order.
 */
const options = [
  [ONE_OPTION, 'Eye level'], [ONE_OPTION, 'Reach level'], [ONE_OPTION, 'Floor level'], [ONE_OPTION, 'Second placement'],
  [OPTIONS, 'Poster'], [OPTIONS, 'Shelf strip'], [OPTIONS, 'Display'], [OPTIONS, 'Window sticker'],
]

interface Question {
  activity: number
  answer: number
  text: string
  /** Asked when the question of this text was answered so: 1 yes, 0 no. */
  after?: [question: string, answer: number]
  /** The document or film that is shown. */
  file?: number
  /** Proposes the answer of the last visit. */
  proposesLast?: true
}

/**
 * These texts are keys as well as wording: idOf compares them exactly, so a question and whatever
 * refers to it share the constant.
 */
const ADVERTISING = 'Which advertising is in place?'
const FILLED = 'Is the shelf filled?'
const FACINGS = 'How many facings do we have?'
const POSITION = 'Where do our products stand?'
const PRICED = 'Does everything carry its price?'
const JOINS = 'Does the customer join the winter promotion?'
const COMMITS = 'Does the customer commit to the autumn products?'
const [WHICH_COMPETITOR, WHICH_PRICE] = ['Which competitor?', 'At what price?']
const [CHEESE_GUIDE, DISPLAY_FILM] = [90_003, 90_102]

const questions: Question[] = [
  { activity: NOTE, answer: INFORMATION, text: 'The winter price list is valid from Monday on: leave a copy.' },
  { activity: STORE_CHECK, answer: INFORMATION, text: 'Greet the manager before you start.' },
  { activity: STORE_CHECK, answer: YES_NO, text: FILLED },
  { activity: STORE_CHECK, answer: NUMBER, text: FACINGS, after: [FILLED, 1] },
  { activity: STORE_CHECK, answer: NO_YES, text: PRICED },
  { activity: STORE_CHECK, answer: TEXT, text: 'Which prices are missing?', after: [PRICED, 0] },
  { activity: STORE_CHECK, answer: ONE_OPTION, text: POSITION, proposesLast: true },
  { activity: STORE_CHECK, answer: OPTIONS, text: ADVERTISING },
  { activity: STORE_CHECK, answer: DECIMAL, text: 'Temperature of the cooler' },
  { activity: STORE_CHECK, answer: DOCUMENT, text: 'Cheese guide', file: CHEESE_GUIDE },
  { activity: STORE_CHECK, answer: FILM, text: 'How to build a display', file: DISPLAY_FILM },
  { activity: STORE_CHECK, answer: PHOTOS, text: 'Photo of the shelf' },
  { activity: STORE_CHECK, answer: COMMENT, text: 'What should we do better?' },
  { activity: STORE_CHECK, answer: SIGNATURE, text: 'Signature of the manager' },
  { activity: SATISFACTION, answer: YES_NO, text: 'Is the customer happy with our deliveries?' },
  { activity: SATISFACTION, answer: TEXT, text: 'Who answered?' },
  { activity: COMPETITOR, answer: TEXT, text: WHICH_COMPETITOR },
  { activity: COMPETITOR, answer: DECIMAL, text: WHICH_PRICE },
  { activity: LISTING, answer: YES_NO, text: JOINS },
  { activity: LISTING, answer: NUMBER, text: 'How many displays?', after: [JOINS, 1] },
  { activity: COMMITMENT, answer: NO_YES, text: COMMITS },
  { activity: COMMITMENT, answer: TEXT, text: 'Why not?', after: [COMMITS, 0] },
]
/**
 * Gives the cActivityDetailId of a question: FILLED stands third, so it is 3. Of two equal texts
 * the first wins. An unknown text gives 0, which questionLines also writes for a question without
 * a parent, so a wrong key raises no error.
 */
const idOf = (text: string) => questions.findIndex((question) => question.text === text) + 1
/** Auditors look at their answers again. */
export const SHELF_QUESTION = idOf(FILLED)
export const ADVERTISING_QUESTION = idOf(ADVERTISING)

export const questionLines = questions.map(({ activity, answer, text, after, file, proposesLast }, index) => ({
  cActivityDetailId: index + 1, cActivityId: activity, cActivityLegendId: answer, cItemId: file ?? 0,
  lineNumber: questions.slice(0, index + 1).filter((question) => question.activity === activity).length, details: text,
  parentId: after ? idOf(after[0]) : 0, parentResult: after?.[1] ?? 0, cOperatorId: after ? 1 : 0,
  autoFill: proposesLast ? 1 : 0, autoFillType: proposesLast ? 1 : 0, isNew: 0, active: 1,
}))

/**
 * Each legend here has the same number as its type. visitRows appends the reasons of the custom
 * scan, whose numbers from 101 on stay clear of the 13 kinds and 8 options.
 */
export const answerRows: Rows = {
  cActivityLegend: answers.map(([name, minValue, maxValue], index) => ({
    cActivityLegendId: index + 1,
    cActivityLegendTypeId: index + 1,
    name,
    minValue,
    maxValue,
    active: 1,
  })),
  cActivityLegendXref: options.map(([cActivityLegendId, name], index) => ({
    cActivityLegendXrefId: index + 1,
    cActivityLegendId,
    name,
    active: 1,
  })),
}

const positions = options.flatMap(([kind, name]) => (kind === ONE_OPTION ? [String(name)] : []))
const competitors = ['Alpenmolkerei', 'Bergkäserei Huber', 'Dolce Vita Import', 'Seeland Mühle']

/** Beyond the numbers that new results get. */
const FIRST_EARLIER_RESULT = 1_000_000

/** What the last visits found, question by question; the newest answer is H1. */
export function answerHistory(customers: Account[]): Rows[string] {
  const { choose, pick, some } = dice(97)
  const visited = some(customers.slice(0, 5000), 0.4)
  const number = (most: number) => {
    const value = choose(1, most)
    return { resultValue: value, resultValueDisplay: String(value) }
  }
  // Free text has no number of its own, so the value is a plain 1 and the words go into miscValue2
  // and the display.
  const typed = (text: string) => ({ resultValue: 1, miscValue2: text, resultValueDisplay: text })
  const asked: [activity: number, question: string, answer: () => Record<string, Value>][] = [
    [STORE_CHECK, FILLED, () => ({ resultValue: 1, resultValueDisplay: 'Yes' })],
    [STORE_CHECK, FACINGS, () => number(12)],
    [STORE_CHECK, POSITION, () => {
      const resultValue = choose(1, positions.length)
      return { resultValue, resultValueDisplay: positions[resultValue - 1] }
    }],
    [COMPETITOR, WHICH_COMPETITOR, () => typed(pick(competitors))],
    [COMPETITOR, WHICH_PRICE, () => typed((choose(80, 400) / 100).toFixed(2))],
  ]
  // Adds the place in the history to each name: resultValue becomes resultValueH1 for n = 1.
  const slot = (n: number, answer: Record<string, Value>) =>
    Object.fromEntries(Object.entries(answer).map(([name, value]) => [`${name}H${n}`, value]))
  return visited
    .flatMap(({ cAccountId }, visit) =>
      asked.map(([cActivityId, question, answer]) => {
        // Each visited customer takes a block of 20 numbers, the older result in the lower half.
        // For the first customer the store check gets 1,000,012 and 1,000,022, for the second
        // 1,000,032 and 1,000,042. This stays unique only for activity numbers below 10. Questions
        // of one activity share the result.
        const result = FIRST_EARLIER_RESULT + (visit * 2 + 1) * 10 + cActivityId
        return {
          cAccountId,
          cActivityId,
          cActivityDetailId: idOf(question),
          cActivityResultIdH1: result + 10,
          cActivityResultIdH2: result,
          ...slot(1, answer()),
          ...slot(2, answer()),
        }
      }),
    )
    .map((row, index) => ({ cActivityResultDetailHistoryId: index + 1, ...row }))
}
