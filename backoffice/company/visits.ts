/*
 * Puts together the rows for the work at customers: the activities, their questions and products,
 * who is asked for them, and what earlier visits found. visitRows is the entry; it joins the rows
 * of the surveys, scans and commitments with those that makeRacks and scanHistory build from the
 * same products and customers. The tables refer to each other by number, and many of these numbers
 * are places in a list, so the order in which rows are built matters.
 */
import { COMMITMENT, commitmentRows } from './commitments'
import {
  answerHistory, answerRows, COMPETITOR, LISTING, NOTE, questionLines, SATISFACTION, STORE_CHECK,
} from './surveys'
import { DISPLAY_SCAN, RACK_AUTHORISATION, reasonRows, scanLines, shareHistory, SHELF_SCAN, ZERO_SALES } from './scans'
import { day, dice, FIRST_VENDOR, numbered, workday, type Account, type Rows, type Value } from './rows'

/** The kinds of activities, as a visit tells them apart. */
const kinds = {
  note: 1, survey: 2, productScan: 3, optionalSurvey: 4, rackAuthorisation: 5, commitment: 6, adHoc: 7, customScan: 8,
  rackScan: 10,
}

const [GENERAL, PROMOTION] = [1, 2]
/** Apart from the numbers of what is assigned: devices keep both in one table. */
const FIRST_AUDITED = 1_000_001

/**
 * Activities that are not for everybody reach customers through the cActivityAccount rows of
 * makeRacks. The last column sorts, not the order here: the Winter Promotion with 25 comes right
 * after the Store Check.
 */
const activities: Value[][] = [
  // number, kind, group, days for which a result counts, name, required, for everybody, place in the list
  [NOTE, kinds.note, GENERAL, 7, 'Visit Note', 0, 1, 10],
  [STORE_CHECK, kinds.survey, GENERAL, 7, 'Store Check', 1, 1, 20],
  [SHELF_SCAN, kinds.productScan, GENERAL, 7, 'Shelf Scan', 0, 1, 30],
  [SATISFACTION, kinds.optionalSurvey, GENERAL, 30, 'Customer Satisfaction', 0, 1, 40],
  [RACK_AUTHORISATION, kinds.rackAuthorisation, GENERAL, 14, 'Rack Authorisation', 0, 0, 50],
  [COMMITMENT, kinds.commitment, PROMOTION, 30, 'Autumn Commitment', 0, 1, 60],
  [COMPETITOR, kinds.adHoc, GENERAL, 30, 'Competitor Seen', 0, 1, 70],
  [ZERO_SALES, kinds.customScan, GENERAL, 30, 'Zero Sales', 0, 1, 80],
  [DISPLAY_SCAN, kinds.rackScan, GENERAL, 14, 'Display Scan', 0, 0, 100],
  [LISTING, kinds.survey, PROMOTION, 0, 'Winter Promotion', 1, 0, 25],
]

/** The grid of the first chain: only its stores are asked for their racks. */
const FIRST_GRID = 1

/** The only place with several racks of a kind. */
const FRONT_END = 4

/** What each chain wants on its racks, and where the racks stand. */
function makeRacks(products: Account[], customers: Account[]): Rows {
  const { choose, some } = dice(83)
  // Distinct parents in the order in which customers name them, without those that have none, and
  // 40 at most. The place in this list plus one is the number of the grid.
  const chains = [...new Set(customers.map(({ parentId }) => parentId).filter(Boolean))].slice(0, 40)
  // Two racks for each chain, so that the chain at place n owns rows 2n + 1 and 2n + 2; standing
  // counts on this. The extra rack of the first grid has to come last, or it would shift the
  // others.
  const racks = [
    ...chains.flatMap((_, grid) => [[grid + 1, 1, 1, 1], [grid + 1, 2, 2, 1]]),
    [FIRST_GRID, 2, FRONT_END, 1],
  ]
  const goods = racks.flatMap((_, rack) =>
    Array.from({ length: 16 }, (_, place) => {
      // Each rack starts five products after the one before, so neighbours share eleven of their
      // 16, and the count wraps around after 300 products or fewer. There must be at least one
      // product, because the extra rack is filled even without chains.
      const product = products[(rack * 5 + place) % Math.min(products.length, 300)]
      // The 16 places become four rows of four: place 6 gives 2 and 3.
      return [
        rack + 1, product.cItemId, `C${choose(1000, 9000)}`, String(choose(10, 80)), product.listPrice,
        1 + Math.floor(place / 4), 1 + (place % 4), product.isNew, 1,
      ]
    }),
  )
  const shops = customers.filter(({ parentId }) => chains.includes(parentId))
  const ofFirstChain = shops.filter(({ parentId }) => parentId === chains[0])
  // Points at the first of the chain's two racks: the third chain, at place 2, gets rack 5.
  const standing = some(shops, 0.8).map(({ cAccountId, parentId }) =>
    [5, chains.indexOf(parentId) * 2 + 1, cAccountId, '1', 1, 1])
  // One row for each pair of account and activity, so a shop given two activities gets two rows.
  const assign = (accounts: Account[], ...toEach: number[]) =>
    accounts.flatMap(({ cAccountId }) => toEach.map((activity) => [activity, cAccountId, 1]))
  return {
    cItemRetailAuthGrid: chains.map((cAccountId, index) =>
      ({ cItemRetailAuthGridId: index + 1, cAccountId, name: `Grid ${index + 1}`, active: 1 })),
    cItemRetailRack: [[1, 'Wall rack, 4 shelves', 1], [2, 'Counter display', 1]],
    cItemRetailLocation: [[1, 'Entrance', 1], [2, 'Till', 1], [FRONT_END, 'Front end', 1]],
    cItemRetailRackLocationXref: numbered(racks),
    cItemRetailRackLocationItemXref: numbered(goods),
    cActivityRackXref: numbered(standing),
    cActivityAccount: numbered([
      ...assign(shops, DISPLAY_SCAN, LISTING),
      ...assign(ofFirstChain, RACK_AUTHORISATION),
      ...assign(customers.slice(0, 5000), COMPETITOR, COMMITMENT),
    ]),
  }
}

