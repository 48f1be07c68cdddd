import CodepageEncoder from '@point-of-sale/codepage-encoder'
import { END } from './columns'

/** What the text printer gets: 8 dots a millimetre, 832 across the paper. */

const ESC = 0x1b
const GS = 0x1d
const reset = [ESC, 0x40]
const toMiddle = [ESC, 0x61, 1]
const toLeft = [ESC, 0x61, 0]
/** Past the edge at which the paper is torn. */
const feed = [ESC, 0x64, 4]

/** Their numbers on the printer; the first is the one that it starts with. */
const codepages = { cp437: 0, cp850: 2, windows1252: 16, cp866: 17 } as const
type Page = keyof typeof codepages

/** A customer's name can't command the printer, and blanks that keep words together aren't in all of its sets. */
// oxlint-disable-next-line no-control-regex
const NO_SIGNS = /[\u0000-\u001F\u007F\u00A0]/g

const lineBytes = (line: string): number[] =>
  CodepageEncoder.autoEncode(line.replace(NO_SIGNS, ' '), Object.keys(codepages) as Page[]).flatMap(
    ({ codepage, bytes }) => [ESC, 0x74, codepages[codepage as Page], ...bytes],
  )

const textBytes = (text: string): number[] =>
  text
    .split(/\r\n|\r|\n/)
    .flatMap((line, index) => [...(index ? [...END].map((sign) => sign.charCodeAt(0)) : []), ...lineBytes(line)])

interface Dots {
  /** A multiple of 8. */
  width: number
  height: number
  isBlack: (x: number, y: number) => boolean
}

function dotBytes({ width, height, isBlack }: Dots): number[] {
  const across = width / 8
  const rows = Array.from({ length: height * across }, (_, place) => {
    const [x, y] = [(place % across) * 8, Math.floor(place / across)]
    return Array.from({ length: 8 }, (__, bit) => (isBlack(x + bit, y) ? 0x80 >> bit : 0)).reduce(
      (all, bit) => all | bit,
      0,
    )
  })
  return [GS, 0x76, 0x30, 0, across & 255, across >> 8, height & 255, height >> 8, ...rows]
}

/** The logo, the text, and the signature under it. */
export const printerBytes = (text: string, logo?: Dots, signature?: Dots): Uint8Array =>
  Uint8Array.from([
    ...reset,
    ...(logo ? [...toMiddle, ...dotBytes(logo), ...toLeft] : []),
    ...textBytes(text),
    ...(signature ? dotBytes(signature) : []),
    ...feed,
  ])
