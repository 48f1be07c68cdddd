/*
 * Builds the assortment and what depends on it: groups, prices, specials, supplier and chain
 * codes, customer templates, invoices, stock and price levels. productRows makes the products
 * first and turns one into a pack before anything reads its price or stock. Specials must exist
 * before the customers' templates, which take their reduced prices from them. Each filler draws
 * from its own seed, so a change in one leaves the draws of the others alone. Many rows are plain
 * lists, read and stored by position.
 */
import { departments } from './assortment'
import { day, dice, numbered, workday, type Account, type Rows, type Value } from './rows'

/**
 * Values may be text or numbers, hence the Number() around prices and stock before calculating.
 */
type Product = Account

/**
 * Rounds to steps of 0.05: 3.47 times 20 is 69.4, rounded 69, which gives 3.45.
 */
const cents = (price: number) => Math.round(price * 20) / 20
const MAIN_WAREHOUSE = 1
/** Places among the kinds of specials. */
const [PALLET, QUANTITY] = [3, 4]
/** Kinds of specials that count from the first piece. */
const [FIXED_PRICE, PERCENT_OFF] = [1, 2]
/** Free goods, a van, and the van's free goods: each holds a part of the assortment. */
const SMALL_WAREHOUSES = [2, 3, 4]
/**
 * One in eight of the products with stock of their own also lies in the small warehouses.
 */
const HELD_THERE = 8
/**
 * Ids from cCustomerGroup. makePrices also multiplies by them, so they set the size of the group
 * discount.
 */
const [RETAIL, GASTRONOMY, CHAINS] = [1, 2, 3]

const remarks = ['Keep refrigerated', 'Seasonal article', 'Short shelf life', 'Two weeks to order']

/**
 * Product numbers divisible by this get the American prefix.
 */
const AMERICAN = 40

/** The thirteen digits of a barcode, the last of which proves the others. American goods leave out a 0 before them. */
export function barcode(product: number) {
  // Product 2001 leaves a remainder of 1 and becomes 761000002001; 2040 divides evenly and becomes
  // 076000002040.
  const digits = `${product % AMERICAN ? '761' : '076'}${String(product).padStart(9, '0')}`
  // Digits count once and three times in turn, starting with once. For 2001 that is 7 + 18 + 1 + 2
  // + 3 = 31.
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  // A sum of 31 gives the check digit 9, so 7610000020019. The outer remainder turns 10 into 0
  // when the sum ends in 0. Cutting the leading 0 leaves American codes with twelve digits.
  return `${digits}${(10 - (sum % 10)) % 10}`.replace(/^0/, '')
}

/**
 * The place in this flat list is the group's number: makeGroups and makeProducts both add 101 to
 * it, so they must use the same order.
 */
const ranges = Object.entries(departments).flatMap(([department, list]) =>
  list.map((range) => ({ ...range, department })))

/**
 * Two levels in one table: departments count from 1 with parent 0, and groups count from 101 and
 * name their department's id as parent. There must be fewer than 101 departments, or the ids would
 * meet.
 */
function makeGroups(): Rows[string] {
  const names = Object.keys(departments)
  return [
    ...names.map((name, index) => [index + 1, name, name, name, 0, 1]),
    ...ranges.map(({ group, department }, index) =>
      [101 + index, group, group, `${department} / ${group}`, names.indexOf(department) + 1, 1]),
  ]
}

const PACK = 6

