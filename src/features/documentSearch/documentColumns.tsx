/*
 * Lays out the list of found documents: its columns, their headings and widths, and the field of a
 * row that fills each. `documentColumns` suits headings and shown columns to the kind of list,
 * while small helpers pick the value for a row. Cells print amounts and dates as they come,
 * without formatting them.
 */
import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { Lang } from '../../lang/lang'
import { Badge, type Column } from '../../ui'
import { referenceOf } from '../documents/documentTitle'
import { documentType } from '../documents/documentTypes'

/**
 * `accountrefNumber` is spelled as the search query names it; `getOrder` spells it with a capital
 * R.
 */
export const accountOf = ({ accountrefNumber, cAccountId }: Search) =>
  (iZOR.showRefNumber() ? accountrefNumber : cAccountId)

/** An invoice is known by its own number. */
export const numberOf = (found: Search) =>
  (found.OrderTypeId === documentType.invoice ? referenceOf(found) : found.OrderReqId)

/**
 * The search delivers the status already translated, so it is compared with the translated word.
 * Without a status there is no badge.
 */
const statusOf = ({ status }: Search) =>
  status && <Badge tone={status === Lang.trans('Sent') ? 'green' : 'yellow'}>{status}</Badge>

interface Kind {
  /** The office's purchase orders, instead of what this device holds. */
  isRemote: boolean
  hasPayments: boolean
}

export function documentColumns({ isRemote, hasPayments }: Kind): Column<Search>[] {
  // `isRemote` goes first: `hasPayments` counts only for documents on the device.
  const numberHeading = Lang.trans(isRemote ? 'PO#' : hasPayments ? 'PaymentNo' : 'ordReqNo')
  return [
    { heading: Lang.trans('AccountNo'), cell: accountOf, width: '4.5rem', phone: 2, phoneText: '[{}]' },
    {
      heading: Lang.trans(isRemote ? 'Vendor' : 'Customer'), cell: ({ CompanyName }) => CompanyName,
      width: '1fr', phone: 1, isStrong: true,
    },
    { heading: numberHeading, cell: numberOf, width: '6.25rem', phone: 2, phoneText: '# {}' },
    {
      heading: Lang.trans('#Lines'), cell: ({ totalLines }) => totalLines,
      width: '2.75rem', phone: 3, phoneText: `${Lang.label('#Lines')} {}`, isShown: !isRemote,
    },
    { heading: Lang.trans('Status'), cell: statusOf, width: '5.625rem', phone: 3, isShown: !isRemote },
    {
      heading: Lang.trans('Date1'), cell: ({ OrderReqDate }) => OrderReqDate,
      width: '5.875rem', phone: 3, isAtEnd: true,
    },
    {
      heading: Lang.trans('Total'), cell: ({ totalAmount }) => totalAmount,
      width: '7rem', phone: 2, isStrong: true, isAtEnd: true,
    },
  ]
}
