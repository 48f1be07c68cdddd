import { createStore } from 'solid-js/store'
import { config } from '../../../config'
import { formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { roundMoney, roundPrice } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { inform, keyPad, popUpOptionsShow, type ListOption } from '../../../ui'
import { SALE } from '../../documents/lineMeaning'
import { picksDiscounts } from '../../documents/lineMisc'
import type { Line } from '../../documents/types'
import { order } from '../document/document'
import { changeLine, setPrice } from '../lines/lineChanges'
import { isLocked, priceEntry, typesOtherAmounts, withOwnDiscount, type AmountEntry } from '../lines/lineEditing'
import { lines } from '../document/lines'
import { CANCEL, discountKind, type DiscountChoice, type PriceChoice } from './priceChoiceData'

/** Prices and discounts that are chosen from a list instead of typed. */

const OTHER = -1

type Tier = Required<PriceChoice>

/** To four places, like a line's price: that tells which of them the line has. */
const rounded = (choices: PriceChoice[]): Tier[] =>
  choices.map((choice, index) => ({ tier: index + 1, ...choice, price: roundPrice(choice.price) }))

/** The product's own levels, or what the customer's group and its neighbours pay. */
const priceLevels = async (cItemId: number): Promise<Tier[]> =>
  rounded(iZOR.customerGroupPriceLevels()
    ? await handleRequest('getCustPriceLevels', { cItemId, cAccountId: order.orderReq.cAccountId })
    : await handleRequest('getItemPriceLevels', { cItemId }))

interface PriceOption extends ListOption {
  price: number
}

const asOptions = (choices: PriceChoice[]): PriceOption[] => choices.map(({ name, price }, Id) => (
  price === CANCEL ? { Id, name, price, look: 'danger' } : { Id, name: `${name} (${formatPrice(price)})`, price }
))

async function choose<T extends ListOption>(options: T[], current?: number): Promise<T | undefined> {
  if (options.length) return popUpOptionsShow(options, current)
  await inform(Lang.trans('no_rec_fnd'))
  return undefined
}

/**
 * A product's prices at each level, for a screen that shows no line: nothing is changed, the
 * screen learns what was chosen.
 */
export async function getPriceLevels(cItemId: number, shownPrice?: number): Promise<PriceChoice | undefined> {
  const options = asOptions(await priceLevels(cItemId))
  const chosen = await choose(options, options.find(({ price }) => price === shownPrice)?.Id)
  return chosen?.price === CANCEL ? undefined : chosen
}

const typePrice = ({ cItemXrefId, price }: Line): void => keyPad.showCalc((entry) =>
  (entry.trim() && Number.isFinite(Number(entry)) ? setPrice(cItemXrefId, Number(entry)) : undefined), String(price))

async function pickFromLevels(line: Line, choices: PriceChoice[], offersOther: boolean): Promise<void> {
  const options = asOptions(choices)
  // Such lists end with their Cancel.
  if (offersOther && bGetSetting('ShowOtherMinPrice')) {
    options.splice(-1, 0, { Id: OTHER, name: Lang.trans('Other'), price: OTHER })
  }
  const chosen = await choose(options, options.find(({ price }) => price === line.price)?.Id)
  if (chosen?.Id === OTHER) return typePrice(line)
  if (chosen && chosen.price !== CANCEL) await setPrice(line.cItemXrefId, chosen.price)
}

/** A special's percentage is one of this line's price. */
const discountOf = ({ price, miscId }: DiscountChoice, line: Line): number =>
  roundMoney(miscId === discountKind.percent ? (line.price * price) / 100 : price)

export function discountEntry(line: Line): AmountEntry {
  if (isLocked(line) || line.priceLock === 1) return 'shown'
  if (picksDiscounts()) return 'picked'
  return typesOtherAmounts(line) ? 'typed' : 'shown'
}

/** The line remembers in `misc` which discount it has. */
export async function pickDiscount(line: Line): Promise<void> {
  if (discountEntry(line) !== 'picked') return
  const { cItemXrefId, cItemId, discount } = line
  const choices = iZOR.showDiscount5_50()
    ? await handleRequest('get5_50Discounts', { cItemId })
    : (await handleRequest('getItemSpecialDiscount', { cItemId, cAccountId: order.orderReq.cAccountId }))
        .map((choice) => ({ ...choice, price: discountOf(choice, line) }))
  const options = asOptions(choices)
  const none: PriceOption = { Id: OTHER, name: Lang.trans('None'), price: 0, look: 'danger' }
  const chosen = await popUpOptionsShow(
    [...options, none], options.find(({ price }) => price === discount)?.Id ?? OTHER,
  )
  const picked = chosen && choices[chosen.Id]
  if (picked) changeLine(cItemXrefId, { discount: picked.price, misc: picked.Id, isDiscountPicked: 1 })
  else if (chosen) changeLine(cItemXrefId, withOwnDiscount(line, 0))
}

const CAMPAIGN = 4
const nameOptions = () => [
  { Id: 0, name: Lang.trans('rack_free') }, { Id: 2, name: Lang.trans('partner_free_goods') },
  { Id: CAMPAIGN, name: config.campaignName },
]

/** Free goods say whose they are, in brackets after the product's name. */
export const nameWith = (name: string, option: { Id: number; name: string }): string =>
  name.split('(')[0] + (option.Id === CAMPAIGN ? '' : `(${option.name})`)

export const picksName = (line: Line): boolean =>
  iZOR.orderUpdateItemName() && iZOR.lineNameOptions() && line.name.includes('(') && !isLocked(line)

export async function pickName({ cItemXrefId, name }: Line): Promise<void> {
  const chosen = await popUpOptionsShow(nameOptions())
  if (chosen) changeLine(cItemXrefId, { name: nameWith(name, chosen) })
}

const TIERS = 5

/**
 * The lowest price that a typed one may be, unless the product is on sale. Below it the price falls back to the
 * smallest of the reference tier, what the customer paid last, and the agreed price.
 */
export function allowedPrice(
  typed: number,
  tier: number,
  line: Pick<Line, 'origPrice' | 'inSpecial' | 'lastprice'>,
): number {
  if (typed >= Math.min(line.origPrice, tier) || line.inSpecial === 1) return typed
  const last = Number(line.lastprice) || Infinity
  return Math.min(tier, last, line.origPrice)
}

/**
 * Picks prices for a screen. Companies that want a reason for each price give both on one form. `offersOther`: where
 * the company allows it, a price beside those of the list can be typed.
 */
export function createPricePickers({ offersOther = false } = {}) {
  const [tiers, setTiers] = createStore({ lineId: 0, choices: [] as Tier[] })
  const line = (): Line | undefined => (tiers.lineId ? lines.find(tiers.lineId) : undefined)
  const close = (): void => setTiers({ lineId: 0 })

  async function pickPrice(picked: Line): Promise<void> {
    if (priceEntry(picked) !== 'picked') return
    const { cItemId } = picked
    const choices = iZOR.showMinPriceLevels()
      ? rounded(await handleRequest('getMinPriceLevels', { cItemId }))
      : await priceLevels(cItemId)
    // A product without levels is priced like those of companies that have none.
    if (choices.every(({ price }) => price === CANCEL)) {
      return iZOR.UpdatePrices() ? typePrice(picked) : inform(Lang.trans('no_rec_fnd'))
    }
    if (!iZOR.showReasonCodes()) return pickFromLevels(picked, choices, offersOther)
    setTiers({ lineId: picked.cItemXrefId, choices: choices.filter(({ price }) => price !== CANCEL).slice(0, TIERS) })
  }

  /** Where it has ended, the next one stands for it. */
  const priceOfTier = (place: number): number | undefined => tiers.choices.find(({ tier }) => tier >= place)?.price
  const referenceTier = (): number => priceOfTier(iZOR.tierPrice3Check() ? 3 : 1) ?? 0

  async function enterPrice(typed: number): Promise<void> {
    const edited = line()
    if (edited) await setPrice(edited.cItemXrefId, allowedPrice(typed, referenceTier(), edited))
  }

  /** Any price but the third tier's needs a reason. */
  const mayFinish = (): boolean => {
    const edited = line()
    return !edited || edited.ItemStatusId !== SALE || edited.price === priceOfTier(3)
  }

  return {
    tiers, line, close, pickPrice, enterPrice, mayFinish,
    isTierOff: ({ tier }: Tier): boolean => iZOR.tierPrice3Check() && tier < 3,
    chooseTier: ({ price }: PriceChoice): Promise<void> => setPrice(tiers.lineId, price),
    chooseReason: (ItemStatusId: number): void => changeLine(tiers.lineId, { ItemStatusId }),
    title: (): string => line()?.name ?? Lang.trans('Price'),
  }
}

export type PricePickers = ReturnType<typeof createPricePickers>