/** One product is a pack of another, whose stock is its own, too. Examples look for neither so far down the list. */
function makePack(products: Product[]) {
  // The pack is the tenth product from the end, and the piece is the last one sold singly before
  // it. This needs at least ten products and one with packSize 1 among the earlier ones.
  const [pack, piece] = [products.at(-10)!, products.slice(0, -10).findLast(({ packSize }) => packSize === 1)!]
  const { cItemId, cItemGroupId, name, listPrice, inStock, unitWeight } = piece
  // Six pieces at 2.00 come to 11.40, five percent less than bought singly.
  const price = cents(Number(listPrice) * PACK * 0.95)
  // Changes the product in place; it keeps its own id, code and barcode. The parentId set here
  // makes makeStock skip it, since its stock is worked out from the piece. The msrp is per piece,
  // not per pack.
  Object.assign(pack, {
    cItemGroupId, parentId: cItemId, name: `${name}, pack of ${PACK}`, packSize: PACK, unitType: 'CS',
    listPrice: price, msrp: cents((price / PACK) * 1.4), minPrice: cents(price * 0.75),
    inStock: Math.floor(Number(inStock) / PACK), unitWeight: Number(unitWeight) * PACK,
  })
}

/**
 * Goes through all groups again and again, each time with the next kind of goods, so that few products already show
 * everything.
 */
function makeProducts(count: number, vendors: Account[]): Product[] {
  const { random, pick, choose } = dice(12)
  return Array.from({ length: count }, (_, index) => {
    // Index, turn, kind and size work like the digits of a counter: the group changes fastest,
    // then the goods, the kind, the size and last the maker. With 20 groups, index 47 is group 7
    // in turn 2. The later remainders wrap each digit round its list.
    const group = index % ranges.length
    const { goods, kinds, sizes, price, pieces, fullTax } = ranges[group]
    const turn = Math.floor(index / ranges.length)
    const kind = Math.floor(turn / goods.length)
    const size = Math.floor(kind / kinds.length)
    // Adding the group gives neighbouring groups different makers; the maker moves on once all
    // sizes are used up.
    const vendor = vendors[(Math.floor(size / sizes.length) + group) % vendors.length]
    const [maker] = String(vendor.name).split(' ')
    const packSize = pick(pieces)
    const [least, most] = price
    // The price range is cut into one band for each size, so a later size never costs less per
    // piece. From 2 to 8 with three sizes, the second size and a draw of 0.5 give 2 + 1.5 / 3 * 6
    // = 5, times the pack size.
    const listPrice = cents(packSize * (least + (((size % sizes.length) + random()) / sizes.length) * (most - least)))
    // About 8 percent are out of stock, and those get an expected date 2 to 13 days ahead.
    const inStock = random() < 0.08 ? 0 : choose(3, 240)
    return {
      cItemId: 2001 + index, cItemGroupId: 101 + group, cItemRatingId: pick([1, 1, 2, 2, 3]),
      code: String(10_001 + index),
      name: [maker, goods[turn % goods.length], kinds[kind % kinds.length], sizes[size % sizes.length]].join(' '),
      upcCode: barcode(2001 + index), packSize, listPrice, msrp: cents((listPrice / packSize) * 1.4),
      miscAmount: random() < 0.1 ? choose(1, 9) : 0, minPrice: cents(listPrice * 0.75), inStock,
      expectedDate: inStock ? '' : workday(-choose(2, 12)), sortId: index + 1, parentId: 0,
      note: random() < 0.08 ? pick(remarks) : '', inventory: 1, manufacturerId: vendor.cAccountId,
      unitType: packSize === 1 ? 'EA' : 'CS', unitWeight: Math.round(random() * 900) / 100,
      isNew: Number(random() < 0.05), tax1Exempt: 0, tax2Exempt: Number(!fullTax), cItemMisc1Id: choose(1, 4),
      cItemMisc2Id: choose(1, 3), cItemMisc3Id: choose(1, 3), priceLock: Number(random() < 0.03),
      active: Number(random() > 0.01),
    }
  })
}

