/*
 * Keeps the mails that users send through the office in a table, and shows them again on a page
 * for people. keepMail reads the fields and the attachment, checks the recipients and stores one
 * row; mailPage lists the rows with links that attachment answers. The address in such a link
 * carries the mail's number first and the file's name after it, and only the number is read back.
 */
import type { Database } from 'node-sqlite3-wasm'
import { fileIn, type Body } from './fileIn'
import { insertRow } from './insertRow'
import { BadRequest, escape, reply, type Keys } from './protocol'
import type { User } from './users'

/** What users asked the office to send. Nothing leaves the sample office. */
export const createMailTable = `CREATE TABLE mail (
  mailId INTEGER PRIMARY KEY, userId INTEGER NOT NULL, sentAt TEXT NOT NULL, sender TEXT NOT NULL,
  recipients TEXT NOT NULL,
  subject TEXT NOT NULL, body TEXT NOT NULL, fileName TEXT NOT NULL, file BLOB)`

async function attachmentOf(body: Body): Promise<Uint8Array | null> {
  if (!body.type.startsWith('multipart/form-data')) return null
  const file = await fileIn(body)
  // An upload that broke off ends here, before anything is stored.
  if (!file) throw new BadRequest('No file, or not all of it')
  return new Uint8Array(await file.arrayBuffer())
}

export async function keepMail(db: Database, { userId }: User, keys: Keys, body: Body): Promise<string> {
  const [sender, recipients, subject, text] = ['from', 'to', 'subject', 'body'].map((name) => keys.get(name) ?? '')
  const file = await attachmentOf(body)
  if (!recipients.split(/[;,]/).every((address) => /^\S+@\S+$/.test(address))) {
    return reply({ Result: [{ Id: 0, msg: `Unknown address: ${recipients}` }] })
  }
  insertRow(db, 'mail', {
    userId, sentAt: new Date().toISOString(), sender, recipients, subject, body: text,
    fileName: keys.get('fileName') ?? '', file,
  })
  return reply({ Result: [{ Id: 1, msg: 'Sent' }] })
}

export const ATTACHMENT = '/office/attachment/'

/** By the number that the address ends with. */
export function attachment(db: Database, path: string): { type: string; content: Buffer } {
  // parseInt stops at the slash: "12/offer.pdf" gives 12. Without a leading number it becomes 0.
  const row =
    db.get('SELECT file FROM mail WHERE mailId = ?', [Number.parseInt(path.slice(ATTACHMENT.length), 10) || 0])
  if (!row?.file) throw new BadRequest('No such attachment', 404)
  return { type: 'application/octet-stream', content: Buffer.from(row.file as Uint8Array) }
}

/** The mails, the newest first. */
export function mailPage(db: Database): string {
  const rows = db.all(`SELECT mailId, sentAt, sender, recipients, subject, body, fileName, username
    FROM mail JOIN officeUser USING (userId) ORDER BY mailId DESC LIMIT 100`)
  const list = rows.map((row) => {
    const text = (name: string): string => escape(String(row[name]))
    const [sender, recipients, subject, body, file, user] =
      ['sender', 'recipients', 'subject', 'body', 'fileName', 'username'].map(text)
    const address = `${ATTACHMENT}${row.mailId}/${encodeURIComponent(String(row.fileName))}`
    // Without a file name this is empty text, and the row drops out of the table.
    const link = file && `<tr><th>Attachment</th><td><a href="${address}">${file}</a></td></tr>`
    const time = new Date(String(row.sentAt)).toLocaleString('sv')
    return `<details><summary><b>Mail</b> ${subject || '(no subject)'}, ${user}, ${time}</summary>
      <table><tr><th>From</th><td>${sender}</td></tr><tr><th>To</th><td>${recipients}</td></tr>${link}
      <tr><th>Message</th><td>${body.replace(/\r\n?/g, '\n')}</td></tr></table></details>`
  })
  return list.join('\n')
}
