import { createMemo, type JSX } from 'solid-js'
import { List } from './layout'

/** What a list shows of each record, and where: beside each other with headings, on a phone in lines. */
export interface Column<Item> {
  heading: string
  cell: (item: Item) => JSX.Element
  /** "5.25rem" follows the size of text; "2fr" is a share of the room that is left, and on a phone takes all of it. */
  width: string
  /** The line on which a phone shows it; false for what would be too much there. */
  phone: 1 | 2 | 3 | false
  /** What stands there around the value, since no heading says what it is: "#Lines: {}". */
  phoneText?: string
  /** A name or a sum: it catches the eye. */
  isStrong?: boolean
  /** Stands at the end of its column, and of its line. */
  isAtEnd?: boolean
  /** Stands in the middle of its column, as a number between its buttons does. */
  isCentred?: boolean
  /** Where there is no room for all beside each other, it stands below the column before it. */
  isBelow?: boolean
  isShown?: boolean
}

/** The size of headings, in pixels where a rem has sixteen. */
const HEADING = 13
const REM = 16
let ruler: CanvasRenderingContext2D | undefined

/** In rem. */
function widthOf(heading: string): number {
  if (!ruler) {
    ruler = document.createElement('canvas').getContext('2d')!
    ruler.font = `${HEADING}px ${getComputedStyle(document.body).fontFamily}`
  }
  return Math.ceil(ruler.measureText(heading).width) / REM
}

/** A word that is broken in the middle is hard to read, and each language has its own long ones. */
const longestWord = (heading: string): number => Math.max(...heading.split(/[\s/\u00AD-]+/).map(widthOf))

/** In rem: what the words of a name need, and those of anything else that shares the room that is left. */
const NAME = 9
const OTHER = 5
const GAP = 0.75
/** Beside the columns, in pixels: the margins of the page and of a row. */
const MARGINS = 68

/** A column, or two that stand below each other: what it needs, in rem, and its size in the grid. */
interface Track {
  least: number
  size: string
}

/** Of columns that stand below each other, each heading is one line, or nobody sees where the next one begins. */
function trackOf<Item>(stack: Column<Item>[]): Track {
  const shared = stack.find(({ width }) => width.endsWith('fr'))
  if (shared?.isStrong) return { least: NAME, size: `minmax(0, ${shared.width})` }
  if (shared) {
    const least = Math.max(OTHER, longestWord(shared.heading))
    return { least, size: `minmax(${least}rem, ${shared.width})` }
  }
  const room = stack.length > 1 ? widthOf : longestWord
  const least = Math.max(...stack.flatMap(({ width, heading }) => [parseFloat(width), room(heading)]))
  return { least, size: `${least}rem` }
}

const sizesOf = (tracks: Track[]): string => tracks.map(({ size }) => size).join(' ')

/** The narrowest page on which all of them have room beside each other. */
const leastPage = (tracks: Track[]): string =>
  `calc(${tracks.reduce((sum, { least }) => sum + least + GAP, -GAP)}rem + ${MARGINS}px)`

function classesOf<Item>(
  { width, phone, isStrong, isAtEnd, isCentred }: Column<Item>, place?: 'above' | 'below',
): string {
  const classes = {
    [`line${phone}`]: phone, room: width.endsWith('fr'), strong: isStrong, atEnd: isAtEnd, centred: isCentred,
    [`${place}`]: place,
  }
  return Object.keys(classes).filter((name) => classes[name]).join(' ')
}

/** What all rows of a list have in common, worked out once for all of them. */
function layOut<Item>(columns: Column<Item>[]) {
  const shown = columns.filter(({ isShown = true }) => isShown)
  const stacks: Column<Item>[][] = []
  for (const column of shown) {
    if (column.isBelow && stacks.at(-1)?.length === 1) stacks.at(-1)!.push(column)
    else stacks.push([column])
  }
  const places = ['above', 'below'] as const
  const tracks = stacks.map(trackOf)
  return {
    leastPage: leastPage(tracks),
    class: stacks.length < shown.length ? 'columns stacked' : 'columns',
    style: `--columns: ${sizesOf(tracks)}; --all-columns: ${sizesOf(shown.map((column) => trackOf([column])))}`,
    columns: stacks.flatMap((stack) => stack.map((column, index) =>
      ({ ...column, classes: classesOf(column, stack[1] && places[index]) }))),
  }
}

type Layout<Item> = ReturnType<typeof layOut<Item>>

/** Its cells are constants: a row is made once for its record, and cells that watch for changes cost time. */
function Row<Item>(props: { layout: Layout<Item>; item: Item }): JSX.Element {
  const { layout, item } = props
  const cells = layout.columns.map(({ classes, cell, phoneText = '{}' }) => {
    const [before, after] = phoneText.split('{}')
    const content = cell(item)
    return <span class={classes} data-before={before} data-after={after}>{content}</span>
  })
  return <span class={layout.class} style={layout.style}>{cells}</span>
}

const Heading = <Item,>(props: { layout: Layout<Item> }): JSX.Element => (
  <div class={`${props.layout.class} heading`} style={props.layout.style} aria-hidden="true">
    {props.layout.columns.map(({ classes, heading }) => <span class={classes}>{heading}</span>)}
  </div>
)

interface ColumnListProps<Item> {
  id?: string
  each: readonly Item[]
  /** Asked for each list anew: the company's settings may have changed. */
  columns: () => Column<Item>[]
  /** What the user reads when there is nothing to list. */
  empty?: JSX.Element
  isGradual?: boolean
  /** What a row is besides its cells: something to press, mostly. */
  children: (cells: JSX.Element, item: Item) => JSX.Element
}

/**
 * A list with columns. Where these would leave its names no room, as on a phone, there are no headings, and its rows
 * speak for themselves.
 */
export function ColumnList<Item>(props: ColumnListProps<Item>): JSX.Element {
  const layout = createMemo(() => props.each && layOut(props.columns()))
  return (
    <div class="columnList" style={{ '--least-page': layout().leastPage }}>
      <Heading layout={layout()} />
      <List id={props.id} each={props.each} empty={props.empty} isGradual={props.isGradual}>
        {(item) => props.children(<Row layout={layout()} item={item} />, item)}
      </List>
    </div>
  )
}
