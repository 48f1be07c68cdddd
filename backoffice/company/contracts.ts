/*
 * Supplies everything for lending coolers under contract: the questions of two activities, the PDF
 * form, the places where answers are written on it, and the rows that tie these to customers. The
 * text of the form is the common ground, since contractFile prints its lines and lineOf finds the
 * height of each field from the same arrays. contractRows then links its tables by position, so
 * the index of a field, or of a signed customer, becomes the number that other rows refer to. The
 * signed copies that it names are the ones that contractFile can draw.
 */
import { pdf } from '../pictures'
import { day, type Account, type Rows, type Value } from './rows'

/** Coolers on loan: the contract, an amendment for more of them, and the customers who have signed. */

const [COOLER, MORE_COOLERS] = [9, 91]
/** Folder of a company's forms, and the one of signed contracts. */
export const [SIGNED, FORMS] = [1, 7]

const [CONTRACT_TYPE, GENERAL] = [9, 1]
/**
 * The ways to answer a question, as cActivityLegendId holds them.
 */
const [NUMBER, TEXT, DOCUMENT, NO_YES] = [3, 5, 10, 2]

/**
 * The signed copies take the numbers right after this one, 90202 and 90203, so those must stay
 * free.
 */
const FORM = 90_201
/** The form of an amendment is the signed contract. */
const SIGNED_CONTRACT = -1

/**
 * The fields of the form refer to these by cActivityDetailId. The order within an activity becomes
 * the order of its lines.
 */
const questions = [
  {
    cActivityDetailId: 900_001,
    cActivityId: COOLER,
    cActivityLegendId: DOCUMENT,
    cItemId: FORM,
    details: 'Cooler on loan',
  },
  { cActivityDetailId: 900_002, cActivityId: COOLER, cActivityLegendId: TEXT, details: 'Who signs?' },
  { cActivityDetailId: 900_003, cActivityId: COOLER, cActivityLegendId: NUMBER, details: 'How many coolers?' },
  { cActivityDetailId: 900_004, cActivityId: COOLER, cActivityLegendId: NO_YES, details: 'Is a deposit paid?' },
  {
    cActivityDetailId: 900_011,
    cActivityId: MORE_COOLERS,
    cActivityLegendId: DOCUMENT,
    cItemId: SIGNED_CONTRACT,
    details: 'More coolers on loan',
  },
  {
    cActivityDetailId: 900_012,
    cActivityId: MORE_COOLERS,
    cActivityLegendId: NUMBER,
    details: 'How many more coolers?',
  },
]
/**
 * Counts the questions of the same activity up to and including this one, so each activity starts
 * at 1: the fourth entry gets 4, the fifth, which opens the amendment, gets 1.
 */
const lineNumberOf = (index: number) =>
  questions.slice(0, index + 1).filter(({ cActivityId }) => cActivityId === questions[index].cActivityId).length

/**
 * Fields find their line by its exact text. A line reworded here but not in fieldsOf is no longer
 * found, and its field lands at 64, above the first line. An added line moves all fields below it
 * by 16.
 */
const contractPage = [
  'Contract no.',
  'Date',
  '',
  'We lend to',
  'Customer',
  'Address',
  'Place',
  '',
  'Coolers',
  'Deposit paid',
  '',
  '1. The coolers remain our property. They hold our dairy products only.',
  '2. The customer keeps them clean and lets nobody but us repair them.',
  '3. We take them back when the contract ends, and return the deposit.',
  '4. Either side can end the contract with three months of notice.',
  '',
  '',
  '',
  'Remarks',
  '',
  'Signed by',
  'Signature',
]
/**
 * The contract has 22 lines, so 22 empty ones fill it up and the amendment begins the second page,
 * as fieldsOf expects. The contract cannot grow past this number: the count of filler lines would
 * be negative, and Array would throw.
 */
const LINES_A_PAGE = 44
const amendmentPage = ['More coolers on loan', '', 'Amends contract no.', 'Date', 'Further coolers', '', 'Signature']

const blank = [...contractPage, ...Array<string>(LINES_A_PAGE - contractPage.length).fill(''), ...amendmentPage]

/** Where a line of the form stands, from the top of its page. */
const lineOf = (text: string, lines: string[]) => 80 + 16 * lines.indexOf(text)

