import { signatureOf } from '../../database/accountCodes'
import { activityType } from '../../database/activityCodes'
import { handleRequest } from '../../framework/commands'
import { fill } from '../../framework/values'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { openFile } from '../../shell/devices/documentFiles'
import { untilViewerCloses } from '../../shell/fileViewer/shownFile'
import { main } from '../../shell/main'
import { askText, confirm, listgeneralOptions, neighbourOf, openSignature, warn } from '../../ui'
import { chosenIds, kindOf, type Control, type EditorControl, type Entries, type Option } from './answerKinds'
import { auditChoice, chooseAudit, hasAudit, isChecked } from './auditing'
import { noteFinding, photographFinding } from './findings'
import { CHECKED, isRuledOut, UNANSWERED, type Question } from './lines'
import {
  documentOf,
  enter,
  isAdHoc,
  isForm,
  opened,
  photosOf,
  revision,
  setOpened,
  settleBelow,
  touch,
  type Recorded,
} from './openActivity'

/** What the editor's field holds of an answer that is there already. */
const typedIn = (question: Question): string =>
  (isRuledOut(question) ? '' : (kindOf(question).typed?.(question) ?? ''))

/** Names only the bounds that there are. */
function rangeText({ minValue, maxValue }: Question): string {
  if (minValue !== null && maxValue !== null)
    return fill(Lang.trans('gen_msg_115'), minValue).replace('{%}', String(maxValue))
  if (minValue !== null) return fill(Lang.trans('Please enter a number of at least {}'), minValue)
  if (maxValue !== null) return fill(Lang.trans('Please enter a number of at most {}'), maxValue)
  return Lang.trans('Please enter a number!')
}

const FROM_LAST_VISIT = 1
const BY_RULE = 3

/**
 * What a question is filled with from what the visit has found elsewhere. The rule names what to count, and is never
 * run as a program.
 */
export async function countByRule(rule: string): Promise<[question: Question, entry: Entries[Control]] | undefined> {
  const [, legend, target] = /^\s*getRatingSKUCount\s*\(\s*(\d+)\s*,\s*(\d+)\s*\)\s*;?\s*$/.exec(rule) ?? []
  const question = opened.lines.find(({ cActivityDetailId }) => cActivityDetailId === Number(target))
  if (!question || question.cActivityResultDetailId > 0 || !opened.cAccountStartEndTimeId) return undefined
  const count = await handleRequest('getRatingSKUCount', {
    cAccountStartEndTimeId: opened.cAccountStartEndTimeId,
    cActivityLegendId: Number(legend),
  })
  const entry = kindOf(question).known?.(String(count))
  return entry === undefined ? undefined : [question, entry]
}

/** The customer wants to commit. */
const leadsToCommitment = (question: Question): boolean =>
  opened.activity.cActivityTypeId === activityType.commitment &&
  !question.parentId &&
  !!kindOf(question).opensCommitment &&
  question.resultValue === 1

type Asker = (question: Question) => unknown

