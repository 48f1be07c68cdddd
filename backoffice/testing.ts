import { downloads } from './downloads'
import type { SetDocument } from './protocol'

const values = { user: '1001', date: '1/1/2010', flag: '-1', accounts: '0', database: '1', edition: '1' }

/** A download as a device asks for it. */
export function downloadForm(kind: string, login: string, since = values.date): string {
  const { procedure, paged, namesDate = !procedure } = downloads[kind]
  const [name, ...params] = procedure ?? []
  return [
    `table=${kind}&${login}`,
    ...(namesDate ? [`SyncFlag=-1&lastSync=${since}`] : []),
    ...(name ? [`spName=${name}`] : []),
    ...(params.length ? [`params=${params.map((param) => (param === 'date' ? since : values[param])).join('|')}`] : []),
    ...(paged ? ['currentPage=1&pageSize=100000'] : []),
  ].join('&')
}

/** The documents of a reply: names and notes may hold the sign that parts them. */
export const readReply = (text: string): SetDocument[] =>
  text.split(/\^\|(?=\{"ResultSet")/).map((document) => (JSON.parse(document) as { ResultSet: SetDocument }).ResultSet)