/** Prices for groups and single customers, and specials of every kind: some over, some still to come. */
function makePrices(products: Product[], customers: Account[]): Rows {
  const { random, pick, choose, some } = dice(31)
  // Valid from 60 days ago until 120 days ahead.
  const [from, to] = [day(60), day(-120)]
  const reduced = ({ listPrice }: Product, by: number) => cents(Number(listPrice) * (1 - by))
  // The discount grows with the group's id: 3, 6 and 9 percent. Each group draws its own products,
  // so one product may have several group prices.
  const groupPrices = [RETAIL, GASTRONOMY, CHAINS].flatMap((group) =>
    some(products, 0.12).map((product) => [product.cItemId, group, reduced(product, 0.03 * group), from, to]),
  )
  // Two to seven products for each chosen customer. The same one can be drawn twice, which gives
  // two equal rows.
  const customerPrices = some(customers, 0.2).flatMap(({ cAccountId }) =>
    Array.from({ length: choose(2, 6) }, () => pick(products)).map((product) =>
      [product.cItemId, cAccountId, reduced(product, 0.12), from, to]),
  )
  // The order matters: the place plus 1 is stored as the kind. PALLET and QUANTITY are places
  // counted from 0, while FIXED_PRICE and PERCENT_OFF are stored numbers counted from 1.
  const kinds: ((product: Product) => [name: string, amount: Value, misc: Value])[] = [
    (product) => ['Weekly price', reduced(product, 0.15), 0],
    () => ['Spring offer', pick([5, 10, 15, 20]), 0],
    () => ['Buy more, get more', pick([5, 10]), 1],
    (product) => ['Pallet price', 20, reduced(product, 0.2)],
    () => ['Quantity discount', 10, pick([5, 8])],
    () => ['Opening discount', pick([2, 5]), 0],
  ]
  const specials = some(products, 0.14).map((product, index) => {
    const kind = index % kinds.length
    // Days ago; -7 is a special that begins in a week, which reducedPrices leaves out.
    const start = pick([20, 10, 5, -7])
    // Prices from a quantity on count everything that is ordered of a product's group.
    const group = [PALLET, QUANTITY].includes(kind) ? product.cItemGroupId : ''
    // reducedPrices picks product, kind, amount and start out of this row by position, after
    // numbered has put an id in front. A new column here means changing it there.
    return [
      group, random() < 0.2 ? GASTRONOMY : '', product.cItemId, kind + 1, ...kinds[kind](product),
      day(start), day(start - 45), '', '', 1,
    ]
  })
  return {
    cCustomerGroupPrice: numbered(groupPrices),
    cCustomerPrice: numbered(customerPrices),
    cItemSpecial: numbered(specials),
  }
}

/** Who delivers a product, and under which code each chain knows it. */
function makeCodes(products: Product[], { vendors, distributors, customers }: Partners): Rows {
  const { pick, choose, some } = dice(47)
  const shareOf = ({ listPrice }: Product, share: number) => cents(Number(listPrice) * share)
  // The rank is 1 for a product's own maker, 2 for a second supplier and 3 for a distributor.
  const offer = (product: Product, { cAccountId }: Account, rank: number) =>
    [product.cItemId, cAccountId, `V${choose(10_000, 90_000)}`, shareOf(product, 0.7), pick([1, 5, 10]), rank, 1]
  // Each product's manufacturerId comes from this same list of vendors, so looking it up here
  // always finds one.
  const makers = new Map(vendors.map((vendor) => [vendor.cAccountId, vendor]))
  // Chain shops carry their head office's account number as parentId; the filter drops the 0 of
  // all other customers.
  const chains = new Set(customers.map(({ parentId }) => parentId).filter(Boolean))
  // The limits keep a large company's table in bounds: 200 chains with about 150 codes each are
  // some 30,000 rows. Chains alternate between the two code groups.
  const codes = [...chains].slice(0, 200).flatMap((chain, index) =>
    some(products.slice(0, 1000), 0.15).map((product) => {
      const vendor = makers.get(product.manufacturerId)!
      return [
        chain, product.cItemId, vendor.cAccountId, 1 + (index % 2), vendor.name, `C${choose(1000, 9000)}`,
        shareOf(product, 0.9), 1,
      ]
    }),
  )
  return {
    cItemVendor: numbered([
      ...products.map((product) => offer(product, makers.get(product.manufacturerId)!, 1)),
      ...some(products, 0.2).map((product) => offer(product, pick(vendors), 2)),
      // Each distributor has a part of the assortment, at the maker's price.
      ...distributors.flatMap(({ cAccountId }, turn) =>
        products.slice(0, 1000).filter((_, index) => (index + turn) % 3).map((product) =>
          [product.cItemId, cAccountId, `D${cAccountId}-${product.code}`, shareOf(product, 0.7), 1, 3, 1])),
    ]),
    cItemChainCode: numbered(codes),
  }
}

