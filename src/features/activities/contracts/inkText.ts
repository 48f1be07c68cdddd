import type { Ink } from './formInk'

type WidthOf = (text: string, size: number) => number

/** In sizes of the letters. */
const [LINE, ASCENT] = [1.2, 0.95]
const SMALLEST = 5
const USUAL = 12

function wrapped(text: string, width: number, size: number, widthOf: WidthOf): string[] {
  const lines: string[] = []
  for (const paragraph of text.split('\n')) {
    let line = ''
    for (const word of paragraph.split(' ')) {
      const longer = line ? `${line} ${word}` : word
      if (line && widthOf(longer, size) > width) {
        lines.push(line)
        line = word
      } else line = longer
    }
    lines.push(line)
  }
  return lines
}

interface Printed {
  size: number
  /** Each with its distance from the top of the box to the line that it is written on. */
  lines: { text: string; baseline: number }[]
}

/** A text in its box. What is too long for it is written smaller: nothing of a contract may be missing. */
export function printed({ text = '', fontSize, width, height }: Ink, widthOf: WidthOf): Printed {
  let size = fontSize || USUAL
  let lines = wrapped(text, width, size, widthOf)
  const isTooLong = (): boolean =>
    (lines.length > 1 && lines.length * size * LINE > height) || lines.some((line) => widthOf(line, size) > width)
  while (size > SMALLEST && isTooLong()) lines = wrapped(text, width, (size -= 0.5), widthOf)
  const top = lines.length === 1 ? Math.max(height - size * LINE, 0) / 2 : 0
  return { size, lines: lines.map((line, index) => ({ text: line, baseline: top + size * (ASCENT + LINE * index) })) }
}

const SHARP = 4

/** The standard fonts of a PDF know western letters only. The device has all others. */
export function pictureOf(ink: Ink): string {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: ink.width * SHARP,
    height: ink.height * SHARP,
  })
  const pen = canvas.getContext('2d')!
  pen.scale(SHARP, SHARP)
  const choose = (size: number): void => {
    pen.font = `${size}px Helvetica, Arial, sans-serif`
  }
  const { lines, size } = printed(ink, (text, at) => {
    choose(at)
    return pen.measureText(text).width
  })
  choose(size)
  for (const { text, baseline } of lines) pen.fillText(text, 0, baseline)
  return canvas.toDataURL()
}
