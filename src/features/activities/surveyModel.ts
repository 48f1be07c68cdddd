import { activityStatus, activityType } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { tellNotYet } from '../../shell/homeMenu'
import { main } from '../../shell/main'
import { guardWork } from '../../shell/unsavedWork'
import { confirm, createRequests, notePopUp, popUpMenu, runAction } from '../../ui'
import { kindOf } from './answerKinds'
import { createAnswering } from './answering'
import { isChecked } from './auditing'
import { createContract, fillContractSurvey, isUnsignedContract } from './contracts/contractModel'
import { leaving } from './leaving'
import type { LineFamily } from './lineQueries'
import {
  closedEditor,
  isAdHoc,
  isContract,
  isSameResult,
  isSigned,
  opened,
  revision,
  setOpened,
  statusToSave,
  touch,
  type OpenActivity,
} from './openActivity'
import { deleteActivity, isUnsaved, reopenActivity, saveActivity } from './saving'

/** How each type is worked on. One that isn't here says that its screen is still to come. */
const screenOf: Partial<Record<number, LineFamily>> = {
  [activityType.note]: 'note',
  [activityType.survey]: 'survey',
  [activityType.optionalSurvey]: 'survey',
  [activityType.commitment]: 'commitment',
  [activityType.adHoc]: 'survey',
  [activityType.contract]: 'survey',
}

/** Opens what a visit records, and stores it when its user goes back. */
export function createSurvey() {
  const { ask, save } = createRequests()
  const show = (): void => main().switchCards(ZORRovo.ActivityDetailSurvey, opened.title ?? opened.activity.name)
  const answering = createAnswering(show, () => openCommitment())
  const contract = createContract({ askOpen: () => answering.walk(opened.lines[1]), leave: () => main().ui.onUiBack() })

  function showOver(goBack: () => unknown): void {
    show()
    main().showBackButton(Lang.trans(isAdHoc() ? 'Done' : 'Activities'), goBack)
  }

  async function read(opening: OpenActivity): Promise<void> {
    const { cActivityId, cAccountId, cActivityResultId, cActivityTypeId } = opening.activity
    // What an ad hoc survey found last time says nothing of what was found now.
    const history = cActivityTypeId === activityType.adHoc && !cActivityResultId ? 0 : cAccountId
    const wanted = { family: screenOf[cActivityTypeId]!, cActivityId, cAccountId: history, cActivityResultId }
    const lines = await ask(() => handleRequest('getActivityResultDetailById', wanted))
    revision.current++
    setOpened({
      title: undefined,
      ...opening,
      isReadOnly: opening.isReadOnly || (isContract(opening.activity) && isSigned(opening.activity)),
      lines,
      signature: undefined,
      signing: undefined,
      isChanged: false,
      editor: { ...closedEditor },
    })
    if (isUnsignedContract()) await ask(fillContractSurvey)
    // The office has taken off all that was missing: the visit would wait for it for ever.
    const { activity, isReadOnly } = opened
    const wasIncomplete = !isReadOnly && activity.cActivityStatusId === activityStatus.incomplete
    if (wasIncomplete && statusToSave(activity, opened.lines) === activityStatus.complete) touch()
  }

  async function saveOpened(): Promise<void> {
    await save(saveActivity)
    await contract.warnUnsigned()
  }

  /** A note is recorded once it was read. */
  async function showNote(goBack: () => unknown): Promise<void> {
    await notePopUp.show(Lang.trans('Message'), opened.lines.map(({ details }) => details).join('\n'))
    if (!opened.isReadOnly && opened.activity.cActivityStatusId !== activityStatus.complete) await saveOpened()
    await goBack()
  }

  /** A new survey begins with its first question; a list of options would cover what it is about. */
  const beginsAtOnce = ({ activity, isReadOnly, lines: [first] }: typeof opened): boolean =>
    !isReadOnly &&
    !isAdHoc() &&
    !isChecked() &&
    !isContract(activity) &&
    activity.cActivityResultId === 0 &&
    !!first &&
    kindOf(first).control !== 'option'

  /** Takes the place of the questions that lead to it. What they were answered with stays until it is saved. */
  async function openCommitment(leadBack?: () => void): Promise<void> {
    const { activity, cAccountStartEndTimeId, isReadOnly } = opened
    const screen = await load('CommitmentSurvey')
    answering.cancel()
    setOpened({ isChanged: false })
    await screen.initActivityCommSurvey({ activity: { ...activity }, cAccountStartEndTimeId, isReadOnly }, leadBack)
  }

  async function initActivityDetail(opening: OpenActivity, goBack: () => unknown): Promise<void> {
    const { name, cActivityTypeId, cActivityResultId, miscId } = opening.activity
    if (!screenOf[cActivityTypeId]) return tellNotYet(name)
    const leadBack = (): void => main().showBackButton(Lang.trans('Activities'), goBack)
    const isCommitment = cActivityTypeId === activityType.commitment
    if (isCommitment && cActivityResultId && miscId) {
      return (await load('CommitmentSurvey')).initActivityCommSurvey(opening, leadBack)
    }
    await Promise.all([read(opening), load('ActivityDetailSurvey')])
    // Some companies ask nothing before it.
    if (isCommitment && !opened.lines.length) return openCommitment(leadBack)
    if (cActivityTypeId === activityType.note) return showNote(goBack)
    showOver(goBack)
    await contract.checkMaterial()
    if (!beginsAtOnce(opened)) return
    // Where nothing is asked, whoever has read it is done.
    if (opened.lines.every((line) => kindOf(line).control === 'none')) return touch()
    await answering.walk(opened.lines[0])
  }

  const leave = leaving({
    isUnsaved,
    save: saveOpened,
    giveUp: () => setOpened({ isChanged: false }),
    savesAlone: () => iZOR.AutoSaveActivities() && !isAdHoc(),
  })

  const opens = guardWork({ screens: ['ActivityDetailSurvey'], openedBy: 'ActivityDetail', leave })

  /** With all that was answered. */
  const comesBack = ({ activity }: OpenActivity, goBack: () => unknown): false | (() => void) =>
    isUnsaved() && isSameResult(activity, opened.activity) && (() => showOver(goBack))

  async function remove(): Promise<void> {
    if (!(await confirm('final', Lang.trans('Warning'), Lang.trans('gen_msg_112')))) return
    await save(deleteActivity, undefined, { message: Lang.trans('Deleting') })
    main().ui.onUiBack()
  }

  const showMenu = (): Promise<void> => popUpMenu([
    { name: Lang.trans('Save'), look: 'confirm', press: saveOpened },
    ...(isUnsignedContract() ? [{ name: Lang.trans('Generate Contract'), press: contract.generateContract }] : []),
    { name: Lang.trans('Delete'), look: 'danger', press: remove },
  ])

  /** Goes on with what wasn't saved when the page went away. */
  async function resume(): Promise<void> {
    await Promise.all([reopenActivity(), load('ActivityDetailSurvey')])
    const goBack = await (await load('Activity')).returnTo(opened.activity)
    showOver(goBack)
    // Nobody waits for the user.
    runAction(contract.resume)
  }

  return {
    answering, contract, show, initActivityDetail: opens(initActivityDetail, { comesBack }), resume, showMenu,
  }
}

export type Survey = ReturnType<typeof createSurvey>
