/*
 * Plays a user who works through the app's own models by chance. A test calls openPage first,
 * which makes the shell and registers the screens, and hearPagesClose before any page may close.
 * Then takeStep looks up what the current card allows, draws one action and hands it to act, which
 * waits until the database is at rest. Questions of the app are answered through user.looksAt, and
 * unexpected errors gather in worker.crashes. At the end goHomeForTheNight closes the visit and
 * the shift.
 */
import { vi } from 'vitest'
import '../commands'
import { activityType } from '../database/activityCodes'
import { iZOR } from '../database/iZOR'
import '../database/models'
import { kindOf } from '../features/activities/answerKinds'
import { hasAudit } from '../features/activities/auditing'
import { createCommitment } from '../features/activities/commitments/commitmentModel'
import { offeredLines, setCommitment } from '../features/activities/commitments/openCommitment'
import { noteFinding, photographFinding } from '../features/activities/findings'
import { isRuledOut, type Question } from '../features/activities/lines'
import { closedEditor, opened, setOpened } from '../features/activities/openActivity'
import { createRacks } from '../features/activities/racks/rackModel'
import { allLines, scan, setScan } from '../features/activities/scans/openScan'
import { createScanDocuments } from '../features/activities/scans/scanDocuments'
import { showScanMenu } from '../features/activities/scans/scanMenu'
import { createScan } from '../features/activities/scans/scanModel'
import { createSurvey } from '../features/activities/surveyModel'
import { clock } from '../features/clock/clock'
import { createPhotos } from '../features/files/photoModel'
import { createNotes } from '../features/notes/noteEditor'
import type { Question as NoteQuestion } from '../features/notes/screens'
import { emptyOrder, order as openOrder, setOrder } from '../features/orders/document/document'
import { lines as orderLines } from '../features/orders/document/lines'
import { createOrder } from '../features/orders/orderModel'
import { change as changeTask, opened as openedTask, setOpened as setTask } from '../features/tasks/openTask'
import { taskType } from '../features/tasks/task'
import { createTaskEditor } from '../features/tasks/taskEditor'
import { createAdHoc } from '../features/visits/adHocModel'
import { holdsEnd } from '../features/visits/rowKinds'
import { rowType, timeStatus } from '../features/visits/rowTypes'
import { createVisit } from '../features/visits/visitModel'
import { Engine } from '../framework/engine'
import { onProblem } from '../framework/problems'
import { ZORRovo } from '../framework/zorRovo'
import { keepThroughClosing, keptSettings } from '../shell/keptWork'
import { main } from '../shell/main'
import { leaveScreen } from '../shell/unsavedWork'
import { keyPad } from '../ui'
import { Refusal } from '../ui/failures'
import { luckOf, rows } from './company'
import { fakeCard, useShell } from './shell'
import { user } from './user'

/** Somebody who works in stores, does what luck says, and has the app's own screens, but for what they look like. */
export const worker = {
  luck: luckOf(1),
  /** The customers and the kinds of visits to them. */
  shops: [] as [cAccountId: number, cActivityGroupId: number][],
  /** What went wrong, and no user could do anything about. */
  crashes: [] as unknown[],
}
/**
 * Reads worker.luck at each call, so another source of luck put there takes effect at once. Each
 * call uses up a draw, so an added or removed call shifts all later choices.
 */
const one = <T>(choices: readonly T[]): T => worker.luck.one(choices)
export const chance = (share: number): boolean => worker.luck.next() < share
/**
 * A draw of 0.5 gives 'T500000'.
 */
const text = (): string => `T${Math.floor(worker.luck.next() * 1e6)}`
/**
 * Takes the place of the note screen: the text is kept at once, and the caller gets it back as if
 * it had been typed.
 */
async function askNote({ keep }: NoteQuestion): Promise<string> {
  const note = text()
  await keep(note)
  return note
}

/**
 * Replaced by each openPage. Functions here must read it when they run and not hold on to an
 * earlier one.
 */
let shell: ReturnType<typeof useShell>
/**
 * The models are made once and outlive every page, which is why openPage has to empty the state
 * they share.
 */
const [visit, survey, scanner, racks] = [createVisit(), createSurvey(), createScan(), createRacks()]
const [commitment, adHoc, photos, notes] = [createCommitment(), createAdHoc(), createPhotos(), createNotes()]
const [task, order] = [createTaskEditor(), createOrder()]
const documents = createScanDocuments({ card: 'ActivityScanDetail', save: scanner.saveOpened, show: scanner.show })
const openVisit = visit.opens(visit.initActivity, { comesBack: visit.comesBack })
const home = fakeCard('Home', { open: () => {}, checkNavSecurity: () => {} })
const goHome = (): void => main().switchCards(home)
const leadHome = (): void => main().showBackButton('', goHome)