/** Products whose price is lower these days: the office counts that into the prices of the customers' templates. */
function reducedPrices(products: Product[], specials: Rows[string]): Map<Value, number> {
  const listPrices = new Map(products.map(({ cItemId, listPrice }) => [cItemId, Number(listPrice)]))
  // Dates in year-month-day form sort as text, so comparing strings finds the specials that have
  // begun.
  const counted = (specials as Value[][]).filter(([, , , , kind, , , , start]) =>
    (kind === FIXED_PRICE || kind === PERCENT_OFF) && String(start) <= day(0))
  // A fixed price is taken as it is; 15 percent off a list price of 10 gives 8.50.
  return new Map(counted.map(([, , , cItemId, kind, , amount]) =>
    [cItemId, kind === FIXED_PRICE ? Number(amount) : cents(listPrices.get(cItemId)! * (1 - Number(amount) / 100))]))
}

const habits = [
  'Pays on delivery', 'Wants a call before every visit', 'New owner since autumn', 'Shelf next to the till',
]

/** What each customer buys again and again, owes, and may send back. */
function makeDealings(products: Product[], customers: Account[], reduced: Map<Value, number>): Rows {
  const { random, choose, pick, some } = dice(59)
  const templates = customers.flatMap(({ cAccountId }) => {
    const first = choose(0, products.length)
    return Array.from({ length: choose(5, 11) }, (_, index) => {
      // Steps of 7 through the assortment. At most 15 products reach 98 places on, so with 320
      // products or more none comes twice for a customer.
      const product = products[(first + index * 7) % products.length]
      const daysAgo = choose(3, 40)
      const price = product.listPrice
      // The list price and today's price stand side by side and are the same when no special
      // applies.
      return [
        cAccountId, product.cItemId, choose(1, 6), choose(1, 6), workday(daysAgo), workday(daysAgo + 21), price,
        reduced.get(product.cItemId) ?? price, 1, product.unitType, 1,
      ]
    })
  })
  const invoices = customers.filter(({ balance }) => Number(balance) > 0).flatMap(({ cAccountId, balance }) => {
    const parts = choose(1, 3)
    // Rounded down to the cent, so the parts never add up to more than the balance.
    const open = Math.floor((Number(balance) / parts) * 100) / 100
    return Array.from({ length: parts }, (_, index) => {
      const daysAgo = choose(4, 50)
      // The first invoice takes what rounding left over: 100 in three parts is 33.34, 33.33 and
      // 33.33.
      const due = index ? open : Math.round((Number(balance) - open * (parts - 1)) * 100) / 100
      const paid = random() < 0.15 ? cents(due / 3) : 0
      // What was paid is added on top, so total less paid is still the open part and the invoices
      // add up to the balance.
      const total = Math.round((due + paid) * 100) / 100
      return [
        1, 1, cAccountId, workday(daysAgo), workday(daysAgo - 30), workday(daysAgo - 1),
        `R${choose(100_000, 900_000)}`, '', cents(total * 0.026), 0, total, paid, 0,
      ]
    })
  })
  // Reads the templates by position, before numbered puts an id in front of them.
  const returnable = some(templates, 0.1).map(([cAccountId, cItemId, quantity, , date, , price, , , unit]) =>
    [cAccountId, choose(100_000, 900_000), cItemId, quantity, unit, price, date, 1],
  )
  const notes = some(customers, 0.2).map(({ cAccountId }) => [1, cAccountId, pick(habits), 1, workday(choose(5, 90))])
  return {
    cCustomerTemplate: numbered(templates),
    cInvoice: numbered(invoices),
    cRMAItem: numbered(returnable),
    cNote: numbered(notes),
  }
}

