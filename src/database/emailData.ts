import { command, registerCommands, type CommandsOf } from '../framework/commands'
import { database, type QueryResult } from '../framework/dataAccess'

/** In the order of their list: the database sorts them faster than the page. */
async function searchContactseMailsBCF(): Promise<QueryResult> {
  return database.getData("SELECT name, email, contact FROM cAccount WHERE email <> '' ORDER BY contact, name")
}

interface EMailChoice {
  Id: number
  /** The address. */
  code: string
  /** Two lines: contact and company, then the address. */
  name: string
}

/** A company has tens of thousands of customers: its rows are read as they are, without an object for each. */
function searchContactseMailsVCF([found]: [QueryResult]): EMailChoice[] {
  const choices: EMailChoice[] = []
  for (const [Id, [name, address, contact]] of found.rows.entries()) {
    const email = String(address)
    if (email.indexOf('@') < 1) continue
    const person = contact && String(contact).length > 3 ? `${contact} - ` : ''
    choices.push({ Id, code: email, name: `${person}${name ?? ''}\n${email}` })
  }
  return choices
}

const emailCommands = registerCommands({
  searchContactseMails: command([searchContactseMailsBCF], searchContactseMailsVCF),
})

declare module '../framework/commands' { interface Commands extends CommandsOf<typeof emailCommands> {} }