/** The form, or a copy that a customer has signed: its name ends with the contract's number. */
export function contractFile(name: string, title: string) {
  // cooler-contract.pdf matches without a number and is the empty form; cooler-contract-2001.pdf
  // gives 2001. With other names both stay undefined, and the caller gets no file.
  const [isContract, number] = /^cooler-contract(?:-(\d+))?\.pdf$/.exec(name) ?? []
  if (!isContract) return undefined
  // The keys must equal whole lines of the form. For 2001 the first line becomes 'Contract no.:
  // CC-2001', while the amendment's own line for the number has another text and stays open.
  const written: Record<string, string> = number
    ? { 'Contract no.': `CC-${number}`, Customer: title, Coolers: '2' }
    : {}
  return pdf(
    'Cooler on Loan',
    blank.map((line) => (written[line] ? `${line}:  ${written[line]}` : line)),
  )
}

/**
 * These numbers are also the ids of the rows in cContractFieldType.
 */
const [ACCOUNT, ANSWER, FORMATTED, EMPTY, COMPUTED, SIGNATURE, CONFIRMATION] = [1, 2, 3, 4, 5, 6, 7]

/** A field of a form, the line that it stands on, and the question that fills it. */
interface Field {
  type: number
  name: string
  /**
   * Has to be a line of the same page, letter for letter.
   */
  line: string
  /**
   * What it means depends on the type: a property of the customer, an expression to compute, or
   * the sentence to confirm.
   */
  source1?: string
  formatfn?: string
  /**
   * A cActivityDetailId from questions; 0 is stored where no question fills the field.
   */
  question?: number
  /**
   * Only the signatures set it; others are as high as one line.
   */
  height?: number
}
/**
 * The keys are the contract numbers of cContract. Each entry carries its own lines because texts
 * such as Date stand on both pages, at 96 on the first and 128 on the second.
 */
const fieldsOf: Record<number, { page: number; lines: string[]; fields: Field[] }> = {
  1: {
    page: 1,
    lines: contractPage,
    fields: [
      { type: COMPUTED, name: 'Contract number', line: 'Contract no.', source1: 'getContractNumber()' },
      { type: COMPUTED, name: 'Date', line: 'Date', source1: 'getDateFormat("d.m.Y")' },
      { type: ACCOUNT, name: 'Customer', line: 'Customer', source1: 'name' },
      { type: ACCOUNT, name: 'Address', line: 'Address', source1: 'address' },
      { type: ACCOUNT, name: 'Place', line: 'Place', source1: 'city' },
      { type: ACCOUNT, name: 'Signed by', line: 'Signed by', source1: 'contact', question: 900_002 },
      { type: ANSWER, name: 'Coolers', line: 'Coolers', question: 900_003 },
      {
        type: FORMATTED,
        name: 'Deposit',
        line: 'Deposit paid',
        formatfn: 'convertBoolToX(tmpVal, 1)',
        question: 900_004,
      },
      { type: EMPTY, name: 'Remarks', line: 'Remarks' },
      { type: CONFIRMATION, name: 'Conditions', line: '', source1: 'I have read the conditions.' },
      { type: SIGNATURE, name: 'Signature of the customer', line: 'Signature', height: 70 },
    ],
  },
  2: {
    page: 2,
    lines: amendmentPage,
    fields: [
      { type: COMPUTED, name: 'Contract number', line: 'Amends contract no.', source1: 'getContractNumber()' },
      { type: COMPUTED, name: 'Date', line: 'Date', source1: 'getDateFormat("d.m.Y")' },
      { type: ANSWER, name: 'Further coolers', line: 'Further coolers', question: 900_012 },
      { type: SIGNATURE, name: 'Signature of the customer', line: 'Signature', height: 70 },
    ],
  },
}
/**
 * One list for both contracts, so that a field has the same index in cContractField and
 * cContractData. The first contract takes 1 to 11, the amendment 12 to 15.
 */
const placed = Object.entries(fieldsOf).flatMap(([contract, { page, lines, fields }]) =>
  fields.map((field) => ({ ...field, contract: Number(contract), page, top: lineOf(field.line, lines) })),
)

/**
 * HEIGHT equals the distance between two lines, so fields on neighbouring lines touch but do not
 * overlap.
 */
const [LEFT, WIDTH, HEIGHT, LETTERS] = [190, 300, 16, 11]
/**
 * The confirmation has no text of its own to look up, and an empty line would be found at the
 * first gap, at 112. This puts it at 336, in the middle of the three empty lines below the
 * conditions.
 */
const CONDITIONS = 80 + 16 * 16