/** Walks the user through the questions, one at a time. */
export function createAnswering(showSurvey: () => void, openCommitment: () => unknown) {
  const setEditor = (state: Partial<Recorded['editor']>): void => setOpened('editor', state)
  const current = (): Question | undefined =>
    opened.lines.find(({ cActivityDetailId }) => cActivityDetailId === opened.editor.question)
  const beside = (question: Question | undefined, step: 1 | -1 = 1): Question | undefined =>
    neighbourOf({ among: opened.lines, shown: question }, step)
  const close = (): void => setEditor({ isOpen: false })
  /** Before something was typed; a page that came back doesn't know. */
  let wasChanged = true

  /** What was typed goes. Whoever has done nothing else has recorded nothing, and nothing of it comes back later. */
  function cancel(): void {
    close()
    revision.current++
    setOpened({ isChanged: wasChanged && opened.isChanged })
  }

  /** Whether the question applies, and what can be known without asking. */
  async function prepare(question: Question): Promise<void> {
    const parent = opened.lines.find(({ cActivityDetailId }) => cActivityDetailId === question.parentId)
    if (parent && settleBelow(parent)) touch()
    const isAnswered = question.resultValue !== UNANSWERED || kindOf(question).isAnswered(question)
    if (!question.autoFill || isAnswered || isRuledOut(question)) return
    if (question.autoFillType === BY_RULE) {
      const counted = await countByRule(question.autoFillValue)
      return void (counted && enter(...counted))
    }
    const earlier = question.autoFillType === FROM_LAST_VISIT ? kindOf(question).earlier?.(question) : undefined
    if (earlier !== undefined) enter(question, earlier)
  }

  const isPassedOver = (question: Question, step: 1 | -1): boolean => {
    const kind = kindOf(question)
    return (
      kind.control === 'none' ||
      isRuledOut(question) ||
      (step > 0 && kind.isAnswered(question))
    )
  }

  /** Asks the next question that needs an answer; backwards also those that have one. */
  async function walk(from: Question | undefined, step: 1 | -1 = 1): Promise<unknown> {
    for (let question = from; question; question = beside(question, step)) {
      await prepare(question)
      if (!isPassedOver(question, step)) return ask(question)
    }
    // Before the first question there is nothing: the user stays on it.
    if (step > 0) close()
  }

  const goOn = (): Promise<unknown> => walk(beside(current()))

  async function askPhotos(question: Question): Promise<void> {
    const camera = await load('Camera')
    const count = await camera.showPhotos(
      photosOf(question),
      () => main().showBackButton(Lang.trans('Done'), showSurvey),
      { title: question.details },
    )
    if (main().ui.currentCard !== ZORRovo.ActivityDetailSurvey) return
    enter(question, count)
    await goOn()
  }

  async function askSignature(question: Question): Promise<void> {
    const stored = await handleRequest('getImageByPkId', [opened.activity.cActivityResultId, signatureOf.result])
    const drawing = await openSignature({ signature: opened.signature ?? stored?.image })
    if (drawing === undefined) return
    setOpened({ signature: drawing })
    enter(question, drawing !== '')
  }

  /** Its usual answer stands there chosen; the user only confirms it. */
  const proposed = (question: Question): number[] => {
    if (kindOf(question).isMulti) return chosenIds(question)
    if (question.resultValue !== UNANSWERED) return [question.resultValue]
    const isFilled = question.autoFill && question.autoFillType === FROM_LAST_VISIT
    return isFilled && Number(question.resultValueH1) > 0 ? [Number(question.resultValueH1)] : []
  }

  /** Auditors note and photograph each option by itself. What was chosen so far stays while the photos are on show. */
  function findingButtons(question: Question, title: string) {
    if (!hasAudit(question) || !kindOf(question).isMulti) return []
    return [
      { icon: 'compose', label: Lang.trans('Note'), press: (option: Option) => noteFinding(question, option) },
      {
        icon: 'camera',
        label: Lang.trans('Take_Photo'),
        async press(option: Option, { chosen, close }: { chosen: Option[]; close: () => void }) {
          close()
          enter(question, chosen)
          const goBack = async (): Promise<void> => {
            showSurvey()
            await askOption(current()!, title)
          }
          await photographFinding(question, goBack, option)
        },
      },
    ] as const
  }

  async function askOption(question: Question, title = question.details): Promise<void> {
    const options = await handleRequest('getActivityLegendXrefById', question.cActivityLegendId)
    // Only in ad hoc surveys can the user add what is missing.
    if (options.length < 2 && !isAdHoc()) {
      const [only] = options
      if (!only) return
      enter(question, [{ ...only, name: CHECKED }])
      return void (await goOn())
    }
    const choice = await listgeneralOptions<Option>({
      title,
      options,
      value: proposed(question),
      isMulti: kindOf(question).isMulti,
      hasClear: true,
      hasNew: isAdHoc(),
      rowButtons: findingButtons(question, title),
    })
    if (choice === 'new') return addOption(question)
    if (choice === undefined) return
    enter(question, choice === 'clear' ? [] : choice)
    if (choice === 'clear') return
    await auditChoice(current()!)
    if (!isChecked()) await goOn()
  }

  async function addOption(question: Question): Promise<void> {
    const name = (await askText(question.details, Lang.trans('Enter New Option:')))?.trim()
    if (name) await handleRequest('saveActivityLegendXref', { cActivityLegendId: question.cActivityLegendId, name })
    await askOption(question)
  }

  async function askDocument(question: Question): Promise<void> {
    // Whoever only reads a contract hasn't begun it.
    if (isForm(question)) return openFile(documentOf(question), question.details)
    enter(question, true)
    const offer = fill(Lang.trans('gen_msg_125'), question.details)
    if (await confirm('harmless', Lang.trans('Info'), offer)) {
      await openFile(documentOf(question), question.details)
      await untilViewerCloses()
    }
    await goOn()
  }

  /** How questions are asked that the editor has no control for. */
  const askers: Record<Exclude<Control, EditorControl>, Asker> & Partial<Record<EditorControl, undefined>> = {
    photos: askPhotos,
    signature: askSignature,
    option: (question) => askOption(question),
    document: askDocument,
    none: goOn,
  }

  function ask(question: Question): unknown {
    const asker = askers[kindOf(question).control]
    wasChanged = opened.isChanged
    // All at once: a field that appears with the last question's text would keep it.
    setEditor({ question: question.cActivityDetailId, isOpen: !asker, entry: typedIn(question) })
    return asker?.(question)
  }

  /** Of several options each may be one that the auditor finds; of other answers the audit has questions. */
  async function audit(question: Question): Promise<void> {
    if (!kindOf(question).isMulti) return chooseAudit(question)
    setEditor({ question: question.cActivityDetailId })
    const [first] = await handleRequest('getAuditQuestions', question.cAuditId)
    await askOption(question, first ? `(${Lang.label('Audit')} ${first.name}) ${question.details}` : question.details)
  }

  /** The question that was tapped, answered or not; where it takes no answer, the next one. */
  async function open(question: Question): Promise<unknown> {
    // A contract can be read at any time.
    if (isForm(question)) return ask(question)
    if (opened.isReadOnly || isChecked()) return
    await prepare(question)
    await (isPassedOver(question, -1) ? walk(beside(question)) : ask(question))
  }

  const isTyped = (): boolean =>
    opened.editor.isOpen && !kindOf(current()!).isTapped && opened.editor.entry !== typedIn(current()!)

  /** Stores what stands in the field. False where the question can't take it: it stays there to be mended. */
  async function storeEntry(entry: Entries[keyof Entries] = opened.editor.entry): Promise<boolean> {
    const question = current()!
    if (enter(question, entry)) return true
    await warn(rangeText(question))
    return false
  }

  async function answer(entry?: Entries[keyof Entries]): Promise<void> {
    if (!(await storeEntry(entry))) return
    await (leadsToCommitment(current()!) ? openCommitment() : goOn())
  }

  /** What was typed goes along, whichever way the user leaves the question. */
  async function turn(step: 1 | -1): Promise<void> {
    if (!isTyped() || (await storeEntry())) await walk(beside(current(), step), step)
  }

  function putAside(): void {
    if (isTyped()) enter(current()!, opened.editor.entry)
    close()
  }

  return {
    current,
    open,
    audit,
    answer,
    turn,
    putAside,
    cancel,
    walk,
    type: (entry: string): void => {
      if (entry === opened.editor.entry) return
      setEditor({ entry })
      touch()
    },
  }
}

export type Answering = ReturnType<typeof createAnswering>
