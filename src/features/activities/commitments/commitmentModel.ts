/*
 * Runs the screen on which a customer chooses quantities, signs, and has the recap mailed. Opening
 * reads lines, offers, notes, signature and customer into the shared commitment store, and the
 * other actions work on that store. Saving checks first, asks for a missing signature next and
 * stores last; leaving and mailing both go through this same path. The database is reached by
 * named commands, and the saving itself is left to the functions in commitmentSaving.
 */
import { contactType, signatureOf } from '../../../database/accountCodes'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { addEmailContact } from '../../../shell/emailContacts'
import { checkLoginCredentials } from '../../../shell/loginGate'
import { main } from '../../../shell/main'
import { guardWork } from '../../../shell/unsavedWork'
import type { Recap } from '../../../sync/emailFiles'
import {
  confirm, coverApp, createRequests, inform, keyPad, listgeneralOptions, openSignature, popUpMenu, warn,
  warning,
} from '../../../ui'
import { mailRecap } from '../../mail/sendMail'
import { leaving } from '../leaving'
import { isSameResult, type OpenActivity } from '../openActivity'
import type { CommitmentLine } from './commitment'
import { pictureOf } from './commitmentPictures'
import {
  checkCommitment, deleteCommitment, isSent, isUnsaved, recapToMail, recipients, reopenCommitment, saveCommitment,
  saveRecipients,
} from './commitmentSaving'
import {
  commitment, committedLines, enter, note, revision, setCommitment, sign, type CommitmentTab,
} from './openCommitment'

/**
 * Undefined when the line has no element on the page at the moment; the keypad is then opened
 * without one.
 */
const rowOf = ({ cActivityDetailId }: CommitmentLine): HTMLElement | undefined =>
  document.querySelector<HTMLElement>(`[data-line='${cActivityDetailId}']`) ?? undefined

