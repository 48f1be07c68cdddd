import { createStore } from 'solid-js/store'
import type { Contact } from '../../../database/models'
import type { OpenActivity } from '../openActivity'
import { committedOf, isOfferedBy, type CommitmentLine, type CommitmentNotes, type Offer } from './commitment'

/**
 * What a customer commits to is one list of lines, whoever sells them. The recap is written with the save, since the
 * terms may change before the synchronisation, and goes out once: from the menu, or as soon as the office has the
 * result.
 */

export type CommitmentTab = 'survey' | 'misc' | 'summary'

/** All that the screen knows of the open commitment. */
export interface OpenCommitment extends OpenActivity {
  customer?: Contact
  offers: Offer[]
  /** The products of every vendor. What is offered and what was taken are views of them. */
  lines: CommitmentLine[]
  notes: CommitmentNotes
  /** The user wants the recap mailed; the address can be typed then. */
  sendsMail: boolean
  /** What the customer has signed, as a data URL; empty once a quantity has changed. */
  signature: string
  isChanged: boolean
  tab: CommitmentTab
  /** The offer on show. */
  offer?: Offer
}

export const [commitment, setCommitment] = createStore<OpenCommitment>({
  activity: {} as OpenActivity['activity'],
  cAccountStartEndTimeId: 0,
  isReadOnly: true,
  offers: [],
  lines: [],
  notes: { refNumber: '', recipients: '', memo: '', supplier: 0 },
  sendsMail: false,
  signature: '',
  isChanged: false,
  tab: 'survey',
})

/** Counts the user's changes: it tells whether somebody has gone on since. */
export const revision = { current: 0 }

function touch(): void {
  revision.current++
  setCommitment({ isChanged: true })
}

export const offeredLines = (): CommitmentLine[] => {
  const { offer, lines } = commitment
  return offer ? lines.filter((line) => isOfferedBy(line, offer)) : []
}

export const committedLines = (): CommitmentLine[] => committedOf(commitment.lines)

/** The customer takes so many of a product, and signs anew. */
export function commit(cActivityDetailId: number, quantity: number): void {
  if (commitment.isReadOnly) return
  setCommitment(
    'lines',
    (line) => line.cActivityDetailId === cActivityDetailId,
    ({ isCommitted }) => ({
      resultValue: quantity,
      resultValueDisplay: String(quantity),
      isCommitted: isCommitted || quantity > 0,
    }),
  )
  setCommitment({ signature: '' })
  touch()
}

/** What the keypad hands over for a line: emptied, it takes the quantity back. */
export function enter({ cActivityDetailId, resultValue }: CommitmentLine, entry: string): void {
  const quantity = Number(entry)
  // A calculation may have failed.
  if (Number.isFinite(quantity) && (entry || resultValue)) commit(cActivityDetailId, quantity)
}

export function note(notes: Partial<CommitmentNotes>): void {
  setCommitment('notes', notes)
  touch()
}

export function sign(signature: string): void {
  setCommitment({ signature })
  touch()
}
