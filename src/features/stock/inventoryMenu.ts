/*
 * Offers the stock actions that the present user may take, and carries them out. Most of them
 * leave for another screen, with leadBack adding the button that returns to the menu. The reset
 * stays here instead: it passes writeLine to replaceLedger, so that the lines of the run and the
 * closing amounts land in one log store. Role and warehouses are read whenever the actions are
 * listed, not when the menu is created.
 */
import { createStore } from 'solid-js/store'
import { documentSearchBy, documentStatus, documentType, MAIN_WAREHOUSE } from '../../database/documentCodes'
import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { addDays, fill, localDay } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { logIn } from '../../shell/loginGate'
import { main } from '../../shell/main'
import { openDocumentOver, openScreen } from '../../shell/openScreen'
import { isSyncing } from '../../sync/syncQueue'
import { placeOfNext, type LogLine } from '../../sync/syncRun'
import { askYesNo, confirm, Refusal, type IconName } from '../../ui'
import { products } from '../products/state'
import { replaceLedger } from './ledgerReset'

/** Adds the way back to the menu. */
function leadBack(): void {
  const { Main, Inventory } = ZORRovo
  Main!.showBackButton(Lang.trans('Inventory'), () => {
    // The product list shares this filter, so it is cleared before the menu shows again; otherwise
    // it would still apply at the next visit to the list.
    products.itemInvFlt = 0
    Main!.switchCards(Inventory, Lang.trans('Inventory'))
  })
}

/**
 * leadBack is handed over uncalled; openDocumentOver decides when the way back is added. Without
 * an OrderReqId no stored document is named, and a new one begins.
 */
const openDocument = (OrderTypeId: number, OrderReqId?: number): Promise<void> =>
  openDocumentOver(leadBack, { OrderReqId, OrderTypeId })

/** A purchase that was begun these days is probably the one that the user means. */
async function purchase(): Promise<void> {
  // Only the first match counts. On 10 June the search runs from 3 June to 15 June, so a purchase
  // dated a few days ahead is found too.
  const [pending] = await handleRequest('searchOrders', {
    OrderTypeId: documentType.purchase, filterBy: documentSearchBy.status, filterValue: documentStatus.open,
    startDate: localDay(addDays(-7)), endDate: localDay(addDays(5)),
  })
  if (!pending) return openDocument(documentType.purchase)
  // Whoever puts the question aside wants neither.
  const question = fill(Lang.trans('gen_msg_110'), String(pending.CompanyName ?? ''))
  // Three outcomes: yes opens the pending purchase, no begins a new one, and an empty answer opens
  // nothing.
  const answer = await askYesNo('harmless', Lang.trans('Warning'), question)
  if (answer) await openDocument(documentType.purchase, answer === 'yes' ? Number(pending.OrderReqId) : undefined)
}

async function adjustFunds(): Promise<void> {
  // A refused login ends here without a message, before any screen is loaded.
  if (!(await logIn())) return
  await openScreen('AdjustTransaction', (form) => {
    // Runs once the form has been handed over, so no way back is added for a screen that didn't
    // come.
    leadBack()
    main().switchCards(form, Lang.trans('Transaction'))
  })
}

/** The product list shows the stock of one warehouse; a product opens its ledger there. */
const viewWarehouse = (warehouse: number): Promise<void> => openScreen('Products', (list) => {
  leadBack()
  // Set before the cards switch, so that the list appears with the right warehouse.
  products.openWarehouseId = warehouse
  main().switchCards(list, Lang.trans('Products'))
})

/**
 * An entry ready to show: both texts are translated, and code holds the description.
 */
interface Action {
  Id: number
  name: string
  code: string
  icon: IconName
  press: () => Promise<void>
}

/**
 * Leaves out the description phrases, so that a row can't name one by mistake and actions() can
 * add the ending itself.
 */
type ActionPhrase = Exclude<Extract<Phrase, `inv_${string}`>, `${string}_desc`>

