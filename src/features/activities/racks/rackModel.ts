/*
 * Leads through the racks of a store: it reads the list, opens the lines of one rack, records what
 * lacks or was scanned, and saves before going on to another. The list and its filter live in a
 * store of their own, while the opened rack's lines live in the scan store shared with the other
 * scans. initRacks has to run first, since nearly everything else reads the opening it sets. The
 * editor for a single rack gets its activity, grid and way back from here.
 */
import { createMemo, createRoot, untrack } from 'solid-js'
import { createStore } from 'solid-js/store'
import { withBarcode } from '../../../database/barcodes'
import { playScan } from '../../../device/sounds'
import { handleRequest } from '../../../framework/commands'
import { fill } from '../../../framework/values'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { guardWork } from '../../../shell/unsavedWork'
import { confirm, createRequests, listgeneralOptions, runAction, warn } from '../../../ui'
import { keepInView } from '../../../ui/keepInView'
import type { Option } from '../answerKinds'
import { leaving } from '../leaving'
import type { ActivityResult } from '../openActivity'
import { readOffered } from '../scans/lineEntry'
import { allLines, record, scan, setScan, showScan, type ScanOpening } from '../scans/openScan'
import type { OfferedStatus } from '../scans/scanData'
import { inStockOf } from '../scans/scanMode'
import { isUnsaved, readLines, saveScan } from '../scans/scanSaving'
import type { Choice } from './gridData'
import type { StoreRack } from './rackData'
import { createRackEditor } from './rackEntry'
import { productsOf, unitToScan, type RackProduct } from './rackProducts'

