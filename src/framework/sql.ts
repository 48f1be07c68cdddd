export type SqlValue = string | number | null

export interface Sql {
  text: string
  values: SqlValue[]
}

/** What a template may hold: values are bound, other pieces of SQL become part of the text. */
export type SqlPart = SqlValue | boolean | undefined | Sql

const isSql = (part: SqlPart): part is Sql => typeof part === 'object' && part !== null

/** A value as the database takes it. */
export const bindable = (value: Exclude<SqlPart, Sql>): SqlValue =>
  value === undefined ? null : typeof value === 'boolean' ? Number(value) : value

/** sql`SELECT name FROM cAccount WHERE cAccountId = ${id}`: outside values never reach the text. */
export function sql(strings: TemplateStringsArray, ...parts: SqlPart[]): Sql {
  let text = strings[0]
  const values: SqlValue[] = []
  parts.forEach((part, index) => {
    if (isSql(part)) {
      text += part.text
      values.push(...part.values)
    } else {
      text += '?'
      values.push(bindable(part))
    }
    text += strings[index + 1]
  })
  return { text, values }
}

/** A piece of SQL from the program's own text: a table's or column's name, an order. Never outside text. */
export const raw = (text: string): Sql => ({ text, values: [] })

export const joinSql = (pieces: Sql[], separator = ', '): Sql => ({
  text: pieces.map((piece) => piece.text).join(separator),
  values: pieces.flatMap((piece) => piece.values),
})

/** sql`… WHERE cAccountId IN (${list(ids)})` */
export const list = (values: SqlValue[]): Sql => ({ text: values.map(() => '?').join(', '), values })
