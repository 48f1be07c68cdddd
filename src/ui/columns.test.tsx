/*
 * Renders a `ColumnList` of two shops in a browser and measures the boxes of its cells at page
 * widths from 200 to 1100 pixels, where they stand in columns under headings or in lines without
 * them. `places` gives these boxes row by row, headings first, and drops those without a size, so
 * a hidden cell moves the indexes of those after it. The flags are plain variables that nothing
 * watches: a test sets its flag first and then lists a new array, which makes the layout ask
 * `columns` again.
 */
import { createSignal } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { ColumnList, type Column } from './columns'
import './styles/index.css'

interface Shop { name: string; town: string; owes: number }
const shops = [
  { name: 'Ackermann & Daughters Bakery and Café by the Lake', town: 'Chur', owes: 5 }, { name: 'Aebi', town: 'Bern', owes: 12_000 },
]
const [listed, setListed] = createSignal<Shop[]>([])
let hidesTown = false
let hasNotes = false
let hasButtons = false
/**
 * With all flags down, four columns share three tracks, since `isBelow` puts Since under
 * Outstanding.
 */
const columns = (): Column<Shop>[] => [
  { heading: 'Town', cell: ({ town }) => town, width: '4rem', phone: 2, isShown: !hidesTown },
  { heading: 'Shop', cell: ({ name }) => name, width: '1fr', phone: 1, isStrong: true },
  { heading: 'Outstanding', cell: ({ owes }) => <b>{owes}</b>, width: '3rem', phone: 2, isAtEnd: true },
  { heading: 'Since', cell: () => '2019', width: '3rem', phone: false, isBelow: true },
  { heading: 'Notes', cell: () => 'Back door', width: '20rem', phone: 3, isShown: hasNotes },
  ...['Count', 'Status'].map((name): Column<Shop> => ({
    heading: name, cell: () => <b style="display: block; width: 3.5rem">{name}</b>, width: '4rem', phone: 1, isAtEnd: true,
    isShown: hasButtons,
  })),
]

let dispose = (): void => {}
beforeEach(() => {
  hidesTown = hasNotes = hasButtons = false
  setListed(shops)
  const view = () => (
    <main class="page" style="height: 600px">
      <div class="body">
        <ColumnList each={listed()} columns={columns}>{(cells) => <div class="listRow">{cells}</div>}</ColumnList>
      </div>
    </main>
  )
  dispose = render(view, document.body)
})
// Looks `dispose` up only when it runs, as each test has its own; a view left behind would add its
// rows to what `places` finds.
afterEach(() => dispose())

/** Left and top edge of each visible cell, row by row. */
const places = () => [...document.querySelectorAll('.columns')].map((row) =>
  [...row.children].map((cell) => cell.getBoundingClientRect()).filter(({ width, height }) => width && height))

it('cells of a column stand below each other and their heading, whatever they hold', async () => {
  for (const width of [800, 1100]) {
    await page.viewport(width, 600)
    const rows = places()
    expect(rows.map((row) => row.length)).toEqual([4, 4, 4])
    // The first shop has the long name: it would push the cells after it aside if a track grew
    // with its content.
    for (const row of rows) expect(row.map(({ x }) => Math.round(x))).toEqual(rows[1].map(({ x }) => Math.round(x)))
  }
})

it('where there is no room beside the others, a column stands below its neighbour', async () => {
  const isBelow = () => places().map((row) => row[3].top >= row[2].bottom && row[3].left === row[2].left)
  await page.viewport(800, 600)
  expect(isBelow()).toEqual([true, true, true])
  await page.viewport(1100, 600)
  expect(isBelow()).toEqual([false, false, false])
})

