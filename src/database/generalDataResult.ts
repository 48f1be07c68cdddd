import type { QueryResult } from '../framework/dataAccess'

/** For commands whose caller only needs to know that they are done. */
export const doneVCF = (): void => {}

export const insertedIdVCF = ([saved]: [QueryResult]): number | null => saved.insertedID

interface StoredImage {
  cImageId: number
  /** As a data URL. */
  image: string
}

export const getImageByPkIdVCF = ([found]: [QueryResult]): StoredImage | undefined => found.records<StoredImage>().at(0)

interface EMailChoice {
  Id: number
  /** The address. */
  code: string
  /** Two lines: contact and company, then the address. */
  name: string
}

/** A company has tens of thousands of customers: its rows are read as they are, without an object for each. */
export function searchContactseMailsVCF([found]: [QueryResult]): EMailChoice[] {
  const choices: EMailChoice[] = []
  for (const [Id, [name, address, contact]] of found.rows.entries()) {
    const email = String(address)
    if (email.indexOf('@') < 1) continue
    const person = contact && String(contact).length > 3 ? `${contact} - ` : ''
    choices.push({ Id, code: email, name: `${person}${name ?? ''}\n${email}` })
  }
  return choices
}
