import { config } from '../../config'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'

/** Who writes the document, at its head. */
export interface Company {
  name: string
  /** One line, or two when it is long. */
  address: string[]
  /** A line, or none. */
  phone: string[]
  extraLines: string[]
}

const LONGEST_ADDRESS = 40
/** It begins with this word in every company's address. */
const PHONE = 'Tel:'

/** The first part stands alone. */
function addressLines(address: string, glue: string): string[] {
  if (address.length <= LONGEST_ADDRESS) return [address]
  const [first, ...rest] = address.split(',').map((part) => part.trim())
  return rest.length ? [first, rest.filter(Boolean).join(glue)] : [first]
}

/** `glue` joins the parts of an address that go on the second line. */
export function companyOf(form?: number, glue = ', '): Company {
  const { company, address, hasPhone } = (form && config.printing.forms[form]) || {
    company: GetSetting('Company'),
    address: GetSetting('Address'),
    hasPhone: true,
  }
  const [place, phone = ''] = hasPhone ? address.split(PHONE) : [address]
  return {
    name: company,
    address: addressLines(place.trim(), glue),
    phone: hasPhone ? [Lang.trans('Tel:') + phone] : [],
    extraLines: iZOR.printExtraAddressLines() ? config.printing.extraAddressLines : [],
  }
}

export const logoOf = (form?: number): string =>
  GetSetting(form && config.printing.forms[form]?.usesSecondLogo ? 'printerLogo2' : 'printerLogo')
