import { isValidToday } from '../../database/validToday'
import { database, type QueryResult } from '../../framework/dataAccess'
import { list, sql } from '../../framework/sql'
import { AddFloatingPoints, roundPrice } from '../../framework/values'
import { unitType, type Line } from './types'

const kind = { fixedPrice: 1, percentOff: 2, freeGoods: 3, priceFromQuantity: 4, percentFromQuantity: 5 } as const

/** A promotion of an item. What its two amounts mean depends on its kind. */
export interface Special {
  cItemId: number
  cItemSpecialGroupId: number | null
  cCalculationTypeId: number
  amount: number
  miscAmount: number
  listPrice: number
  /** Today. Others still tell which items are counted together. */
  isInForce: number
  /** The customer doesn't get it; `isParentExcluded`: nor do the other shops of its chain. */
  isExcluded: number
  isParentExcluded: number
}

interface SpecialsParams {
  items: number[]
  cAccountId: number
  /** The chain that the customer belongs to. */
  parentId?: number
}

/** The specials of these items, the one that ends first at the head. */
export async function getSpecialsBCF({ items, cAccountId, parentId = 0 }: SpecialsParams): Promise<QueryResult> {
  const excludes = (account: number) => sql`EXISTS (SELECT 1 FROM cItemSpecialExclude out
    WHERE out.active = 1 AND out.cItemSpecialId = special.cItemSpecialId AND out.cAccountId = ${account || null})`
  return database.getData(sql`
    SELECT special.cItemId, cItemSpecialGroupId, cCalculationTypeId, coalesce(special.amount, 0) AS amount,
      coalesce(special.miscAmount, 0) AS miscAmount, coalesce(listPrice, 0) AS listPrice,
      coalesce(${isValidToday}, 0) AS isInForce,
      ${excludes(cAccountId)} AS isExcluded, ${excludes(parentId)} AS isParentExcluded
    FROM cItemSpecial special JOIN cItem item ON item.cItemId = special.cItemId
    WHERE special.active = 1 AND special.cItemId IN (${list(items)})
    ORDER BY endDate, special.name, special.cItemSpecialId`)
}

const FREE_GOODS = 'FREE'
const nameOfFree = (name: string, qty: number): string => `${name} (SPECIAL ${Math.trunc(qty)} FREE)`

/**
 * Lines that a special has added. They come and go with it, so nobody edits them. Their name tells them from goods that
 * a user gives away, and notes as free.
 */
export const isFreeGoods = ({ misc, price, name }: Pick<Line, 'misc' | 'price' | 'name'>): boolean =>
  misc === FREE_GOODS && !price && / \(SPECIAL \d+ FREE\)$/.test(name)

export const lessPercent = (price: number, percent: number): number => price - (percent / 100) * price

/** What one special makes of the price for this quantity; nothing when it says nothing about it. */
function specialPrice(
  { cCalculationTypeId, amount, miscAmount, listPrice }: Special,
  quantity: number,
): number | undefined {
  if (cCalculationTypeId === kind.fixedPrice) return amount
  if (cCalculationTypeId === kind.percentOff) return lessPercent(listPrice, amount)
  if (quantity < amount) return undefined
  if (cCalculationTypeId === kind.priceFromQuantity) return miscAmount
  if (cCalculationTypeId === kind.percentFromQuantity) return lessPercent(listPrice, miscAmount)
  return undefined
}

/** The price of a product on special as it enters a document, 0 for none: the special that ends last decides. */
export function entryPrice(specials: Special[], quantity: number): number {
  const prices = specials
    .filter(({ isInForce, isExcluded }) => isInForce && !isExcluded)
    .flatMap((special) => specialPrice(special, Math.trunc(quantity)) ?? [])
  return roundPrice(prices.at(-1) ?? 0)
}

/** Whole numbers of pieces earn only for every full amount; measured quantities to the nearest. */
const timesReached = (qty: number, amount: number): number =>
  Number.isInteger(qty) && Number.isInteger(amount) ? Math.floor(qty / amount) : Math.round(qty / amount)

function freeQuantity({ cItemId, qty }: Line, specials: Special[]): number {
  const special = specials.find((one) => one.cItemId === cItemId && one.cCalculationTypeId === kind.freeGoods
    && one.isInForce && !one.isExcluded && !one.isParentExcluded && one.amount > 0 && one.amount <= qty)
  return special ? timesReached(qty, special.amount) * special.miscAmount : 0
}

/**
 * Free goods that are there already keep their line and its place: it isn't written anew, and nothing moves under a
 * finger. `settles` says which of them are reckoned.
 */
