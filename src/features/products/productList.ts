import { createStore } from 'solid-js/store'
import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { hasData } from '../../database/officeData'
import { handleRequest } from '../../framework/commands'
import { device } from '../../framework/environment'
import { getNumber } from '../../framework/utilities'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openDocumentOver, openScreen } from '../../shell/openScreen'
import { shell } from '../../shell/state'
import { popUpOptionsShow, type Card } from '../../ui'
import { createProductSearching } from './productSearching'
import { openPictures } from './pictures'
import type { ListedProduct } from './productSearchData'
import { products } from './state'

/** What the product list does: it shows products, picks one for a document, or shows the stock of a warehouse. */
export function createProductList() {
  const { startAfresh, refresh, repeat, ...searching } = createProductSearching()
  const [stock, setStock] = createStore({
    /** The warehouse whose stock is shown, 0 for none. */
    warehouse: 0,
    warehouses: [] as { Id: number; name: string }[],
  })
  let comesBack = false

  const warehouseName = (): string => stock.warehouses.find(({ Id }) => Id === stock.warehouse)?.name ?? ''

  /** A phone's bottom bar has no room for the name. */
  function tellWarehouse(): void {
    const { Main, Products } = ZORRovo
    // The user may have left before the name was there.
    if (device.isPhone && Main && Main.ui.currentCard === Products) Main.ui.navigationBar.setTitle(warehouseName())
  }

  async function activate(): Promise<void> {
    const warehouse = products.openWarehouseId
    products.openWarehouseId = 0
    if (!shell.callbackfn) products.itemInvFlt = warehouse
    // The name that was looked for before would hide the rest of the warehouse.
    if ((shell.callbackfn || warehouse) && !comesBack) startAfresh()
    comesBack = false
    setStock({ warehouse })
    if (warehouse) {
      setStock({ warehouses: await handleRequest('getWarehouse', {}) })
      tellWarehouse()
    }
    const steps = [refresh, () => handleRequest('getItemGroup')]
    for (const step of searching.isByCategory() ? steps.toReversed() : steps) await step()
  }

  async function pickWarehouse(): Promise<void> {
    const chosen = await popUpOptionsShow(stock.warehouses, stock.warehouse)
    if (!chosen) return
    products.itemInvFlt = chosen.Id
    setStock({ warehouse: chosen.Id })
    tellWarehouse()
    ZORRovo.ProductsStore!.clear()
    await repeat()
  }

  /** Adds the way back to this list, and to the warehouse that it shows. */
  function leadBack(): void {
    const { Main, Products } = ZORRovo
    const title = Main!.getTitle()
    const { warehouse } = stock
    Main!.showBackButton(Lang.trans('Products'), () => {
      products.openWarehouseId = warehouse
      comesBack = true
      Main!.switchCards(Products, title)
    })
  }

  /** A count of the warehouse starts with what its ledger says. */
  const countStock = (): Promise<void> =>
    openDocumentOver(leadBack, { OrderTypeId: documentType.physicalCount, warehouse: stock.warehouse })

  /** `forDetails` looks at a product that would else be picked. */
  async function ItemListTap(product: ListedProduct, forDetails = false): Promise<void> {
    if (shell.callbackfn && !forDetails) return void (await shell.callbackfn(product))
    const { warehouse } = stock
    const among = ZORRovo.ProductsStore!.records
    const show = (card: Card): void => {
      leadBack()
      main().switchCards(card, `#${product.code}`)
    }
    if (!warehouse) {
      return openScreen('ProductDetail', (detail) => {
        show(detail)
        return detail.updateProductDetail(product, among)
      })
    }
    await openScreen('ProductInventory', (ledger) => {
      show(ledger)
      return ledger.updateProductInventoryDetail(product, among, warehouse)
    })
  }

  /**
   * Shows the products of the page as pictures. While they are picked for a document,
   * quantities are entered there, too.
   */
  const showPic = (product: ListedProduct): Promise<void> => openPictures(ZORRovo.ProductsStore!.records, product)

  /**
   * Only companies that want a reason for each price look its levels up here; for others the icon is a part of the row.
   */
  async function showPriceLevels(product: ListedProduct): Promise<void> {
    if (!hasData('cItemPriceLevel') || !iZOR.showReasonCodes()) return ItemListTap(product)
    const { cItemId, price } = product
    await (await load('PriceLevels')).getPriceLevels(cItemId, Number(getNumber(price)))
  }

  return {
    ...searching, stock, activate, warehouseName, pickWarehouse, countStock, ItemListTap, showPic,
    showPriceLevels,
  }
}

export type ProductList = ReturnType<typeof createProductList>