/** Every so many customers can have coolers; the first of them have. */
const EVERY = 3
const HAVE_COOLERS = 2
/** Each user has free numbers of their own: two of them would give the same one to two customers. */
const [NUMBERS, USERS] = [200, 5]

export function contractRows(customers: Account[]): Rows {
  // Takes indexes 0, 3, 6 and so on from the first 5000 customers, 1667 at most.
  const offered = customers.slice(0, 5000).filter((_, index) => index % EVERY === 0)
  // The position in this list ties a customer to a contract number, a file and the file's name:
  // the first has CC-2001, file 90202 and cooler-contract-2001.pdf.
  const signed = offered.slice(0, HAVE_COOLERS)
  const activity = (cActivityId: number, name: string, sortId: number): Record<string, Value> => ({
    cActivityId,
    cActivityTypeId: CONTRACT_TYPE,
    cActivityGroupId: GENERAL,
    frequency: 0,
    name,
    required: 0,
    assignToAll: 0,
    sortId,
    active: 1,
  })
  // Must fit the pattern in contractFile and count from 2001 like cContractNumber, or the copy
  // would show another number than the rows.
  const nameOf = (index: number) => `cooler-contract-${2001 + index}.pdf`
  // Each offered customer gets two ids in cActivityAccount, 900001 and 900002 for the first,
  // 900003 and 900004 for the next. Numbers in use belong to user 0; the free ones go round the
  // users, so with two signed contracts CC-2003 is for user 1, CC-2007 for user 5 and CC-2008 for
  // user 1 again. In cActivityDetail the defaults stand before the question, so that a document
  // question keeps its own cItemId.
  return {
    cActivity: [activity(COOLER, 'Cooler Contract', 90), activity(MORE_COOLERS, 'More Coolers', 91)],
    cActivityDetail: questions.map((question, index) => ({
      cItemId: 0,
      parentId: 0,
      parentResult: 0,
      cOperatorId: 0,
      autoFill: 0,
      autoFillType: 0,
      isNew: 0,
      active: 1,
      ...question,
      lineNumber: lineNumberOf(index),
    })),
    cActivityAccount: offered.flatMap(({ cAccountId }, index) =>
      [COOLER, MORE_COOLERS].map((cActivityId, of) => [900_001 + 2 * index + of, cActivityId, cAccountId, 1]),
    ),
    cContract: [
      [1, 'Cooler on loan', 1, COOLER, 'A cooler on loan for customers who sell our dairy products', 0],
      [2, 'More coolers', 1, MORE_COOLERS, 'Adds coolers to the contract', 1],
    ],
    cContractNumber: Array.from({ length: NUMBERS }, (_, index) => [
      index + 1,
      1,
      `CC-${2001 + index}`,
      ...(index < signed.length ? [0, 0] : [1, 1 + ((index - signed.length) % USERS)]),
    ]),
    cContractFieldType: [
      [ACCOUNT, 'Customer', 1],
      [ANSWER, 'Answer', 1],
      [FORMATTED, 'Formatted answer', 1],
      [EMPTY, 'Empty', 1],
      [COMPUTED, 'Computed', 1],
      [SIGNATURE, 'Signature', 1],
      [CONFIRMATION, 'Confirmation', 1],
    ],
    cContractField: placed.map(({ type, name, source1 = '', formatfn = '' }, index) => ({
      cContractFieldId: index + 1,
      name,
      active: 1,
      cContractFieldTypeId: type,
      source1,
      formatfn,
      required: type === SIGNATURE ? 1 : 0,
    })),
    cContractData: placed.map(({ type, contract, page, top, question = 0, height = HEIGHT }, index) => [
      index + 1,
      contract,
      index + 1,
      question,
      0,
      page,
      LEFT,
      type === CONFIRMATION ? CONDITIONS : top,
      WIDTH,
      height,
      LETTERS,
      1,
    ]),
    cContractFileXref: signed.map(({ cAccountId }, index) => [
      index + 1,
      1,
      cAccountId,
      index + 1,
      FORM + 1 + index,
      1,
    ]),
    cFile: [
      {
        cFileId: FORM,
        cFileTypeId: FORMS,
        cAccountId: 0,
        title: 'Cooler Contract',
        nameFile: 'cooler-contract.pdf',
        active: 1,
      },
      ...signed.map(({ cAccountId, name }, index) => ({
        cFileId: FORM + 1 + index,
        cFileTypeId: SIGNED,
        cAccountId,
        title: String(name),
        nameFile: nameOf(index),
        note: `Signed on ${day(200)}`,
        active: 1,
      })),
    ],
  }
}