/** What a customer commits to take, of several vendors, and signs. */
export function createCommitment() {
  const { ask, save } = createRequests()

  const show = (): void => main().switchCards(ZORRovo.CommitmentSurvey, commitment.title ?? commitment.activity.name)

  async function read(opening: OpenActivity): Promise<void> {
    const { cActivityId, cActivityResultId, cAccountId } = opening.activity
    // The five reads run side by side, and the store is only replaced after all have answered, so
    // it never holds half of one commitment and half of another.
    const [lines, offers, notes, signed, customer] = await ask(() =>
      Promise.all([
        handleRequest('getCommitmentLines', { cActivityId, cActivityResultId }),
        handleRequest('getCommSrvVendors', cActivityId),
        handleRequest('getCommitmentNotes', cActivityResultId),
        handleRequest('getImageByPkId', [cActivityResultId, signatureOf.result]),
        handleRequest('getCustomerById', { key: cAccountId, active: 'any' }),
      ]),
    )
    // A save that is still running compares this number before it clears isChanged. Raising it
    // keeps that save from marking the newly opened commitment as saved.
    revision.current++
    // The notes row is written with each commitment, so its presence shows that one is stored. The
    // signature to keep and the first tab both depend on it.
    const isStored = !!notes
    // A new commitment suggests the customer's own address for the recap, or none when the
    // customer has no email.
    const nothingNoted = { refNumber: '', recipients: String(customer.email ?? ''), memo: '', supplier: 0 }
    // The title is reset before opening is spread over it, so a title from the last commitment
    // can't remain when this opening brings none.
    setCommitment({
      title: undefined,
      ...opening,
      lines,
      offers,
      customer,
      notes: notes ?? nothingNoted,
      sendsMail: !!notes?.recipients,
      // The questions before a commitment may have been signed as well.
      signature: isStored ? (signed?.image ?? '') : '',
      isChanged: false,
      tab: isStored ? 'summary' : 'survey',
      // Nobody has to choose from one.
      offer: offers.length === 1 ? offers[0] : undefined,
    })
  }

  async function initActivityCommSurvey(opening: OpenActivity, leadBack?: () => void): Promise<void> {
    // Both must be done before show, which needs the card of the loaded screen and the title or
    // name from the store.
    await Promise.all([read(opening), load('CommitmentSurvey')])
    show()
    leadBack?.()
    // Asked only after the screen is up. Stored commitments start on the summary and a single
    // offer is chosen already, so neither leads to the question.
    if (commitment.tab === 'survey' && !commitment.offer) await chooseOffer()
  }

  /** Goes on with what wasn't saved when the page went away. */
  async function resume(): Promise<void> {
    // The kept work has to be back in the store first, as the next step takes the activity to
    // return to from there.
    await reopenCommitment()
    const goBack = await (await load('Activity')).returnTo(commitment.activity)
    show()
    main().showBackButton(Lang.trans('Activities'), goBack)
  }

  async function chooseOffer(by?: HTMLElement): Promise<void> {
    // A vendor is there once for each group of products.
    const options = commitment.offers.map(({ name }, Id) => ({ Id, name }))
    // The place in the list serves as Id, because the vendor's own would repeat: a vendor 601 with
    // two groups has two offers, told apart as 0 and 1. Without a chosen offer this is -1, which
    // marks no option.
    const value = commitment.offers.findIndex(({ name }) => name === commitment.offer?.name)
    const choice = await listgeneralOptions({ title: Lang.trans('Vendor'), options, value: [value], by })
    // Anything but a list means that nothing was picked, and the offer stays as it was.
    if (Array.isArray(choice)) setCommitment({ offer: commitment.offers[choice[0].Id] })
  }

  // Returns a promise only when the vendor still has to be chosen; otherwise the tab has changed
  // by the time this returns.
  function showTab(tab: CommitmentTab): Promise<void> | undefined {
    setCommitment({ tab })
    if (tab === 'survey' && !commitment.offer) return chooseOffer()
  }

  function enterQuantity(line: CommitmentLine): void {
    if (commitment.isReadOnly) return
    // A quantity of 0 opens the keypad empty, while 5 opens it with '5'.
    keyPad.showCalc((entry) => enter(line, entry), line.resultValue ? String(line.resultValue) : '', rowOf(line))
  }

  /** True once there is a signature. */
  async function askSignature(): Promise<boolean> {
    const { signature, isReadOnly, customer } = commitment
    const drawn = await openSignature({ signature, isReadOnly, of: [customer?.name ?? ''] })
    // Undefined means that the signature was left as it was. The answer below therefore looks at
    // the store, where an earlier signature still counts.
    if (drawn !== undefined) sign(drawn)
    return !!commitment.signature
  }

  /** Whoever lacks only the signature signs, and the commitment is stored. */
  async function saveOpened(): Promise<boolean> {
    // Once the office has the commitment, only the recipients can be saved, and this needs neither
    // the check nor a signature. Without changes it goes on to checkCommitment, which refuses it.
    if (isSent() && isUnsaved()) {
      await save(saveRecipients)
      return true
    }
    await checkCommitment()
    if (!commitment.signature) {
      await warn(Lang.trans('gen_msg_86'))
      // The summary stays open behind the signature, so whoever ends without signing finds it
      // there. The false then tells the caller that nothing was stored.
      setCommitment({ tab: 'summary' })
      if (!(await askSignature())) return false
    }
    await save(saveCommitment)
    return true
  }

  const leave = leaving({
    isUnsaved,
    save: saveOpened,
    // Only the mark is cleared: what was entered stays in the store until the next opening
    // replaces it, but no longer holds anybody back.
    giveUp: () => setCommitment({ isChanged: false }),
    savesAlone: iZOR.AutoSaveActivities,
  })

  const opens = guardWork({ screens: ['CommitmentSurvey'], openedBy: 'CommitmentSurvey', leave })

  /** With all that was taken. */
  const comesBack = ({ activity }: OpenActivity, leadBack?: () => void): false | (() => void) =>
    isUnsaved() && isSameResult(activity, commitment.activity) && (() => {
      // Shows the screen again without calling read, which would replace the unsaved quantities
      // with the stored ones.
      show()
      leadBack?.()
    })

  /** False when the user has ended the waiting: the recap then goes with the next synchronisation. */
  async function mail(recap: Recap): Promise<boolean> {
    const calledOff = new AbortController()
    const uncover = coverApp(Lang.trans('Sending'), () => calledOff.abort())
    try {
      await mailRecap(recap, calledOff.signal)
      // Reached only when mailRecap hasn't failed. After a failure the recap stays in the table,
      // and the next synchronisation can still mail it.
      await handleRequest('forgetRecap', recap)
    } catch (failure) {
      // When the user has called it off, the failure that follows is expected and isn't reported;
      // others go on to the caller.
      if (!calledOff.signal.aborted) throw failure
    } finally {
      uncover()
    }
    return !calledOff.signal.aborted
  }

  /** Without waiting for the next synchronisation. Customers only get what is stored, as they have signed it. */
  async function eMailCommSurvey(): Promise<void> {
    // Empty for a missing address and for one that can't be valid, such as 'anna@'. This is
    // checked before saving, so nobody signs only to learn that no mail can go out.
    if (!recipients()) {
      setCommitment({ tab: 'misc', sendsMail: true })
      throw warning(Lang.trans('invalid_email'))
    }
    // A new commitment with no lines has nothing unsaved either, so the lines must be counted too;
    // it then goes to saveOpened, which refuses it.
    const isStored = committedLines().length > 0 && !isUnsaved()
    if (!isStored && !(await saveOpened())) return
    // Comes after saving, so the commitment is stored even if the login is not completed.
    if (!(await checkLoginCredentials())) return
    // The activity is taken from the store only now, because saving replaces it with the stored
    // one.
    if (await mail(await recapToMail(commitment.activity))) await inform(Lang.trans('gen_msg_97'))
  }

  async function remove(): Promise<void> {
    if (!(await confirm('final', Lang.trans('Warning'), Lang.trans('gen_msg_87')))) return
    await save(deleteCommitment, undefined, { message: Lang.trans('Deleting') })
    // deleteCommitment has cleared isChanged by then, so going back finds nothing to save and
    // doesn't store the commitment again.
    main().ui.onUiBack()
  }

  const showMenu = (): Promise<void> => popUpMenu([
    { name: Lang.trans('Save'), look: 'confirm', press: saveOpened },
    { name: Lang.trans('email'), press: eMailCommSurvey },
    { name: Lang.trans('Delete'), look: 'danger', press: remove },
  ])

  async function pickAddress(): Promise<void> {
    const recipients = await addEmailContact(commitment.notes.recipients)
    // Without an address from the dialog, the recipients entered before stay.
    if (recipients) note({ recipients })
  }

  /** Who can deliver, where the company asks for that. */
  const getSuppliers = async () =>
    bGetSetting('OrderDistributorShow')
      ? handleRequest('getDistributors', { filterBy: 0, filterValue: '', cContactTypeId: contactType.distributor })
      : []

  async function chooseSupplier(suppliers: Awaited<ReturnType<typeof getSuppliers>>): Promise<void> {
    const options = suppliers.map(({ Id, name }) => ({ Id, name }))
    // Marks the supplier noted so far; 0 stands for nobody in particular.
    const value = [commitment.notes.supplier]
    const choice = await listgeneralOptions({ title: Lang.trans('Supplier'), options, value })
    if (Array.isArray(choice)) note({ supplier: choice[0].Id })
  }

  // Opening is wrapped by opens, which knows comesBack and can thus return to unsaved work instead
  // of reading anew. The plain resume brings back work from before the page went away.
  return {
    initActivityCommSurvey: opens(initActivityCommSurvey, { comesBack }),
    resume,
    chooseOffer,
    showTab,
    enterQuantity,
    showPicture: pictureOf,
    askSignature,
    leave,
    showMenu,
    pickAddress,
    getSuppliers,
    chooseSupplier,
  }
}

export type CommitmentModel = ReturnType<typeof createCommitment>
