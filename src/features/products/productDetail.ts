import { createStore, unwrap } from 'solid-js/store'
import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { LEAST_MSRP } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { device, isYUT } from '../../framework/environment'
import { getNumber } from '../../framework/utilities'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { main } from '../../shell/main'
import { shell } from '../../shell/state'
import { accountInHand } from '../customers/inHand'
import { openPictures } from './pictures'
import type { ListedProduct } from './productSearchData'

interface DetailRow {
  label: string
  value: string | number
  /** Companies with price levels look them up here. */
  hasLevels?: boolean
}

const MOST_CUSTOM_VALUES = 12

const amountOf = ({ price }: ListedProduct): number => Number(getNumber(price))

/** The prices that a user sees: the warehouse none, and customers not how low the staff may go. */
function priceRows(product: ListedProduct): DetailRow[] {
  if (isYUT) return []
  const { price, minPrice, msrp, packSize } = product
  const amount = amountOf(product)
  const rows: [phrase: Phrase, amount: number, isShown: boolean][] = [
    ['UPrice', amount / packSize, packSize > 1 && bGetSetting('ShowUnitPrice')],
    ['MSRP', Number(msrp), Number(msrp) > LEAST_MSRP],
    ['minPrice', Number(minPrice), !shell.isPLOV && Number(minPrice) > 0 && minPrice !== amount],
  ]
  return [
    { label: Lang.trans('List_Price'), value: price, hasLevels: iZOR.showPriceLevels() },
    ...rows.filter(([, , isShown]) => isShown).map(([phrase, value]) => ({
      label: Lang.trans(phrase), value: formatMoney(value),
    })),
  ]
}

/** A missing note comes as the word "null". */
const noteOf = ({ note }: ListedProduct): string =>
  (note === 'null' ? '' : String(note ?? '').replaceAll('<BR/>', '\n'))

/** What is known about a product, without what isn't. */
export function detailRows(product: ListedProduct): DetailRow[] {
  const { code, category, upcCode, packSize, unitType, grossWeight, inStock, custom = [] } = product
  const row = (phrase: Phrase, value: unknown): DetailRow => ({ label: Lang.trans(phrase), value: value as string })
  const optional = (phrase: Phrase, value: unknown): DetailRow[] => (value ? [row(phrase, value)] : [])
  return [
    row('Code', code),
    row('Category', category),
    ...priceRows(product),
    row('UPC', upcCode ?? ''),
    row(iZOR.unitOfSaleLabel() ? 'Unit Of Sale' : 'Pack_Size', packSize),
    ...optional('UM', unitType),
    ...optional('Gross_Weight', iZOR.showGrossWeight() && Number(grossWeight) > 0 && grossWeight),
    row('In_Stock', inStock),
    ...custom.slice(0, MOST_CUSTOM_VALUES).map(({ name, value }) => ({ label: name, value })),
    ...optional('Notes', noteOf(product)),
  ]
}

/** Offers for a customer; in the warehouse, what its manager sold of the product. */
async function moreAbout({ cItemId, inSpecial }: ListedProduct): Promise<string> {
  if (isYUT) return iZOR.isWarehouseManager() ? handleRequest('getItemSalesHistoryById', { cItemId }) : ''
  return inSpecial === 1
    ? handleRequest('getItemSpecialById', { cItemId, cAccountId: accountInHand() })
    : ''
}

/** One product of the product list, and the way to its neighbours. */
export function createProductDetail() {
  const [detail, setDetail] = createStore({
    product: undefined as ListedProduct | undefined,
    /** The list as it was when the product was opened: a search may have filled it anew since. */
    among: [] as readonly ListedProduct[],
    more: '',
    /** The price level that the user looked up, with its price. */
    level: '',
    canAdd: false,
  })

  async function updateProductDetail(product: ListedProduct, among = detail.among): Promise<void> {
    setDetail({ product, among, more: '', level: '', canAdd: !!shell.callbackfn })
    ZORRovo.Main?.ui.navigationBar.setTitle(device.isPhone
      ? `#${product.code}`
      : `${Lang.label('Code')} ${product.code}`)
    const more = await moreAbout(product)
    // The user may have gone on to the next product.
    if (detail.product?.cItemId === product.cItemId) setDetail({ more })
  }

  /** Shows the price at another level. Documents go on with their own. */
  async function showLevel(): Promise<void> {
    const product = detail.product!
    const chosen = await (await load('PriceLevels')).getPriceLevels(product.cItemId, amountOf(product))
    if (chosen && detail.product?.cItemId === product.cItemId) setDetail({ level: chosen.name })
  }

  /** Hands the product to the screen that the list picks for. */
  async function add(): Promise<void> {
    const product = unwrap(detail.product!)
    main().ui.onUiBack()
    await shell.callbackfn?.(product)
  }

  const showPic = (): Promise<void> => openPictures(unwrap(detail.among), unwrap(detail.product!))

  return { detail, updateProductDetail, showLevel, add, showPic }
}

export type ProductDetail = ReturnType<typeof createProductDetail>
