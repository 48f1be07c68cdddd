/*
 * Turns one row of a special into text to read, with every line closed by a newline so that the
 * texts of several specials can be joined directly. The calculation type picks the phrase and how
 * each of the two amounts is written. The expiry follows when there is an end date, and the full
 * text adds the reference number and the note.
 */
import { formatDate, formatMoney } from '../../database/formats'
import { fill } from '../../framework/values'
import { Lang, type Phrase, withColon } from '../../lang/lang'

/** A promotion with its item. */
export interface SpecialRow {
  cItemSpecialId: number
  cItemId: number
  cCalculationTypeId: number
  name: string | null
  amount: number | null
  miscAmount: number | null
  endDate: string | null
  refNumber: string | null
  note: string | null
  listPrice: number | null
  itemCode: string | null
  itemName: string | null
}

type Amount = (value: number | null) => string
const money: Amount = (value) => formatMoney(value)
/**
 * Drops the fraction, so 12.7 gives "12"; null gives "0", as `Number(null)` is 0.
 */
const whole: Amount = (value) => String(Math.floor(Number(value)))
const asIs: Amount = (value) => String(value ?? 0)

/** Each kind of special: its phrase, and how the amounts in it are written. */
const wordings: Record<number, [phrase: Phrase, amount: Amount, miscAmount: Amount]> = {
  1: ['prc_discount', money, asIs],
  2: ['percent_off', whole, asIs],
  3: ['buyx_getx', asIs, asIs],
  4: ['buyx_getat', asIs, money],
  5: ['buyx_getdisc', asIs, whole],
}
const NAMED_DISCOUNT = 6

/**
 * A type outside the table gives an empty string, which still takes up a line in both texts.
 */
function offer({ cCalculationTypeId, name, amount, miscAmount }: SpecialRow): string {
  if (cCalculationTypeId === NAMED_DISCOUNT) return `${withColon(name ?? '')} ${money(amount)}`
  if (!(cCalculationTypeId in wordings)) return ''
  const [phrase, first, second] = wordings[cCalculationTypeId]
  return fill(Lang.trans(phrase).replace('XX', '{}'), first(amount), second(miscAmount))
}

/**
 * A list of one line or none, to be spread. The slice keeps the date of "2024-05-31 00:00:00" and
 * drops the time.
 */
const expiry = ({ endDate }: SpecialRow): string[] =>
  (endDate ? [`${Lang.trans('Expires')} ${formatDate(endDate.slice(0, 10))}`] : [])

/** What an offer is, and until when. */
export const shortText = (special: SpecialRow): string => [offer(special), ...expiry(special), ''].join('\n')

export function fullText(special: SpecialRow): string {
  const { refNumber, note } = special
  const lines = [offer(special), ...expiry(special)]
  if (refNumber) lines.push(`${Lang.label('Ship_Date')} ${refNumber}`)
  if (note) lines.push(note.replace(/\r\n?/g, '\n'))
  return [...lines, ''].join('\n')
}
