import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Badge, type Column } from '../../ui'
import { documentType } from '../documents/documentTypes'

/** On a phone nothing stands over the values to say what they are. */
const onPhone = (value: unknown, labelled: string) => (device.isPhone && value ? labelled : String(value ?? ''))

function accountOf({ accountrefNumber, cAccountId }: Search) {
  const account = iZOR.showRefNumber() ? accountrefNumber : cAccountId
  return onPhone(account, `[${account}]`)
}

/** An invoice is known by its own number. */
function numberOf({ OrderTypeId, refNumber, OrderReqId }: Search) {
  const number = (OrderTypeId === documentType.invoice && refNumber) || OrderReqId
  return onPhone(number, `# ${number}`)
}

const statusOf = ({ status }: Search) =>
  status && <Badge tone={status === Lang.trans('Sent') ? 'green' : 'yellow'}>{status}</Badge>

interface Kind {
  /** The office's purchase orders, instead of what this device holds. */
  isRemote: boolean
  hasPayments: boolean
}

export function documentColumns({ isRemote, hasPayments }: Kind): Column<Search>[] {
  const numberHeading = isRemote ? 'PO#' : Lang.trans(hasPayments ? 'PaymentNo' : 'ordReqNo')
  return [
    { heading: Lang.trans('AccountNo'), cell: accountOf, width: '4.5rem', phone: 2 },
    {
      heading: Lang.trans(isRemote ? 'Vendor' : 'Customer'), cell: ({ CompanyName }) => CompanyName,
      width: '1fr', phone: 1, isStrong: true,
    },
    { heading: numberHeading, cell: numberOf, width: '6.25rem', phone: 2 },
    {
      heading: '#Lines', cell: ({ totalLines }) => onPhone(totalLines, `#Lines: ${totalLines}`),
      width: '2.75rem', phone: 3, isShown: !isRemote,
    },
    { heading: Lang.trans('Status'), cell: statusOf, width: '5.625rem', phone: 3, isShown: !isRemote },
    {
      heading: Lang.trans('Date1'), cell: ({ OrderReqDate }) => OrderReqDate,
      width: '5.875rem', phone: 3, isAtEnd: true,
    },
    {
      heading: Lang.trans('Total'), cell: ({ totalAmount }) => totalAmount,
      width: '5.375rem', phone: 2, isStrong: true, isAtEnd: true,
    },
  ]
}
