/*
 * Keeps the state of the screen with product sheets and the actions that change it.
 * ActivityScanInit comes first: it remembers what the caller handed over, resets the screen and
 * loads the list of sheets, of which the first is shown. Turning, picking and filtering all end in
 * showSheet, which fetches one sheet and arranges its tiles. What the caller gave also decides
 * whether badges show quantities, findings or nothing.
 */
import { createStore } from 'solid-js/store'
import { handleRequest } from '../../framework/commands'
import { createTurns } from '../../framework/turns'
import { fill } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { createRequests, listgeneralOptions, popUpOptionsShow, warn } from '../../ui'
import { accountInHand } from '../customers/inHand'
import type { ProductBadge } from '../products/quantities'
import { laminateFilter, type Laminate, type Sheet, type Tile } from './laminateData'
import { arrangeTiles, sheetFilters } from './laminateFilters'
import type { FoundOnShelf, ItemLaminates } from './screens'
import { usualParameters, type TileParameters } from './tileTexts'

type Opening = Parameters<ItemLaminates['ActivityScanInit']>[0]

/** The company's sheets of products, to order from, to scan a shelf with or to look at. */
export function createLaminates() {
  const [screen, setScreen] = createStore({
    isOpen: false,
    sheets: [] as Laminate[],
    /** The one on show. */
    current: undefined as Laminate | undefined,
    filter: laminateFilter.off as number,
    sheet: { layout: '', tiles: [], parameters: {} } as Sheet,
    /** Of the sheet; what it says nothing about stays as it was. */
    shows: {} as TileParameters,
    /** Each sheet begins at its top. */
    loads: 0,
    use: 'look' as 'look' | 'order' | 'scan',
    /** In a scan: tiles show what was said of their products instead of how many there are. */
    showsStatus: false,
  })
  // What the caller handed over, kept outside the store. The actions read it when they run, so
  // they go by the latest opening.
  let opened: Opening = {}
  const { ask } = createRequests()
  const { inTurn } = createTurns()
  // A running scan goes before the findings of an earlier one. Undefined when there is neither,
  // and then all products are shown.
  const found = (): FoundOnShelf | undefined => opened.scan ?? opened.found
  /** Which products are shown. */
  const wanted = () => ({ scanned: found()?.products, isOrdered: !opened.scan })
  // Ordering after a scan counts as a scan here, so it is offered the same filters.
  const filters = () => sheetFilters(!!found())

  // The filter and the customer are read when the sheet is loaded, so both must be set before this
  // is called.
  async function showSheet(shown?: Laminate): Promise<void> {
    setScreen({ current: shown })
    // Without any sheet the screen says so.
    if (!shown) return void setScreen({ loads: screen.loads + 1 })
    const sheet = await ask(() =>
      handleRequest('getItemLaminate', {
        cItemLaminateId: shown.Id,
        cAccountId: accountInHand(),
        filter: screen.filter,
        ...wanted(),
      }),
    )
    // The query has narrowed the tiles by then; this adds what only the findings can tell.
    const tiles = arrangeTiles(sheet.tiles, screen.filter, found())
    // The store merges only the outermost keys, so the earlier parameters are spread in by hand.
    // Without that, those the new sheet doesn't name would be lost.
    setScreen({ sheet: { ...sheet, tiles }, shows: { ...screen.shows, ...sheet.parameters }, loads: screen.loads + 1 })
  }

  // The opening is stored before anything loads, since the requests ask it which products are
  // wanted. The old sheet is cleared at once, so it doesn't stand there while the new one loads.
  async function ActivityScanInit(opening: Opening): Promise<void> {
    opened = opening
    setScreen({
      isOpen: true,
      filter: laminateFilter.off,
      use: opening.scan ? 'scan' : opening.quantities ? 'order' : 'look',
      sheets: [],
      current: undefined,
      sheet: { layout: '', tiles: [], parameters: {} },
      shows: usualParameters(),
    })
    await showSheets()
  }

  // Begins at the first sheet. With an empty list that is undefined, which showSheet accepts.
  async function showSheets(): Promise<void> {
    setScreen({ sheets: await ask(() => handleRequest('getItemLaminateByActivities', wanted())) })
    await showSheet(screen.sheets[0])
  }

  async function turnStatus(): Promise<void> {
    setScreen({ showsStatus: !screen.showsStatus })
    await showSheets()
  }

  /** Past the last one comes the first, and the other way round. */
  async function turn(by: 1 | -1): Promise<void> {
    // With three sheets, one step on from the last gives 3 % 3 = 0, the first. One step back from
    // the first gives -1 % 3 = -1, which at() takes as the last.
    const { current, sheets } = screen
    if (current) await showSheet(sheets.at((sheets.indexOf(current) + by) % sheets.length))
  }

  async function pickSheet(by: HTMLElement): Promise<void> {
    // In the company's own order.
    const options = screen.sheets.map(({ Id, name }, sortfld) => ({ Id, name, sortfld }))
    const value = [screen.current?.Id ?? 0]
    const chosen = await listgeneralOptions({ options, by, title: Lang.trans('Catalog'), value })
    // Any other answer than a list leaves the sheet as it is.
    if (Array.isArray(chosen)) await showSheet(screen.sheets.find(({ Id }) => Id === chosen[0].Id))
  }

  // The new filter is stored before the sheet is loaded again, because showSheet reads it from the
  // screen. Without a choice nothing is loaded.
  async function pickFilter(): Promise<void> {
    const chosen = await popUpOptionsShow(filters(), screen.filter)
    if (!chosen) return
    setScreen({ filter: chosen.Id })
    await showSheet(screen.current)
  }

  /** One more. Taps come faster than lines are priced, and all of them count. */
  const count = (tile: Tile): Promise<void> =>
    inTurn(async () => {
      // The quantity is read inside the turn, after earlier taps are done. Two quick taps on 3
      // thus give 4 and then 5, not 4 twice. With a limit of 5, a tap on 5 only warns and the
      // quantity stays.
      const { quantities } = opened
      if (!quantities) return
      const wanted = quantities.of(tile) + 1
      const most = quantities.limit(tile)
      if (most !== undefined && wanted > most)
        await warn(fill(Lang.trans('ord_msg_16'), String(most)))
      else await quantities.set(tile, wanted)
    })

  // The switch counts only during a scan; when ordering it has no effect, even if it is on.
  const showsStatus = (): boolean => screen.use === 'scan' && screen.showsStatus

  // Past the first two checks there must be quantities, as the use would otherwise be look. After
  // a scan the number is what was ordered, but the colour tells how the product stood on the
  // shelf.
  function badge(tile: Tile): ProductBadge | undefined {
    if (screen.use === 'look') return undefined
    const { scan, quantities } = opened
    if (scan) return showsStatus() ? scan.status(tile) : scan.badge(tile)
    const ordered = quantities!.badge(tile)
    const standing = found()?.standing({ ...tile, cItemId: tile.onShelf })
    return standing ? { ...ordered, tone: standing.tone } : ordered
  }

  // The pictures come in the order of the tiles on show, already filtered and arranged, and use
  // the same quantities as the sheet.
  async function showPicture(first: Tile): Promise<void> {
    const { tiles: products } = screen.sheet
    ;(await load('ProductCatalog')).initCatalog({
      products,
      first,
      quantities: opened.quantities,
    })
  }

  function close(): unknown {
    setScreen({ isOpen: false })
    return opened.closed?.()
  }

  return {
    screen,
    ActivityScanInit,
    turn,
    pickSheet,
    pickFilter,
    turnStatus,
    showsStatus,
    // When a scan shows its statuses, a press picks one; otherwise it counts one more. Without
    // quantities, as when just looking, count does nothing.
    pressBadge: (tile: Tile): Promise<void> | undefined =>
      showsStatus() ? opened.scan?.pickStatus(tile) : count(tile),
    showPicture,
    close,
    badge,
    // Empty when the current filter isn't among those on offer.
    filterName: (): string => filters().find(({ Id }) => Id === screen.filter)?.name ?? '',
  }
}

export type Laminates = ReturnType<typeof createLaminates>
