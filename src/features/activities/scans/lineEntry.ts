/*
 * Taps on a product's line become records here: a status, an answer, a tag, an audit or a
 * quantity. readOffered fetches what there is to choose from, and createLineEntry builds the
 * handlers around it. Which dialog a tap leads to depends on the type of the scan, on the side
 * that is shown and on whether auditors are at work. The handlers share one mark for the value
 * being recorded, and everything they change goes through record.
 */
import { createStore } from 'solid-js/store'
import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { isBOJ } from '../../../framework/environment'
import { Lang } from '../../../lang/lang'
import { keyPad, listgeneralOptions, popUpOptionsShow, warn, type ListOption } from '../../../ui'
import type { Option } from '../answerKinds'
import { askAudit } from '../auditing'
import { CHECKED } from '../lines'
import { missingQuantity, record, scan, scanMode, scanType, setScan } from './openScan'
import type { OfferedStatus } from './scanData'
import { pending, type ScanLine } from './scanLine'
import { offeredStatuses } from './scanMode'

/** What the company offers for products. */
interface Offered {
  statuses: OfferedStatus[]
  /** The questions that auditors raise. */
  audit: Option[]
}

/**
 * Both requests run side by side, and if one fails, so does the whole. Without auditors the plain
 * empty array passes straight through Promise.all.
 */
export async function readOffered(): Promise<Offered> {
  const [statuses, audit] = await Promise.all([
    handleRequest('getItemRetailStatus', {}),
    isBOJ ? handleRequest('getAuditQuestions', Number(iZOR.getScanAuditId())) : [],
  ])
  return { statuses, audit }
}

/**
 * The key goes into the selector between single quotes, so it must not contain one. A line that
 * isn't drawn at the moment has no row.
 */
export const rowOf = ({ key }: ScanLine): HTMLElement | undefined =>
  document.querySelector<HTMLElement>(`[data-line='${key}']`) ?? undefined

