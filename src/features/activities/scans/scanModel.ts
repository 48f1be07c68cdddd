import { createMemo, createRoot } from 'solid-js'
import { createStore } from 'solid-js/store'
import { activityType } from '../../../database/activityCodes'
import { withBarcode } from '../../../database/barcodes'
import { iZOR } from '../../../database/iZOR'
import { playScan } from '../../../device/sounds'
import { handleRequest } from '../../../framework/commands'
import { fill } from '../../../framework/values'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang, withColon } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { guardWork } from '../../../shell/unsavedWork'
import { createRequests, runAction } from '../../../ui'
import { keepInView } from '../../../ui/keepInView'
import { choose } from '../../../ui/optionList'
import type { Option } from '../answerKinds'
import { leaving } from '../leaving'
import { isSameResult } from '../openActivity'
import { createLineEntry, readOffered, rowOf } from './lineEntry'
import {
  allLines,
  lineAt,
  record,
  scan,
  scanType,
  setScan,
  showScan,
  type ScanOpening,
} from './openScan'
import type { Category, OfferedStatus } from './scanData'
import { filtered, noFilter, pageOf, pagesOf, scannedLine, scanPageSize, type ScanFilter } from './scanFilters'
import type { ScanLine } from './scanLine'
import { beginsOnEntry, inStockOf, recordsEntry } from './scanMode'
import { isUnsaved, readLines, reopenScan, saveScan } from './scanSaving'

/** What the filter for a category hides is told by its own. */
function unknownText(code: string): string {
  const [hidden] = withBarcode(allLines(), code, ({ upcCode }) => upcCode)
  return hidden
    ? `${withColon(hidden.details)} ${Lang.trans('Category')} ${hidden.legendname}`
    : fill(Lang.trans('gen_msg_1'), code)
}

/** The products that a visit looks for on the shelf, and what is found of them. */
export function createScan() {
  const { ask, save } = createRequests()
  const [state, setState] = createStore({
    filter: { ...noFilter },
    page: 1,
    /** Scanned since the page was turned: they are shown on it, wherever else they stand. */
    scanned: [] as string[],
    statuses: [] as OfferedStatus[],
    audit: [] as Option[],
    categories: [] as Category[],
    question: undefined as { cActivityLegendId: number; name: string } | undefined,
    answers: [] as Option[],
  })
  const entry = createLineEntry(state)
  const { setCurrent } = entry
  const shown = createRoot(() => createMemo(() => filtered(allLines(), state.filter)))
  const pages = (): number => pagesOf(shown().length, scanPageSize())
  const rows = createRoot(() =>
    createMemo(() => {
      const page = pageOf(shown(), state.page, scanPageSize()).map(({ key }) => key)
      return [...new Set([...page, ...state.scanned])].flatMap((key) => lineAt(key) ?? [])
    }),
  )

  const show = (): void => main().switchCards(ZORRovo.ActivityScanDetail, scan.name)
  function showOver(goBack: () => unknown): void {
    show()
    main().showBackButton(Lang.trans('Activities'), goBack)
  }

  async function readCompany(): Promise<void> {
    const isCustom = scanType() === activityType.customScan
    const [offered, categories, question] = await Promise.all([
      readOffered(),
      handleRequest('getScanCategories', {}),
      isCustom ? handleRequest('getCustomScanQuestion', scan.results[0].cActivityId) : undefined,
    ])
    const answers = question ? await handleRequest('getActivityLegendXrefById', question.cActivityLegendId) : []
    setState({
      ...offered,
      categories,
      question,
      answers,
      filter: { ...noFilter },
      page: 1,
      scanned: [],
    })
    setCurrent()
  }

  async function initScan(opening: ScanOpening, goBack: () => unknown): Promise<void> {
    const [lines] = await Promise.all([ask(() => readLines(opening)), load('ActivityScanDetail')])
    const [{ cActivityTypeId }] = opening.results
    showScan({ ...opening, isEntry: beginsOnEntry(cActivityTypeId, lines) }, lines)
    await readCompany()
    showOver(goBack)
  }

  /** Goes on with what wasn't saved when the page went away. */
  async function resume(): Promise<void> {
    await reopenScan()
    if (scanType() === activityType.rackAuthorization) return (await load('RackMgr')).resume()
    await readCompany()
    const goBack = await (await load('Activity')).returnTo(scan.results[0])
    showOver(goBack)
  }

  /** On the page on show, wherever it stands in the list. */
  function showLine(line: ScanLine): void {
    if (!rows().some(({ key }) => key === line.key)) setState('scanned', (keys) => [...keys, line.key])
    setCurrent(line.key, 'row')
    keepInView(rowOf(line))
  }

  /** A custom scan asks its question at once. */
  function answerFor(line: ScanLine): void {
    showLine(line)
    if (!entry.giveOnlyAnswer(line)) runAction(() => entry.pressStatus(line))
  }

  /** The product is there: one scan, and the next. */
  function searchUPC(code: string): void {
    if (!code) return
    // What is picked next would go to the product before.
    choose(undefined)
    const line = scannedLine(allLines(), code, { ...state.filter, isEntry: scan.isEntry })
    playScan(!line)
    setScan({ unknown: line ? '' : unknownText(code) })
    if (!line) return setCurrent()
    if (scanType() === activityType.customScan) return answerFor(line)
    // Another scan of the visit may look for it, too.
    const sought = allLines().filter(({ cItemId }) => cItemId === line.cItemId)
    record(sought, 'barcode', inStockOf(state.statuses))
    showLine(line)
  }

  function turnPage(step: 1 | -1): void {
    const page = state.page + step
    if (page < 1 || page > pages()) return
    setState({ page, scanned: [] })
    setScan({ unknown: '' })
  }

  /** A category is gone through from the start: with what was there. */
  function setFilter(filter: Partial<ScanFilter>): void {
    setState({ page: 1, scanned: [] })
    setState('filter', filter)
    setScan({ unknown: '' })
    if (filter.categoryPath && recordsEntry(scanType())) setScan({ isEntry: true })
  }

  const saveOpened = (): Promise<void> => save(saveScan)
  const saveChanges = async (): Promise<void> => {
    if (isUnsaved()) await saveOpened()
  }
  const saving = (work: () => Promise<unknown>): Promise<unknown> =>
    save(work, undefined, { message: Lang.trans('Deleting') })
  const leave = leaving({
    isUnsaved,
    save: saveOpened,
    giveUp: () => setScan({ isChanged: false }),
    savesAlone: iZOR.AutoSaveActivities,
  })

  const opens = guardWork({ screens: ['ActivityScanDetail'], openedBy: 'ActivityScanDetail', leave })

  /** With all that was found. */
  const comesBack = ({ results }: ScanOpening, goBack: () => unknown): false | (() => void) =>
    isUnsaved() && isSameResult(results[0], scan.results[0]) && (() => showOver(goBack))

  return {
    state,
    rows,
    shown,
    pages,
    opens,
    initScan,
    comesBack,
    resume,
    show,
    leave,
    saving,
    saveOpened,
    saveChanges,
    ...entry,
    searchUPC,
    showLine,
    /** Whoever goes through the shelf by categories is done with this one only. */
    showSide: (isEntry: boolean) => entry.showSide(isEntry, shown()),
    turnPage,
    setFilter,
  }
}

export type ScanModel = ReturnType<typeof createScan>