/** Each action's phrase; its description's ends in "_desc". */
type Row = [Id: number, phrase: ActionPhrase, icon: IconName, press: () => Promise<void>, isOffered?: boolean]

/** What the employee owes or holds, as the login has just told. */
const funds = (): [phrase: Phrase, amount: number][] => [
  ['Cash_On_Hand', iZOR.CashOnHand()], ['Def_Bal', iZOR.DeficitBalance()], ['Curren_Rei_Pay', iZOR.ReimbursePayment()],
  ['Car_Fund', iZOR.CarFund()],
]

/** What employees who carry stock do with it. */
export function createInventoryMenu() {
  const [inventory, setInventory] = createStore({ log: [] as LogLine[], showsLog: false })
  // The place is worked out from the log as it stands when each line arrives.
  const writeLine = (line: LogLine): void => setInventory('log', placeOfNext(inventory.log), line)

  // The order of the checks matters. Consent and login come first, because the login may bring
  // another user; until all checks have passed, neither the log nor the ledger is touched.
  async function reset(): Promise<void> {
    if (!(await confirm('harmless', Lang.trans('Info'), Lang.trans('gen_msg_72'))) || !(await logIn())) return
    // Another user begins with an empty database, which needs more than a ledger.
    if (iZOR.NewDB()) return ZORRovo.Home?.open('Synchronize', Lang.trans('Synchronize'))
    // Asked after the dialogs, so a synchronisation that started while the user was logging in is
    // noticed too.
    if (isSyncing()) throw new Refusal(Lang.trans('sync_running'))
    // Empties the log of the previous reset before the first line of this one arrives.
    setInventory({ log: [], showsLog: true })
    const succeeded = await replaceLedger(writeLine)
    // After a failure the amounts and the closing line are left out, so the error is the last
    // thing in the log.
    if (!succeeded) return writeLine({ text: Lang.trans('Error'), kind: 'error' })
    for (const [phrase, amount] of funds()) {
      writeLine({ text: ` - ${Lang.label(phrase)} ${formatMoney(amount)}`, kind: 'line' })
    }
    writeLine({ text: Lang.trans('sync_Done'), kind: 'header' })
  }

  function actions(): Action[] {
    const isManager = iZOR.isInventoryManager()
    const rows: Row[] = [
      [1, 'inv_dis_pur', 'order', purchase],
      [6, 'inv_phy_inv', 'accept', () => openDocument(documentType.physicalCount)],
      [4, 'inv_trans_sale', 'transfer', () => openDocument(documentType.transferSale)],
      [5, 'inv_trans_swap', 'transfer', () => openDocument(documentType.transferSwap)],
      [7, 'inv_reset_down', 'download', reset],
      [2, 'inv_trans_free', 'transfer', () => openDocument(documentType.transferFree), isManager],
      [3, 'inv_trans_reim', 'transfer', () => openDocument(documentType.transferReimburse), isManager],
      [8, 'inv_adjust_emp', 'invoice', adjustFunds, isManager],
      [9, 'inv_view_main', 'product', () => viewWarehouse(iZOR.getWarehouseId())],
      [
        10, 'inv_view_free', 'product', () => viewWarehouse(iZOR.getWarehouse2Id()),
        iZOR.getWarehouse2Id() > MAIN_WAREHOUSE,
      ],
    ]
    // A row without a fifth element counts as offered; only an explicit false removes it. So a
    // representative without a second warehouse gets six of the ten rows.
    return rows.filter(([, , , , isOffered = true]) => isOffered)
      .map(([Id, phrase, icon, press]) => ({
        Id, name: Lang.trans(phrase), code: Lang.trans(`${phrase}_desc`), icon, press,
      }))
      .toSorted((a, b) => a.name.localeCompare(b.name))
  }

  // Closing only hides the log; its lines stay until the next reset.
  return { inventory, actions, closeLog: (): void => setInventory({ showsLog: false }) }
}

export type InventoryMenu = ReturnType<typeof createInventoryMenu>