/** What the last visits found, product by product. */
function scanHistory(products: Account[], customers: Account[], rep: Account): Rows[string] {
  const { choose, some } = dice(97)
  const visited = some(customers.slice(0, 5000), 0.4)
  // Three results of six columns each follow the customer and the product, the newest first. There
  // is no third result, but its six blanks keep the row at full length.
  return numbered(visited.flatMap(({ cAccountId }) =>
    products.slice(0, 8).map(({ cItemId }, index) => [
      cAccountId, cItemId,
      index + 1, workday(choose(5, 20)), 2, 'IS', rep.cContactId, rep.name,
      index + 1, workday(choose(30, 20)), 1, 'OS', rep.cContactId, rep.name,
      '', '', '', '', '', '',
    ]),
  ))
}

/** What representatives do at their customers. */
export function visitRows(products: Account[], customers: Account[], rep: Account): Rows {
  const [from, to] = [day(30), day(-60)]
  const commitments = commitmentRows(products)
  // Later keys replace earlier ones, so cActivityDetail has to follow the spread of commitments,
  // whose own lines it takes in again. scanLines runs twice with the same arguments: its ids
  // depend only on the order of the lines, so the shares refer to the lines in cActivityDetail.
  return {
    cActivityGroup: [[GENERAL, 'Every Visit', 1], [PROMOTION, 'Promotions', 1]],
    cActivity: activities.map((
      [cActivityId, cActivityTypeId, cActivityGroupId, frequency, name, required, assignToAll, sortId],
    ) => (
      { cActivityId, cActivityTypeId, cActivityGroupId, frequency, name, required, assignToAll, sortId, active: 1 }
    )),
    cActivityCycle: [{
      cActivityCycleId: 1, manufacturerId: FIRST_VENDOR, name: 'Winter Promotion', dateFrom: from, dateTo: to,
      active: 1,
    }],
    cActivityCycleXref: numbered(
      [LISTING, RACK_AUTHORISATION, SHELF_SCAN, COMMITMENT, STORE_CHECK].map((activity) => [activity, 1, 1]),
    ),
    cActivityItemGroup: [{ cActivityItemGroupId: 1, name: 'Dairy first', startDate: from, endDate: to, active: 1 }],
    cActivityItemGroupXref: [[1, 1, FIRST_VENDOR, 101, 1]],
    cActivityItemGroupActXref: [[1, 1, SHELF_SCAN, 1]],
    cActivitySchedule: numbered(customers.slice(0, 20).map(({ cAccountId }) =>
      [1, STORE_CHECK, cAccountId, 'Before noon', day(0), day(-7), 1])),
    cActivityLegend: [...answerRows.cActivityLegend, ...reasonRows.cActivityLegend],
    cActivityLegendXref: [...answerRows.cActivityLegendXref, ...reasonRows.cActivityLegendXref],
    ...commitments,
    cActivityDetail: [...questionLines, ...commitments.cActivityDetail, ...scanLines(products, FIRST_GRID)],
    ...makeRacks(products, customers),
    cActivityHistoryAccount: customers.slice(0, 5000).map(({ cAccountId }, index) => ({
      cActivityAccountId: FIRST_AUDITED + index,
      cActivityId: SHELF_SCAN,
      cAccountId,
      active: 1,
    })),
    cActivityResultDetailHistory: [
      ...answerHistory(customers),
      ...shareHistory(scanLines(products, FIRST_GRID), customers),
    ],
    cActivityResultScanHistory: scanHistory(products, customers, rep),
  }
}