/**
 * Gives a card an onShow that puts its menu on the third button, where shell.third finds it.
 * Spread after a model, it takes the place of an onShow the model may have.
 */
const menu = (show: () => unknown) => ({ onShow: () => main().showThirdButton('', show) })
const scanMenu = (save: () => Promise<unknown>, { saving }: Pick<typeof racks, 'saving'>) =>
  menu(() => showScanMenu({ lines: allLines, statuses: scanner.state.statuses, save, saving }))
/**
 * The id of a card is also its key in actions. A card without an entry there can only be left by
 * going back.
 */
const screens = {
  Home: home,
  Activity: fakeCard('Activity', { ...visit, onShow: visit.activate, initActivity: openVisit }),
  ActivityDetail: survey,
  ActivityDetailSurvey: fakeCard('ActivityDetailSurvey', menu(survey.showMenu)),
  ActivityScanDetail: fakeCard('ActivityScanDetail', {
    ...scanner, ...scanMenu(scanner.saveOpened, scanner),
    initScan: scanner.opens(scanner.initScan, { comesBack: scanner.comesBack }),
  }),
  RackMgr: fakeCard('RackMgr', racks),
  RackMgrMulti: fakeCard('RackMgrMulti', scanMenu(racks.saveOpened, racks)),
  RackMgrEdit: fakeCard('RackMgrEdit'),
  CommitmentSurvey: fakeCard('CommitmentSurvey', { ...commitment, ...menu(commitment.showMenu) }),
  ActivityAdHoc: fakeCard('ActivityAdHoc', adHoc),
  Camera: fakeCard('Camera', { ...photos, onHide: photos.left }),
  EditTask: fakeCard('EditTask', { ...task.openers, resume: task.resume }),
  Tasks: fakeCard('Tasks', { returnTo: () => goHome }),
  Notes: { ...notes, askNote },
  Order: fakeCard('Order', { ...order.openers, resume: order.resume }),
  OrderEditList: fakeCard('OrderEditList', { editAllItems: () => {} }),
  AccountPhotos: fakeCard('AccountPhotos', { showAccountPhotos: () => {} }),
  RetailAuthGrid: fakeCard('RetailAuthGrid'),
  Login: { showLogin: async () => false },
  RunLog: { begin: () => () => {} },
}

/** With what the question takes. */
function answer(): unknown {
  // Needs an open question. The limits are taken out here because only numbers use them.
  const { minValue, maxValue, ...question } = survey.answering.current()!
  const { control } = kindOf(question)
  if (control !== 'number') return survey.answering.answer(control === 'yesNo' ? one([0, 1]) : text())
  const [least, most] = [Number(minValue ?? 0), Number(maxValue ?? 50)]
  // With no limits given, the range is 0 to 50, and a draw of 0.5 enters '25'.
  return survey.answering.answer(String(Math.floor(least + worker.luck.next() * (most - least))))
}
/** Up to the photos, which are taken on another screen. */
async function answerAll(): Promise<void> {
  const isPhoto = (line: Question): boolean => kindOf(line).control === 'photos'
  // A question takes one turn to open and another to answer. The limit ends the loop when the
  // answers lead nowhere, and a change of card ends it as well.
  for (let turn = 0; turn < 30 && shell.shown() === 'ActivityDetailSurvey'; turn++) {
    const left = opened.lines.filter((line) => !kindOf(line).isAnswered(line) && !isRuledOut(line))
    // Photo questions come last, since the function returns after opening one and whatever else
    // was unanswered would be left.
    const question = left.find((line) => !isPhoto(line)) ?? left[0]
    if (opened.editor.isOpen) await answer()
    else if (question) await survey.answering.open(question)
    if (!question || isPhoto(question)) return
  }
}
function findSomething(): unknown {
  // In a read-only activity nothing is audited, and the function returns 0 without using up a
  // draw.
  const audited = opened.isReadOnly ? [] : opened.lines.filter(hasAudit)
  const photograph = (question: typeof audited[0]) => photographFinding(question, survey.show)
  return audited.length && one([survey.answering.audit, noteFinding, photograph])(one(audited))
}