/** What a finger records of a product, wherever its line is shown. */
export function createLineEntry(offered: Offered & { /** To a custom scan's question. */ answers?: Option[] }) {
  /** The value that is being recorded. */
  const [current, setCurrentValue] = createStore({ key: '', column: '' })
  // pressQuantity sets the mark but doesn't take it away again, so for a quantity the key pad has
  // to be up as well.
  const isCurrent = (line: ScanLine, column: string): boolean =>
    current.key === line.key && current.column === column && (column !== 'quantity' || keyPad.isShown())
  const setCurrent = (key = '', column = ''): void => setCurrentValue({ key, column })

  async function chooseStatus(line: ScanLine): Promise<void> {
    const looks: Record<string, ListOption['look']> = { IS: 'confirm', OS: 'danger' }
    const statuses = offeredStatuses(offered.statuses, scanType(), scan.isEntry)
    if (!statuses.length) return
    const options = [
      ...statuses.map((status) => ({ ...status, look: looks[status.code] })),
      // Auditors take back what they have said.
      ...(isBOJ ? [{ ...pending, name: Lang.trans('Clear') }] : []),
    ]
    // Entry and exit are kept in separate fields. A pending line is passed on as undefined, so
    // that no option appears as chosen. This name hides the store of the marked value within the
    // function.
    const current = scan.isEntry ? line.resultValue2 : line.resultValue
    const picked = await popUpOptionsShow(options, current === pending.Id ? undefined : current, line.details)
    // The option to clear is made from pending and is known by its Id. A dialog that was closed
    // without a choice records nothing.
    if (picked?.Id === pending.Id) record([line], 'cleared', undefined)
    else if (picked) record([line], 'status', { Id: picked.Id, code: picked.code })
  }

  /** Where a custom scan has one answer only, whoever finds a product gives it. False where there are others. */
  function giveOnlyAnswer(line: ScanLine): boolean {
    const [only, ...others] = offered.answers ?? []
    if (!only || others.length) return false
    // The check mark replaces the answer's name, so the line shows '√' instead of a piece of the
    // name.
    record([line], 'answer', { ...only, name: CHECKED })
    return true
  }

  async function chooseAnswer(line: ScanLine): Promise<void> {
    const options = [...(offered.answers ?? [])]
    if (!options.length) return
    // A second tap takes the only answer back, as it does with a tag.
    if (options.length === 1 && line.resultValue === options[0].Id) return void record([line], 'cleared', undefined)
    // One answer that isn't recorded yet is given without asking; from two on the list opens.
    if (giveOnlyAnswer(line)) return
    const value = [line.resultValue]
    const choice = await listgeneralOptions<Option>({ title: line.details, options, value, hasClear: true })
    if (choice === 'clear') record([line], 'cleared', undefined)
    else if (Array.isArray(choice)) record([line], 'answer', choice[0])
  }

  async function pressStatus(line: ScanLine): Promise<void> {
    if (scan.isReadOnly) return
    setCurrent(line.key, 'status')
    await (scanType() === activityType.customScan ? chooseAnswer(line) : chooseStatus(line))
    // Another value may have been marked while the dialog was open, and that mark has to stay.
    if (isCurrent(line, 'status')) setCurrent()
  }

  // Only here is a rack counted as it was found, which goes into miscValue2; auditors do this too,
  // so it comes before their questions.
  const isEntryOfRack = (): boolean => scan.isEntry && scanType() === activityType.rackScan
  /** Auditors raise questions in place of a tag. */
  const isAudited = (): boolean => isBOJ && !isEntryOfRack()
  const isOnlyStatus = (): boolean => isAudited() && !offered.audit.length

  // The empty string means that nobody has said anything yet, and only then is the user asked.
  // After that 1 becomes 0, and 0 becomes 1.
  async function chooseTag(line: ScanLine, isTagged: string | number): Promise<void> {
    // A tag that is there turns with a tap.
    if (isTagged !== '') return void record([line], 'tag', Number(isTagged) === 1 ? 0 : 1)
    const options: ListOption[] = [
      { Id: 1, name: Lang.trans('Yes'), look: 'confirm' },
      { Id: 0, name: Lang.trans('No'), look: 'danger' },
    ]
    const choice = await popUpOptionsShow(options, undefined, line.details)
    if (choice) record([line], 'tag', choice.Id === 1 ? 1 : 0)
  }

  async function chooseAudit(line: ScanLine): Promise<void> {
    const found = await askAudit(offered.audit, line)
    if (found) record([line], 'audit', found)
  }

  // The first case that applies decides: questions of auditors, then tags, then the key pad. On
  // entry to a rack isAudited is false, so auditors go on to the tag or the count as well.
  async function pressQuantity(line: ScanLine): Promise<void> {
    if (scan.isReadOnly) return
    const isEntry = isEntryOfRack()
    if (isAudited()) return chooseAudit(line)
    const value = isEntry ? line.miscValue2 : line.miscValue
    if (scanMode().hasTags) return chooseTag(line, value)
    setCurrent(line.key, 'quantity')
    keyPad.showCalc(
      (entry) => {
        // Text that isn't a number gives NaN, and NaN >= 0 is false, so it is dropped just like
        // -3. A count of 0 is recorded.
        const quantity = Number(entry)
        // A calculation may have failed.
        if (quantity >= 0) record([line], isEntry ? 'entryQuantity' : 'quantity', quantity)
      },
      value === '' ? '' : String(value),
      rowOf(line),
    )
  }

  /** Goes on to what was found on entry, or to what is left of the lines on show. */
  async function showSide(isEntry: boolean, lines: readonly ScanLine[]): Promise<void> {
    if (isEntry === scan.isEntry) return
    // Going back to the entry side changes no line and needs no check.
    if (isEntry) return setScan({ isEntry })
    const isOpen = lines.some(({ resultValue2 }) => resultValue2 === pending.Id)
    // Worked out before the switch, because missingQuantity asks scanMode, which depends on the
    // side. For a rack scan it looks at the entry quantities only, and for others at entry
    // statuses that are still pending.
    const warning =
      scanType() === activityType.rackScan
        ? missingQuantity(lines, false)
        : isOpen && Lang.trans(
          'Please make sure all items have a Entry status set before switching to Exit Distribution!',
        )
    // Still recorded in the mode of the entry side, as record reads it from the store. Only the
    // lines handed in are touched, and isDone is false here, whereas saving passes true.
    record(lines, 'exit', { isDone: false })
    setScan({ isEntry })
    // The warning comes last and holds nothing back: the exit side is already on screen by then.
    if (warning) await warn(warning)
  }

  return {
    isCurrent, setCurrent, isEntryOfRack, isAudited, isOnlyStatus, giveOnlyAnswer, pressStatus, pressQuantity, showSide,
  }
}

export type LineEntry = ReturnType<typeof createLineEntry>
