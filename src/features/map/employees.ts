import { contactType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { GetSetting } from '../../database/settings'

type Row = Awaited<ReturnType<typeof iZOR.runDBScript>>[number]

/** A row of the map's list; its account is that of the customer whom the employee was with. */
function toContact(row: Row): Contact {
  const text = (name: string): string => String(row[name] ?? '')
  return {
    cContactTypeId: contactType.salesRep,
    parentId: text('cImpGPSDataId'),
    cContactId: Number(row.userId) || 0,
    contact: text('username'),
    lastVisit: text('gpsDate'),
    latitude: Number(row.latitude) || 0,
    longitude: Number(row.longitude) || 0,
    cAccountId: Number(row.cAccountId) || 0,
    customerId: text('customerId'),
    name: text('name'),
    address: text('address'),
    city: text('city'),
    state: text('state'),
    zipCode: text('zipCode'),
    distance: Number(row.distance) || -1,
    phone: '', fax: '', prevVisit: '', tax1Exempt: 0, tax2Exempt: 0, custom: [],
  }
}

/** Where the company's employees were last seen. */
export const employeePositions = async (): Promise<Contact[]> =>
  (await iZOR.runDBScript('spGetEmployeeLocation', [1, GetSetting('cContactId'), 1, ''])).map(toContact)