const pick = (choose: (names: string[]) => string | undefined): void => {
  // The choice is made when the user looks, not now, so it sees the names of the menu that opens
  // afterwards. It holds until looksAt is set again.
  user.looksAt = () => Object.assign(user, { says: 'yes', picks: choose(user.offered.at(-1) ?? []) })
}
/** Custom scans have an answer for each product: what is half done there is given up. */
function markRest(): unknown {
  // Must come before the menu opens. The first entry that starts with 'Mark' wins, and 'Delete' is
  // taken only where there is none.
  pick((names) => names.find((name) => name.startsWith('Mark')) ?? 'Delete')
  return shell.third()
}

function saveRack(): unknown {
  const { entry, offered, type, saveRack: save } = racks.editor
  // A rack that has a size keeps it. Otherwise one of the offered sizes is drawn, or 0 stands
  // where none is offered.
  const size = entry.size || one(offered.sizes)?.Id || 0
  type({ size, quantity: '1', lane: text() })
  return save()
}

async function writeNote(begin: () => unknown): Promise<void> {
  await notes.showNotes(one(worker.shops)[0])
  await begin()
  // What begin does may open no editor, for instance when there is no note to tap; then nothing is
  // written.
  if (!notes.editor.shown) return
  notes.enter(text())
  await notes.saveNote()
}

async function takePhoto(): Promise<void> {
  await photos.takePhoto()
  if (!photos.state.editor.isOpen) return
  photos.change({ title: text(), note: photos.state.owner.kind === 'activity' ? text() : '' })
  // Saving stands there twice, so half of the photos are saved, a quarter are closed and a quarter
  // deleted.
  await one([photos.savePhoto, photos.savePhoto, photos.closeEditor, photos.deletePhoto])()
}

async function openTask(): Promise<void> {
  // Sorted, so that the same draw finds the same task however the database would order the rows.
  const tasks = await rows('SELECT cTaskId FROM cTask WHERE active = 1 ORDER BY insertDateTime')
  if (tasks.length) await task.openers.openTask(Number(one(tasks)[0]), { leadBack: leadHome })
}

async function sell(): Promise<void> {
  if (openOrder.bReadOnly) return
  order.entry.typeCode(one(['10001', '10009', '10017']))
  await order.entry.typeQuantity(one(['1', '2', '5']))
  await order.entry.add()
}

/**
 * The first call starts a chosen time entry and a later one ends it while it runs; in any other
 * state nothing happens.
 */
function measureTime(): unknown {
  const entry = visit.rows().find(({ cActivityTypeId }) => cActivityTypeId === rowType.time)
  if (entry?.cActivityStatusId === timeStatus.chosen) return visit.times.start(entry)
  return entry?.cActivityStatusId === timeStatus.running && visit.times.end(entry)
}

/** For what is there only now and then. */
const some = <T>(from: readonly T[], action: (chosen: T) => unknown): unknown => from.length && action(one(from))

/**
 * An action may find that its condition doesn't hold and do nothing. It still counts as a step.
 */
