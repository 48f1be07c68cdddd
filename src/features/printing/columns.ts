import { wrapString } from '../../framework/values'

/** Text for a printer that has 69 characters in a line. */

const WIDTH = 69
export const END = '\r\n'
export const dashes = '-'.repeat(WIDTH)

export const centred = (text: string): string => ' '.repeat(Math.max(0, Math.floor((WIDTH - text.length) / 2))) + text

/** The text behind what stands there, to end at a column. A long one pushes what follows to the right. */
export const endingAt = (line: string, column: number, text: string): string =>
  text ? line + text.padStart(column - line.length) : line

/** A label and its value beside what stands on the left. */
export const labelled = (left: string, label: string, value: string, lastColumn = WIDTH): string =>
  endingAt(endingAt(left, 55, label), lastColumn, value)

/** A notice, at the full width of the paper. */
export function noticeLines(notice: string): string[] {
  const text = notice.replace(END, ' ')
  return text ? wrapString(text, WIDTH) : []
}

export const linesOf = (lines: string[]): string => lines.map((line) => line + END).join('')