function withFreeGoods(
  lines: Line[], specials: Special[], nextId: () => number, settles: (line: Line) => boolean = isFreeGoods,
): Line[] {
  const known = new Set(lines.filter(settles))
  const given = new Map<Line, Line>()
  const all = lines.flatMap((line, place) => {
    const earns = line.hasSpecials && line.cUnitTypeId === unitType.cases && !isFreeGoods(line)
    const qty = earns ? freeQuantity(line, specials) : 0
    if (qty <= 0) return [line]
    // Its own stand right below it; a product may be sold on two lines.
    const there = [...lines.slice(place + 1, place + 2), ...known]
      .find((one) => known.has(one) && one.cItemId === line.cItemId)
    if (there) known.delete(there)
    const free = {
      ...line, cItemXrefId: there?.cItemXrefId ?? nextId(), name: nameOfFree(line.name, qty), qty, misc: FREE_GOODS,
      price: 0, origPrice: 0, basePrice: undefined, discount: 0, miscAmount: 0, total: 0,
    }
    given.set(there ?? free, free)
    return there ? [line] : [line, free]
  })
  return all.flatMap((line) => given.get(line) ?? (settles(line) ? [] : [line]))
}

/** How much of an item's group is ordered: the items of a special group count together, each line once. */
function groupQuantity(item: number, lines: Line[], specials: Special[]): number {
  const groups = new Set(specials.flatMap((one) => (one.cItemId === item ? (one.cItemSpecialGroupId ?? []) : [])))
  const quantities = [...groups].map((group) => {
    const members = new Set(specials.filter((one) => one.cItemSpecialGroupId === group).map((one) => one.cItemId))
    return AddFloatingPoints(...lines.filter((line) => members.has(line.cItemId)).map(({ qty }) => qty))
  })
  return Math.max(-Infinity, ...quantities)
}

/** The lowest price that the quantity of its group earns an item. */
function breakPrice(item: number, lines: Line[], specials: Special[]): number | undefined {
  const quantity = groupQuantity(item, lines, specials)
  const breaks: number[] = [kind.priceFromQuantity, kind.percentFromQuantity]
  const prices = specials
    .filter((one) => one.cItemId === item && one.isInForce && breaks.includes(one.cCalculationTypeId))
    .flatMap((one) => specialPrice(one, quantity) ?? [])
  return prices.length ? roundPrice(Math.min(...prices)) : undefined
}

const breakPrices = (lines: Line[], specials: Special[]): Map<number, number | undefined> =>
  new Map([...new Set(lines.map((line) => line.cItemId))].map((item) => [item, breakPrice(item, lines, specials)]))

/**
 * Free goods and the prices of quantity breaks, worked out anew from the agreed prices (`origPrice`): doing it twice
 * changes nothing more. What was given free stays free.
 */
export function applySpecials(lines: Line[], specials: Special[], nextId: () => number): Line[] {
  const all = withFreeGoods(lines.map((line) => ({ ...line, hasSpecials: true })), specials, nextId)
  const prices = breakPrices(all, specials)
  return all.map((line) => (line.origPrice ? { ...line, price: prices.get(line.cItemId) ?? line.origPrice } : line))
}

/** The same for some lines. What an offer gave that is over by now stays. */
function followOffers(
  lines: Line[], specials: Special[], nextId: () => number, follows: (line: Line) => boolean,
): Line[] {
  const isOffered = ({ cItemId }: Line, ...kinds: number[]): boolean =>
    specials.some((one) => one.cItemId === cItemId && one.isInForce && kinds.includes(one.cCalculationTypeId))
  const all = withFreeGoods(lines, specials, nextId, (line) => isFreeGoods(line) && isOffered(line, kind.freeGoods))
  const prices = breakPrices(all, specials)
  return all.map((line) =>
    (line.origPrice && follows(line) && isOffered(line, kind.priceFromQuantity, kind.percentFromQuantity)
      ? { ...line, price: prices.get(line.cItemId) ?? line.origPrice }
      : line))
}

/** After a deposit: what is added has its offers still to earn, and what was paid keeps its own. */
export const specialsEarned = (lines: Line[], specials: Special[], nextId: () => number): Line[] =>
  followOffers(lines.map((line) => ({ ...line, hasSpecials: true })), specials, nextId, () => true)

const isAgreed = ({ price, origPrice, basePrice }: Line): boolean => price === origPrice && basePrice === undefined

/** After a quantity has changed, for the lines that had specials applied. Prices that were typed since stay. */
export const specialsFollowed = (lines: Line[], specials: Special[], nextId: () => number): Line[] =>
  followOffers(lines, specials, nextId, (line) => !!line.hasSpecials && !isAgreed(line))
