import type { Box, PlacedField } from './fieldMap'
import type { Ink } from './formInk'

/** What the signer adds to a filled form. */
export interface Signing {
  /** The form that it belongs to: nobody has signed other words. */
  fields: PlacedField[]
  /** By their fields: a text, or a drawing as a data URL. */
  entries: Record<number, string>
}

export const TICK = 'X'
/** In sizes of the letters. */
const TICK_WIDTH = 0.667
const GAP = 4

/** A tick stands before its text, unless that has a place of its own. */
export function tickBox({ label, text, x, y, width, height }: PlacedField): Box {
  return { x, y, width: text && !label ? Math.min(width, height) : width, height }
}

function textBox(field: PlacedField): Box {
  if (field.label) return field.label
  const taken = field.kind === 'confirm' ? tickBox(field).width + GAP : 0
  return { x: field.x + taken, y: field.y, width: field.width - taken, height: field.height }
}

/** Fields that wait for the signer. */
export const isOpen = ({ kind, text }: PlacedField): boolean => kind !== 'text' || !text

/** What stands on the form before anybody signs. Buttons are for the screen only. */
export const printedInks = (fields: readonly PlacedField[]): Ink[] =>
  fields
    .filter(({ kind, text }) => text && (kind === 'text' || kind === 'confirm'))
    .map((field) => ({ ...textBox(field), page: field.page, fontSize: field.fontSize, text: field.text }))

function enteredInk(field: PlacedField, entry: string): Ink {
  const { kind, page, fontSize } = field
  if (kind === 'sign') return { ...textBox(field), page, fontSize, drawing: entry }
  if (kind !== 'confirm') return { ...textBox(field), page, fontSize, text: entry }
  const box = tickBox(field)
  const size = Math.min(fontSize || box.height, box.height)
  return { ...box, x: box.x + (box.width - size * TICK_WIDTH) / 2, page, fontSize: size, text: entry }
}

export const enteredInks = ({ fields, entries }: Signing): Ink[] =>
  fields.flatMap((field) => (entries[field.id] ? [enteredInk(field, entries[field.id])] : []))

export const firstMissing = ({ fields, entries }: Signing): PlacedField | undefined =>
  fields.find(({ isRequired, id }) => isRequired && !entries[id])
