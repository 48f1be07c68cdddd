import { createSignal } from 'solid-js'
import { createStore } from 'solid-js/store'
import { GetSetting } from '../../database/settings'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { keepWork, keptSetting } from '../../shell/keptWork'
import { checkLoginCredentials } from '../../shell/loginGate'
import { main } from '../../shell/main'
import { guardWork } from '../../shell/unsavedWork'
import { confirm, inform, runAction, warn, warning, wordsFor, type Scans } from '../../ui'
import { createCounting, type CountLine, type FirstCounts } from './counting'
import { createLineSaver, type LineStore } from './lineSaver'
import { giveAllBack, goOnWith, idsOf, lock, releaseUnused, settled, unlock, type LockedDocument } from './locks'
import { createQuestions, documentKind, tenMinutes, type DocumentKind } from './office'

/**
 * Picking and loading are one piece of work, with a table of what differs. It locks its documents in the office first
 * (`locks.ts`) and reads their lines then.
 */

/** What picking and loading do in their own ways. */
export interface Job<More> {
  kind: DocumentKind
  owner: 'PickingList' | 'LoadTruckSummary'
  card: 'PickingListEdit' | 'LoadTruckEdit'
  soundsOnTaps: boolean
  /** Before the numbers of the documents. */
  title: string
  readLines: (ids: number[]) => Promise<CountLine[]>
  /**
   * The documents with the status that they go back to, as it is right before their lock. Those that are missing
   * can't be had any more.
   */
  readDocuments: (ids: number[]) => Promise<LockedDocument[]>
  store?: LineStore
  noLines: string
  refusal: (ids: string) => string
  nothingCounted: string
  notAllCounted: string
  leaveQuestion: string
  /** Leads back to the list that the documents were chosen from. */
  showList: () => unknown
  /** Adds the steps of the way back, where the work is shown again at the start. */
  addSteps: (more: More) => void
  /** Tells the rest of the app which documents are being counted. */
  mark?: (ids: number[]) => void
  /** What else the work knows, when it begins. */
  begin: () => More
  resumed?: (more: More) => unknown
  /** The office was asked to take what was counted. Without its answer, nobody knows whether it has. */
  wasAsked: (more: More) => boolean
  /** Undoes what the office has taken, before the work is given up. Answers with what is left to do where it can't. */
  takeBack: (more: More) => Promise<More | undefined>
}

interface Copy<More> {
  documents: LockedDocument[]
  more: More
  isScanned?: boolean
  lines?: CountLine[]
  firstCounts?: FirstCounts
  standsAt?: number
}

const LONGEST_TITLE = 20

/**
 * Documents that are counted line by line, from their lock to their end. A closed page interrupts, and ends nothing.
 */