/** The racks of a store: which there are, and what lacks on each. */
export function createRacks() {
  const { ask, save } = createRequests()
  const [state, setState] = createStore({
    opening: undefined as ScanOpening | undefined,
    grid: 0,
    racks: [] as StoreRack[],
    locations: [] as Choice[],
    /** 0 for all. */
    location: 0,
    isEditing: false,
    statuses: [] as OfferedStatus[],
    audit: [] as Option[],
    /** The key of the product whose racks are on show one by one; empty for none. */
    product: '',
    /** The product that was scanned last. */
    scanned: '',
  })
  // Holds only once initRacks has set the opening. The first result stands for the activity as a
  // whole.
  const activity = (): ActivityResult => state.opening!.results[0]
  const shown = (): StoreRack[] =>
    state.racks.filter(({ cItemRetailLocationId }) => !state.location || cItemRetailLocationId === state.location)

  // The root gives the memo an owner outside any component, so it does not end with the screen
  // that reads it.
  const products = createRoot(() =>
    createMemo(() => {
      // Only the list of lines is tracked. Grouping reads the lines untracked, so recording on a
      // line does not group them all again; a newly opened rack does.
      const { lines } = scan
      return untrack(() => productsOf(lines))
    }),
  )

  async function readRacks(): Promise<void> {
    const { results, cAccountStartEndTimeId } = state.opening!
    // Several results may belong to one activity; activities 5, 5, 8 are asked for as 5, 8.
    const activities = [...new Set(results.map(({ cActivityId }) => cActivityId))]
    const { cAccountId } = activity()
    setState({
      racks: await ask(() => handleRequest('getActivityRackXref', { activities, cAccountId, cAccountStartEndTimeId })),
    })
  }

  const show = (): void => main().switchCards(ZORRovo.RackMgr, activity().name)
  // The list appears at once with the racks it had, and the read then brings in results stored
  // since.
  async function comeBack(): Promise<void> {
    show()
    await readRacks()
  }

  async function initRacks(opening: ScanOpening, goBack: () => unknown): Promise<void> {
    // Takes the activity from the argument, because `state.opening` is not set yet or still
    // belongs to the one before.
    const grid = await ask(() => handleRequest('getActivityGrid', opening.results[0].cActivityId))
    const locations = grid ? await handleRequest('getItemRetailLocation', grid) : []
    // The opening has to be in place before readRacks, which reads it. Location and racks are
    // reset so that nothing of the former store shows.
    setState({ ...(await readOffered()), opening, grid, locations, location: 0, racks: [] })
    if (grid) await readRacks()
    show()
    main().showBackButton(Lang.trans('Activities'), goBack)
    // Without a grid the page still opens, empty, and the warning comes on top of it.
    if (!grid) await warn(Lang.trans('gen_msg_113'))
  }

  /** The counters of a rack are about what is left there. */
  const showExit = (): void => setScan({ isEntry: false })
  // The title comes from the scan store, so the rack's lines have to be put there first.
  const showRack = async (): Promise<void> => main().switchCards(await load('RackMgrMulti'), scan.name)

  // Each rack has a result of its own, but the opening only knows results of the activity. This
  // puts the two together and opens them as an ordinary scan with one result.
  async function showLinesOf(rack: StoreRack): Promise<void> {
    const {
      cActivityRackXrefId: miscId,
      cActivityResultId,
      cActivityStatusId,
      cImpActivityResultId,
      startDateTime,
      insertDateTime,
      SyncFlag,
    } = rack
    const row = state.opening!.results.find(({ cActivityId }) => cActivityId === rack.cActivityId) ?? activity()
    // The order matters: the rack's fields overwrite those of the row. An empty start time falls
    // back on the row's, while an empty insert time is kept.
    const result = {
      ...row,
      miscId,
      cActivityResultId,
      cActivityStatusId,
      cImpActivityResultId,
      startDateTime: startDateTime || row.startDateTime,
      insertDateTime,
      SyncFlag,
    }
    // Three racks named Gum get the title '[3] - Gum'. A result with SyncFlag 0 is only shown and
    // not changed; a rack without a result comes with 1 and stays open to entries.
    const opening: ScanOpening = {
      ...state.opening!,
      name: `[${rack.quantity}] - ${rack.rack}`,
      results: [result],
      isReadOnly: state.opening!.isReadOnly || SyncFlag === 0,
    }
    // Read before anything is shown, so the former rack stays whole if the read fails.
    const lines = await ask(() => readLines(opening))
    showScan({ ...opening, isEntry: false }, lines)
    setState({ product: '', scanned: '' })
    await showRack()
  }

  async function openRack(rack: StoreRack): Promise<void> {
    // What isn't there can't be scanned; how many there are, the editor asks.
    if (state.isEditing || !rack.quantity) return edit(rack)
    await showLinesOf(rack)
    // Set here and not in showLinesOf: turning from rack to rack keeps the way back to the list.
    main().showBackButton(activity().name, comeBack)
  }

  /** Those that can be scanned, as the list shows them. */
  const standing = (): StoreRack[] => shown().filter(({ quantity }) => quantity > 0)
  // Finds nothing for a rack that the location filter hides, that has quantity 0 or that is gone.
  const standingRack = (wanted?: number): StoreRack | undefined =>
    standing().find(({ cActivityRackXrefId }) => cActivityRackXrefId === wanted)
  // Works because showLinesOf writes the rack's key into the miscId of the result it opens.
  const current = (): StoreRack | undefined => standingRack(scan.results[0]?.miscId)

  // Unsaved entries of the open rack are dealt with first; the next one is read only after that.
  const turnTo = ({ cActivityRackXrefId }: StoreRack): Promise<unknown> =>
    leave(() =>
      runAction(async () => {
        // What was stored right now has given the racks their results.
        await readRacks()
        // Looked up again by its key, since the rack passed in may still lack the result just
        // stored. If it is no longer in the list, the open one stays.
        const rack = standingRack(cActivityRackXrefId)
        if (rack) await showLinesOf(rack)
      }),
    )

  const saveOpened = (): Promise<void> => save(saveScan)
  const leave = leaving({
    isUnsaved,
    save: saveOpened,
    // Only takes back the mark of a change; the recorded values are not undone.
    giveUp: () => setScan({ isChanged: false }),
    // The user goes from rack to rack: a question at each would be in the way.
    savesAlone: () => true,
  })

  const opens = guardWork({ screens: ['RackMgrMulti'], openedBy: 'RackMgr', leave })

  /** One rack more or less: the first that the change fits. */
  function count({ lines }: RackProduct, kind: 'lacking' | 'untagged', step: 1 | -1): void {
    // `some` stops at the first line where record reports a change. If the first of three lines
    // takes none and the second does, the third is left alone.
    lines.some((line) => record([line], kind, step).length > 0)
  }

  /** The product is there: each scan says so of one rack more. */
  function scanProduct(code: string): void {
    const found = withBarcode(products(), code, ({ lines: [{ upcCode }] }) => upcCode)
    // Several products may share a code. One that still has a unit to scan goes first; otherwise
    // the first match is taken, so that it is at least marked on the list.
    const product = found.find(unitToScan) ?? found[0]
    playScan(!product)
    setState({ scanned: product?.key ?? '' })
    // A product that was found clears the message about an unknown code.
    setScan({ unknown: product ? '' : fill(Lang.trans('gen_msg_1'), code) })
    if (!product) return
    const unit = unitToScan(product)
    // Once every unit is scanned, a further scan marks the product and brings it into view but
    // records nothing.
    if (unit) record([unit], 'barcode', inStockOf(state.statuses))
    keepInView(document.querySelector(`.rackProduct[data-line='${product.key}']`))
  }

  async function saveEntry(): Promise<void> {
    const question = Lang.trans('Update Entry Distribution with current recorded status?')
    if (!(await confirm('harmless', Lang.trans('Info'), question))) return
    // Covers all lines, not just those of the product on show, and is saved at once.
    record(allLines(), 'entry', undefined)
    await saveOpened()
  }

  const editor = createRackEditor({
    ask, save, activity, comeBack,
    // A function, as the grid is known only when initRacks has run.
    grid: () => state.grid,
    // A list of one place shows the rack where it stands now.
    stored: (location) => { if (state.location) setState({ location }) },
  })

  async function edit(rack?: StoreRack): Promise<void> {
    if (state.opening!.isReadOnly) return
    // A new rack starts at the location the list is narrowed to, else at the first of the grid,
    // else at 0. With locations 4 and 7 and no filter, it starts at 4.
    await editor.open(rack?.cItemRetailLocationId ?? (state.location || (state.locations[0]?.Id ?? 0)), rack)
  }

  async function chooseLocation(by: HTMLElement): Promise<void> {
    // Only locations where the store has a rack are offered; the entry with Id 0 in front lifts
    // the filter.
    const used = state.locations.filter(({ Id }) => state.racks.some((rack) => rack.cItemRetailLocationId === Id))
    const options = [{ Id: 0, name: Lang.trans('ALLLOCS') }, ...used]
    const choice = await listgeneralOptions({
      title: Lang.trans('Location').toUpperCase(),
      options,
      by,
      value: [state.location],
    })
    if (Array.isArray(choice)) setState({ location: choice[0].Id })
  }

  /** Goes on with the rack that was open when the page went away. */
  async function resume(): Promise<void> {
    const [result] = scan.results
    const { cAccountStartEndTimeId, chain, isReadOnly } = scan
    // Brings back the activity first and gives the function that the list's back button needs.
    const goBack = await (await load('Activity')).returnTo(result)
    // Opens the list beneath the rack, with a single result copied out of the scan store. The
    // lines in that store are left alone, so the rack can be shown again without reading them.
    await initRacks({ name: result.name, results: [{ ...result }], cAccountStartEndTimeId, chain, isReadOnly }, goBack)
    showExit()
    await showRack()
    // Replaces the button that initRacks set, so that going back leads to the list first and not
    // straight to the activities.
    main().showBackButton(result.name, comeBack)
  }

  return {
    state,
    shown,
    products,
    initRacks: opens(initRacks),
    openRack,
    standing,
    current,
    turnTo,
    // Remembers the key and not the product, as products are grouped anew whenever the lines are
    // replaced.
    openProduct: ({ key }: RackProduct): void => setState({ product: key }),
    closeProduct(): void {
      setState({ product: '' })
      showExit()
    },
    count,
    scanProduct,
    saveEntry,
    editor,
    edit,
    chooseLocation,
    resume,
    // While this is on, pressing a rack opens the editor and not its lines.
    turnEditing: (): void => setState('isEditing', (isEditing) => !isEditing),
    saveOpened,
    /** Before something covers them. */
    saveChanges: async (): Promise<void> => (isUnsaved() ? saveOpened() : undefined),
    showRack,
    saving: (work: () => Promise<unknown>) => save(work, undefined, { message: Lang.trans('Deleting') }),
  }
}

export type RackModel = ReturnType<typeof createRacks>