type Actions = Record<string, () => unknown>
/** What can be done on each screen. */
const actions: Record<string, Actions> = {
  Home: {
    visit: () => {
      const [cAccountId, cActivityGroupId] = one(worker.shops)
      // A visit in progress is resumed, so that no second one is begun beside it.
      return iZOR.activityInProgress() ? visit.resumeVisit() : openVisit({ cAccountId, cActivityGroupId }, leadHome)
    },
    clockIn: clock.clockIn,
    clockOut: () => clock.shift() && clock.clockOut(),
    toDo: () => task.openers.newTask({ cTaskTypeId: taskType.toDo, name: text() }, { leadBack: leadHome }),
    openTask,
    note: () => writeNote(notes.newNote),
    changeNote: () => writeNote(() => some(notes.NotesStore.records, notes.onNoteTap)),
  },
  Activity: {
    start: () => !visit.isOpen() && visit.startVisit(),
    tap: () => some(visit.rows(), (row) => visit.tap(row)),
    measureTime,
    // Ends a visit in only 3 of 10 tries, which leaves time for work in it.
    end: () => chance(0.3) && visit.isOpen() && visit.endVisit(),
    menu: () => chance(0.1) && shell.third(),
  },
  ActivityDetailSurvey: {
    open: () => some(opened.lines, survey.answering.open),
    answer: () => opened.editor.isOpen && answer(),
    turn: () => opened.editor.isOpen && survey.answering.turn(one([1, -1])),
    finish: answerAll, findSomething, menu: () => chance(0.2) && shell.third(),
  },
  ActivityScanDetail: {
    scan: () => some(allLines(), ({ upcCode }) => scanner.searchUPC(upcCode)),
    status: () => some(scanner.rows(), scanner.pressStatus),
    enter: () => !scan.isReadOnly && some(scanner.rows(), scanner.pressQuantity),
    // Invoices are made only from product scans; the first result tells which kind of scan is
    // open.
    document: () => scan.results[0].cActivityTypeId === activityType.productScan && documents.createInvoice(),
    finish: markRest, menu: () => chance(0.5) && shell.third(),
  },
  RackMgr: {
    tap: () => some(racks.shown(), racks.openRack),
    add: () => racks.edit(), change: () => some(racks.shown(), racks.edit),
  },
  RackMgrEdit: { saveRack, delete: () => chance(0.2) && racks.editor.deleteRack() },
  RackMgrMulti: {
    count: () => some(racks.products(), (product) => racks.count(product, one(['lacking', 'untagged']), one([1, -1]))),
    finish: markRest, menu: () => shell.third(),
  },
  CommitmentSurvey: {
    enter: () => some(offeredLines(), commitment.enterQuantity),
    sign: commitment.askSignature, finish: () => shell.third(),
  },
  ActivityAdHoc: { add: () => !adHoc.list.isReadOnly && adHoc.open(), tap: () => some(adHoc.list.entries, adHoc.open) },
  Camera: { takePhoto },
  EditTask: {
    write: () => task.rules().canDescribe && changeTask({ name: text(), note: text() }),
    note: () => task.rules().showsNotes && !task.rules().isReadOnly && task.writeNote(),
    photo: () => task.rules().showsPhotos && task.showTaskPhotos(),
    // A read-only task offers no lines, so neither notes nor photos are added to them.
    line: () => some(task.rules().isReadOnly ? [] : openedTask.lines, one([task.writeLineNote, task.showLinePhotos])),
    start: () => task.rules().canStart && task.start(),
    save: task.saveTask, delete: () => chance(0.2) && task.rules().canDelete && task.deleteTask(),
  },
  Order: { sell, save: () => !openOrder.bReadOnly && orderLines.count && order.btnSave() },
}
/**
 * These names are entered a second time in the draw of takeStep. RackMgr has tap, add, change and
 * back, and tap and add come again, so tap has 2 chances in 6.
 */
const usual = ['visit', 'tap', 'add', 'saveRack', 'finish', 'enter', 'findSomething', 'takePhoto']
/**
 * An open contract form is closed first, and the card below it stays; only without one is the
 * screen left.
 */
const back = (): unknown =>
  (survey.contract.form() ? survey.contract.close() : leaveScreen(main().ui.currentCard, shell.back))

let jobs = 0
/**
 * The original must be taken before the next statement replaces it, or counted would call itself
 * without end.
 */
const { run } = Engine.prototype
// Counts the jobs of every engine from the moment this module is loaded. Arguments, results and
// errors pass through unchanged.
Engine.prototype.run = function counted(this: Engine, ...job: Parameters<typeof run>) {
  jobs++
  return run.apply(this, job)
}
const QUIET = 12
/**
 * A Refusal is a proper answer to the user and is dropped; everything else is recorded as a crash.
 */
const notice = (problem: unknown): unknown => problem instanceof Refusal || worker.crashes.push(problem)
/** Until nobody waits for the database any more: some actions end only with what the user does next. */
async function act(action: () => unknown): Promise<void> {
  // Not awaited, since an action may wait for a later step and would block this one. The async
  // wrapper turns an error thrown at once into a rejection, so that notice hears of both kinds.
  void (async () => action())().catch(notice)
  // Ends after 12 turns of the event loop in a row without a new job. If jobs goes from 5 to 6
  // during a turn, quiet falls back to 0. Only database jobs count: an action that waits for a
  // timer looks finished.
  for (let [quiet, seen] = [0, -1]; quiet < QUIET; quiet = seen === jobs ? quiet + 1 : 0) {
    seen = jobs
    await new Promise((resolve) => setImmediate(resolve))
  }
}