it('where the others would leave a name no room, a tablet has the lines of phones', async () => {
  // Notes needs 20rem. With 4 for the town, 9 for the name, at least 3 for the sum and three gaps
  // of 0.75 that is 38.25rem, or 612px, and 68px of margins make 680: the widths below begin under
  // that.
  hasNotes = true
  setListed([...shops])
  const isInColumns: boolean[] = []
  for (let width = 600; width <= 1100; width += 20) {
    await page.viewport(width, 600)
    const [heading, [, name]] = places()
    expect(name.width).toBeGreaterThanOrEqual(9 * 16)
    isInColumns.push(heading.length > 0)
  }
  // A set keeps the order in which values first came, so this also says that the narrowest page
  // had lines.
  expect([...new Set(isInColumns)]).toEqual([false, true])
})

it('the headings stay in sight', async () => {
  await page.viewport(800, 600)
  setListed(Array.from({ length: 50 }, () => ({ ...shops[1] })))
  const body = document.querySelector('.body')!
  body.scrollTo({ top: 900 })
  const [[town]] = places()
  expect(town.top).toBeGreaterThanOrEqual(body.getBoundingClientRect().top)
  // A heading can be in place and still be covered by the rows that scroll under it, so this asks
  // what is painted on top there.
  expect(document.elementFromPoint(town.x + 2, town.y + 2)?.textContent).toBe('Town')
})

it('the headings leave the list its upper edge', async () => {
  const edge = (query: string) => document.querySelector(query)!.getBoundingClientRect()
  for (const width of [800, 1100]) {
    await page.viewport(width, 600)
    expect(edge('.heading').bottom).toBeLessThanOrEqual(edge('.list').top)
  }
})

it('no word of a heading is broken, however narrow its column', async () => {
  await page.viewport(800, 600)
  // Outstanding asks for 3rem only, but its track grows to the measured width of the heading. As
  // high as the one word "Town" means that it has stayed on one line.
  const [[town, , outstanding]] = places()
  expect(outstanding.height).toBe(town.height)
})

it('a phone gives the name a line of its own, as long as it is, and the rest the next', async () => {
  await page.viewport(390, 600)
  // Cells come in the order of `columns`, not of the lines they stand on; Since has no line on a
  // phone and drops out.
  const [heading, [town, name, owes]] = places()
  expect(heading).toEqual([])
  expect([name.left, name.right]).toEqual([town.left, owes.right])
  expect(name.height).toBeGreaterThan(40)
  expect(name.bottom).toBeLessThan(Math.min(town.top, owes.top) + 1)
  expect(Math.abs(town.bottom - owes.bottom)).toBeLessThan(2)
})

it('what stands at the end of a phone\'s line stays together there, also where it has no room beside the name', async () => {
  hasButtons = true
  setListed([{ ...shops[0] }])
  const isBelow: boolean[] = []
  for (let width = 200; width <= 400; width += 10) {
    await page.viewport(width, 600)
    const [row, name, count, status] = [...document.querySelectorAll('.listRow .columns, .listRow .line1')]
      .map((element) => element.getBoundingClientRect())
    expect([count.top, count.right + 8, status.right]).toEqual([status.top, status.left, row.right])
    isBelow.push(count.top >= name.bottom)
  }
  expect([...new Set(isBelow)]).toEqual([true, false])
})

it('a new list follows the settings of its time', async () => {
  await page.viewport(800, 600)
  hidesTown = true
  setListed([...shops])
  await expect.element(page.getByText('Town')).not.toBeInTheDocument()
  // A row reads its layout once, when it is made. The heading follows a new array of the same
  // shops, but for the cells the shop itself is a new object.
  setListed([{ ...shops[0] }])
  await expect.element(page.getByText('Chur')).not.toBeInTheDocument()
})

it('a tablet cuts no value in its column', async () => {
  await page.viewport(800, 600)
  setListed([{ name: 'Aebi', town: 'A-08-112-B', owes: 5 }])
  const place = page.getByText('A-08-112-B').element()
  expect(place.scrollWidth).toBeLessThanOrEqual(place.clientWidth)
})