/** What lay in a warehouse when its ledger was opened. */
const opening = (cItemId: Value, warehouse: number, quantity: number): Value[] =>
  [1, 0, 1, cItemId, day(20), warehouse, quantity, quantity, '', 0]

/** Movements that add up to the stock of each product, and what was sold of it in each month of the year. */
function makeStock(products: Product[]): Rows {
  const { choose } = dice(73)
  // Packs are left out, because their stock is that of the piece.
  const movements = products.filter(({ parentId }) => !parentId).flatMap((product, index) => {
    const { cItemId } = product
    const inStock = Number(product.inStock)
    const sold = choose(1, 12)
    // With 50 in stock and 8 sold, the ledger opens at 58, and the sale of 8 leaves 50, the figure
    // in the product's own row.
    return [
      opening(cItemId, MAIN_WAREHOUSE, inStock + sold),
      [10, 2, 0, cItemId, day(3), MAIN_WAREHOUSE, -sold, inStock, `R${choose(100_000, 900_000)}`, 0],
      ...(index % HELD_THERE ? [] : SMALL_WAREHOUSES.map((warehouse) => opening(cItemId, warehouse, 5 + warehouse))),
    ]
  })
  // Sales are those of the last full year, so each of the twelve months has a figure.
  const year = new Date().getUTCFullYear()
  const sales = products.slice(0, 1000).flatMap(({ cItemId }) =>
    Array.from({ length: 12 }, (_, month) => {
      const sold = choose(5, 90)
      return [cItemId, year - 1, month + 1, sold + choose(0, 6), sold]
    }),
  )
  return { cInventoryItem: numbered(movements), cItemSalesHistory: numbered(sales) }
}

/** Some products have none. */
function makePriceLevels(products: Product[]): Rows {
  // Leaves out the products at places 1, 11, 21 and so on.
  const levelled = products.filter((_, index) => index % 10 !== 1)
  const levels = [['Standard', 0], ['Silver', 0.03], ['Gold', 0.06]] as const
  return {
    cItemPriceLevel: numbered(levels.map(([name], index) => [name, Number(index === 0), 1])),
    cItemPriceLevelXref: numbered(levels.flatMap(([, discount], index) =>
      levelled.map(({ cItemId, listPrice }) => [index + 1, cItemId, cents(Number(listPrice) * (1 - discount)), 1]))),
  }
}

interface Partners {
  vendors: Account[]
  distributors: Account[]
  customers: Account[]
}

export function productRows(count: number, partners: Partners): { products: Product[]; rows: Rows } {
  const { vendors, customers } = partners
  const products = makeProducts(count, vendors)
  // Comes before all that follows, since prices, codes and stock are worked out from the values it
  // changes.
  makePack(products)
  const prices = makePrices(products, customers)
  const rows = {
    cItemGroup: makeGroups(),
    cItem: products,
    cItemChainCodeGroup: [[1, 'Regional chains', 1], [2, 'National chains', 1]],
    cItemMisc1: [[1, 'Ambient', 1], [2, 'Chilled', 1], [3, 'Frozen', 1], [4, 'Dangerous goods', 1]],
    cItemMisc2: [[1, 'Switzerland', 1], [2, 'Europe', 1], [3, 'Overseas', 1]],
    cItemMisc3: [[1, 'Standard', 1], [2, 'Organic', 1], [3, 'Fair trade', 1]],
    ...prices,
    ...makeCodes(products, partners),
    ...makeDealings(products, customers, reducedPrices(products, prices.cItemSpecial)),
    ...makeStock(products),
    ...makePriceLevels(products),
  }
  return { products, rows }
}