/** A page that knows nothing but what is stored. */
export function openPage(): void {
  setOpened({ isChanged: false, lines: [], signing: undefined, signature: undefined, editor: { ...closedEditor } })
  setScan({ isChanged: false, lines: [], results: [] })
  setCommitment({ isChanged: false, lines: [], signature: '' })
  setTask({ isChanged: false, lines: [] })
  setOrder(emptyOrder())
  orderLines.clear()
  // Comes after the state is emptied and before the first call of main(), which needs the new
  // shell. The database is left as it is.
  shell = useShell()
  Object.assign(ZORRovo, screens)
  Object.assign(main(), { goHome })
  Object.assign(keyPad, {
    // The key pad never stays open: it enters 0, 1, 3 or 7 at once.
    showCalc: (type: (entry: string) => unknown) => type(String(one([0, 1, 3, 7]))), isShown: () => false,
  })
  onProblem(notice)
  goHome()
}
/**
 * Set by hearPagesClose. Without that call, closing a page stores nothing and ends up among the
 * crashes.
 */
let keepAll: () => unknown
/** The phone closes the page, whatever is on it. What wasn't saved is there again. */
async function closePage(): Promise<void> {
  // The work must be stored before openPage empties the state. Only then can the screens resume
  // it.
  await act(keepAll)
  openPage()
  // The second part of the setting's name is the screen, so a name that ends in '.EditTask'
  // resumes the task editor. The cast to 'Order' is only for the type checker.
  for (const name of keptSettings()) await act(ZORRovo[name.split('.')[1] as 'Order']!.resume)
}
export function hearPagesClose(): void {
  const listeners: Record<string, () => unknown> = {}
  vi.stubGlobal('addEventListener', (name: string, listener: () => unknown) => { listeners[name] = listener })
  vi.spyOn(globalThis, 'setInterval').mockReturnValueOnce(0 as never)
  keepThroughClosing()
  keepAll = listeners.visibilitychange
}

export const isHome = (): boolean => shell.shown() === 'Home'

/** Does something that can be done now, and says what. Questions get any answer. */
export async function takeStep(): Promise<string> {
  const card = shell.shown()!
  const possible: Actions = { ...actions[card], back }
  const more = usual.filter((often) => possible[often])
  // One step in a hundred closes the page, on any card.
  const name = chance(0.01) ? 'closePage' : one([...Object.keys(possible), ...more])
  user.read = []
  // Drawn anew each time the user looks, so two questions in one step can get different answers.
  // 'yes' comes in 4 of 6 cases.
  user.looksAt = () => Object.assign(user, {
    says: one(['yes', 'yes', 'yes', 'yes', 'no', 'cancel']), types: text(), picks: one(user.offered.at(-1) ?? []),
  })
  await (name === 'closePage' ? closePage() : act(possible[name]))
  // Names the card on which the step began, as in 'Home.visit', even if another is on show by now.
  return `${card}.${name}`
}

/** Finishes whatever holds the visit open; where that fails, the visit goes. */
async function endVisit(): Promise<void> {
  // The list is fixed before the loop, so a row that only begins to hold the visit open during it
  // isn't handled.
  for (const row of visit.rows().filter(holdsEnd)) {
    await act(() => (row.cActivityTypeId === rowType.time ? visit.times.end(row) : visit.tap(row)))
    // Each rack has to be opened, marked and left by itself before the row as a whole can be
    // finished.
    for (const rack of shell.shown() === 'RackMgr' ? racks.standing() : []) {
      await act(() => racks.openRack(rack))
      await act(markRest)
      await act(back)
    }
    await act(() => actions[shell.shown()!].finish?.())
    // Finishing a survey stops at a photo question, which can lead to the camera.
    if (shell.shown() === 'Camera') await act(takePhoto)
    for (let tries = 0; tries < 5 && shell.shown() !== 'Activity'; tries++) await act(back)
  }
  await act(visit.endVisit)
  // Still open means that ending failed, so the visit is deleted through the menu.
  if (!visit.isOpen()) return
  pick(() => 'Delete Call')
  await act(shell.third)
}

export async function goHomeForTheNight(): Promise<void> {
  // A visit in progress takes several rounds: from Home it is resumed, then ended, then left.
  // After 60 rounds the loop gives up, and the shift is ended all the same.
  for (let tries = 0; tries < 60 && !(isHome() && !iZOR.activityInProgress()); tries++) {
    // What can't be stored is given up.
    const says = one(['yes', 'yes', 'yes', 'no'])
    // One answer holds for the whole round. The 'no' in 1 of 4 rounds gets past questions that
    // 'yes' would only bring back.
    user.looksAt = () => Object.assign(user, { says, picks: user.offered.at(-1)?.[0] })
    if (isHome()) await act(visit.resumeVisit)
    else if (shell.shown() === 'Activity' && visit.isOpen()) await endVisit()
    else await act(back)
  }
  await act(() => clock.shift() && clock.clockOut())
}