export function createWork<More extends object>(job: Job<More>) {
  const ask = createQuestions()
  const { counted, saveLines, storeRest, forgetUnsaved } = createLineSaver(job.store)
  const [work, setWork] = createStore({
    isRunning: false, isViewOnly: true, documents: [] as LockedDocument[],
    /** Nothing is counted while the counts are on their way: the office would get the older ones. */
    isSending: false,
    /** Somebody counts with a scanner, whether one was chosen in the settings or not. */
    isScanned: false,
  })
  const [more, setMore] = createSignal(job.begin())
  let revision = 0

  const counting = createCounting({
    soundsOnTaps: job.soundsOnTaps,
    changed(line) {
      revision++
      counted(line)
    },
  })

  const ids = (): number[] => idsOf(work.documents)
  const title = (): string => {
    const text = job.title + ids().join(',')
    return text.length > LONGEST_TITLE ? `${text.slice(0, LONGEST_TITLE)}...` : text
  }

  function scanned(code: string, scanNext: () => void): void {
    setWork({ isScanned: true })
    counting.scan(code)
    scanNext()
  }
  const scans = (): Scans => (work.isViewOnly || work.isSending ? 'refused' : scanned)

  function showCard(): void {
    if (main().ui.currentCard === ZORRovo[job.card]) return main().ui.navigationBar.setTitle(title())
    main().showBackButton(Lang.trans(job.kind === documentKind.order ? 'mainPicking' : 'mainLoadTruck'), job.showList)
    main().switchCards(ZORRovo[job.card], title())
  }

  const keeper = keepWork<Copy<More>>({
    owner: job.owner,
    isUnsaved: () => work.isRunning,
    onScreen: () => ({
      documents: work.documents, more: more(), isScanned: work.isScanned,
      lines: job.store ? undefined : counting.copy(), firstCounts: counting.firstCounts(),
      standsAt: counting.standsAt(),
    }),
    revision: () => revision + counting.list.reached,
    storeRest,
    async release() {
      forgetUnsaved()
      await giveAllBack()
    },
    async show({ documents, more: known, isScanned = false, lines, firstCounts, standsAt }) {
      const found = lines ?? (await job.store!.read(idsOf(documents)))
      counting.load(found, firstCounts, standsAt)
      setWork({ isRunning: true, isViewOnly: false, documents, isScanned })
      // A copy may be older than the app.
      setMore(() => ({ ...job.begin(), ...known }))
      goOnWith(job.kind, idsOf(documents))
    },
  })

  /** Without waiting for the next second: what the copy says decides over locks, and over what is sent again. */
  async function keepNow(): Promise<void> {
    for (let busy = keeper.untilAtRest(); busy; busy = keeper.untilAtRest()) await busy
    await keeper.keep()
  }

  /** A change of what the work knows, such as how far the office has come. */
  async function know(change: Partial<More>): Promise<void> {
    setMore((known) => ({ ...known, ...change }))
    revision++
    await keepNow()
  }

  /** First the lock, then the lines: others may have counted until then. */
  async function begin(chosen: number[]): Promise<void> {
    const answer = await ask(async () => {
      // What an earlier try has left locked would show that status.
      await unlock(job.kind)
      const documents = await job.readDocuments(chosen)
      const gone = chosen.filter((id) => !idsOf(documents).includes(id))
      const refused = gone.length ? gone : await lock(job.kind, documents)
      if (refused.length) return { documents, refused, lines: [] }
      try {
        const lines = await job.readLines(chosen)
        if (lines.length) await job.store?.save(lines)
        else void unlock(job.kind)
        return { documents, refused, lines }
      } catch (failure) {
        void unlock(job.kind)
        throw failure
      }
    })
    if (answer.refused.length) {
      await inform(job.refusal(answer.refused.join(',')))
      // Whoever has looked at them first goes back the way they came.
      return void (main().ui.currentCard === ZORRovo[job.card] ? main().ui.onUiBack() : job.showList())
    }
    if (!answer.lines.length) return warn(job.noLines)
    counting.load(answer.lines)
    setWork({ isRunning: true, isViewOnly: false, documents: answer.documents, isScanned: false })
    setMore(() => job.begin())
    revision++
    job.mark?.(ids())
    showCard()
    await keepNow()
  }

  async function view(chosen: number[]): Promise<void> {
    const lines = await ask(() => job.readLines(chosen))
    if (!lines.length) return warn(job.noLines)
    counting.load(lines)
    // Who only looks has nothing to give back.
    setWork({ isViewOnly: true, documents: chosen.map((id) => ({ id, before: 0 })) })
    showCard()
  }

  async function open(chosen: number[], isViewOnly: boolean): Promise<void> {
    if (chosen.length) await (isViewOnly ? view(chosen) : begin(chosen))
  }

  /** Nothing is left to be done, or nothing is wanted any more. */
  async function end(): Promise<void> {
    forgetUnsaved()
    const ended = ids()
    setWork({ isRunning: false, isViewOnly: true })
    job.mark?.([])
    await keepNow()
    await job.store?.drop(ended)
  }

  /** Only once the office has answered what it was asked: until then, its user stays. */
  async function giveUp(next: () => void): Promise<void> {
    if (!(await confirm('final', Lang.trans('Warning'), job.leaveQuestion))) return
    if (job.wasAsked(more())) {
      const left = await ask(() => job.takeBack(more()).catch((failure: unknown) => {
        throw warning(`${wordsFor(failure)}\n\n${Lang.trans('answer_first')}`)
      }), tenMinutes)
      if (left) {
        await know(left)
        return void (await job.resumed?.(left))
      }
    }
    await end()
    // Whoever doesn't log in leaves all the same: the locks are given back with the next login.
    const refused = await ((await checkLoginCredentials()) ? ask(() => unlock(job.kind)) : unlock(job.kind))
    // Read before the list behind it has a message of its own.
    if (!refused) await inform(Lang.trans('still_locked'))
    else if (refused.length) await inform(job.refusal(refused.join(',')))
    next()
  }

  // An earlier page may have closed before the office had answered. Others can't even see what is locked.
  void releaseUnused()

  guardWork({ screens: [job.card], openedBy: job.card, leave: (next) => (work.isRunning ? giveUp(next) : next()) })

  /** Shows the work again, after a start of the app or when its list is opened. */
  async function resume(): Promise<void> {
    if (!work.isRunning && !GetSetting(keptSetting(job.owner))) return void job.showList()
    if (!work.isRunning) await keeper.reopen()
    if (main().ui.currentCard === ZORRovo[job.card]) return
    job.mark?.(ids())
    job.addSteps(more())
    showCard()
    // The start of the app waits for this, and not for the office.
    runAction(() => job.resumed?.(more()))
  }

  /** Each time the list of documents is read: work that was left open goes first. */
  async function refresh(readList: () => Promise<void>): Promise<void> {
    if (work.isRunning || GetSetting(keptSetting(job.owner))) return resume()
    // Nobody counts here: also what was locked after the user had stopped waiting is free again.
    await ask(() => unlock(job.kind))
    await readList()
  }

  /** The counts are on their way as long as the task runs, however long its user waits for it. */
  const send = <T>(task: () => Promise<T>, options?: { timeout: number }): Promise<T> => ask(() => {
    setWork({ isSending: true })
    return task().finally(() => setWork({ isSending: false }))
  }, options)

  /** Whether the counted lines may go to the office. */
  async function isReady(): Promise<boolean> {
    if (!counting.hasGoods()) {
      await warn(job.nothingCounted)
      return false
    }
    if (!counting.isComplete() && !(await confirm('final', Lang.trans('Warning'), job.notAllCounted))) {
      counting.showDiffering()
      return false
    }
    return checkLoginCredentials()
  }

  return {
    work, more, know, counting, ids, open, resume, refresh, end, scans, send, isReady, saveLines,
    /** From looking to counting. */
    take: (): Promise<void> => open(ids(), false),
    settled: (done: number[]): Promise<unknown> => settled(job.kind, done),
  }
}

export type Work = Pick<ReturnType<typeof createWork<object>>, 'work' | 'counting' | 'take'>
