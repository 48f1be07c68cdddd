/*
 * Describes as plain data how the rows sent for products, their groups, vendors and prices are
 * laid into the tables of the device. Nothing is fetched or written here: each entry names a table
 * and gives for its columns either a field of the sent row or a function that works the value out
 * from that row. The key column stands first, which a test of the stored sets insists on. Beware
 * of the three sets of miscellaneous values, whose names run one behind their tables: cItemMisc
 * fills cItemMisc1, cItemMisc1 fills cItemMisc2, and cItemMisc2 fills cItemMisc3.
 */
import { config } from '../../config'
import { GetSetting } from '../../database/settings'
import type { Row } from '../protocol'
import { emptyIsNull, ifAbsent, ifUnset, named, notSent, nullText, setsOf, zeroOrOne } from './setForm'

/**
 * Gives 1 for a product with a parent, provided that the company's account is in the configured
 * list, and 0 otherwise. A row without pId yields NaN, which is not above 0, so it counts as 0
 * too. The setting is read anew for each row and not when the module loads, so it must be there
 * before products are stored. The list is compared strictly: an account kept as text doesn't match
 * one listed as a number.
 */
const isPriceLevel = (row: Row): number =>
  Number(Number(row.pId) > 0 && config.accounts.checkParent.includes(GetSetting('cAccountId')))

/**
 * Spread into the columns of group prices, customer prices and specials. The keys are column
 * names, so whatever is added or renamed here must exist in all three tables.
 */
const validity = { startDate: emptyIsNull('std'), endDate: emptyIsNull('end') }

/** Products, by whom they are sold, and their prices. */
export const productSets = setsOf({
  cItem: {
    table: 'cItem',
    area: 'lastItemSync',
    log: ['Saving Products'],
    replacedOnRefresh: true,
    columns: {
      cItemId: 'Id', cItemGroupId: 'gId', cItemRatingId: 'rId', code: 'code', name: 'Name', upcCode: 'upc',
      packSize: 'pack', listPrice: 'lst', msrp: (row) => row.msrp || row.lst || 0, miscAmount: ifUnset('misc', 0),
      minPrice: ifAbsent('mp', 0), inStock: (row) => (Number(row.stk) < 0 ? 0 : row.stk), expectedDate: 'exp',
      sortId: 'sId', parentId: 'pId', isPriceLevel, note: nullText('note'), inventory: ifUnset('inv', 0),
      manufacturerId: nullText('mId'), unitType: ifAbsent('ut', ''), unitWeight: 'uw', grossWeight: ifAbsent('gw', 0),
      isNew: ifAbsent('isN', 0), tax1Exempt: ifAbsent('te1', 1), tax2Exempt: ifAbsent('te2', 1),
      cItemMisc1Id: nullText('m1'), cItemMisc2Id: nullText('m2'), cItemMisc3Id: nullText('m3'),
      priceLock: ifAbsent('pl', 0), imageName: notSent, manufacturer: notSent, active: 'a',
    },
  },
  cItemGroup: {
    table: 'cItemGroup',
    log: ['gen_msg_13'],
    replacedOnRefresh: true,
    columns: {
      cItemGroupId: 'Id', name: 'Name', oldname: 'on', OrgChartPathLabel: (row) => row.p || row.Name,
      parentId: ifUnset('pId', 0), active: 'a',
    },
  },
  cItemMisc: {
    table: 'cItemMisc1', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc1Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cItemMisc1: {
    table: 'cItemMisc2', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc2Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cItemMisc2: {
    table: 'cItemMisc3', area: 'lastItemMiscSync', log: ['gen_msg_137'],
    columns: { cItemMisc3Id: 'Id', name: 'n', active: zeroOrOne('a') },
  },
  cItemVendor: {
    table: 'cItemVendor',
    log: ['gen_msg_31'],
    columns: {
      cItemVendorId: 'Id', cItemId: 'iId', cAccountId: 'aId', vendorCode: 'vc', price: 'pr', minOrderAmt: 'moa',
      rank: 'rk', active: 'a',
    },
  },
  cItemChainCode: {
    table: 'cItemChainCode',
    log: ['gen_msg_45'],
    columns: {
      cItemChainCodeId: 'Id', cAccountId: 'aId', cItemId: 'iId', cVendorId: 'vId', cItemChainCodeGroupId: 'gId',
      vendorName: 'vn', code: 'c', price: 'p', active: 'a',
    },
  },
  cItemChainCodeGroup: { table: 'cItemChainCodeGroup', log: ['gen_msg_45'], columns: named('cItemChainCodeGroupId') },
  cCustomerGroup: {
    table: 'cCustomerGroup', area: 'lastPriceSync', log: ['gen_msg_15'], columns: named('cCustomerGroupId'),
  },
  cCustomerGroupAccountXref: {
    table: 'cCustomerGroupAccountXref',
    area: 'lastPriceSync',
    log: ['gen_msg_14'],
    replacedOnRefresh: true,
    columns: { cCustomerGroupAccountXrefId: 'Id', cCustomerGroupId: 'cId', cAccountId: 'aId' },
  },
  cCustomerGroupPrice: {
    table: 'cCustomerGroupPrice',
    area: 'lastPriceSync',
    log: ['gen_msg_15'],
    replacedOnRefresh: true,
    columns: { cCustomerGroupPriceId: 'Id', cItemId: 'iId', cCustomerGroupId: 'cId', newPrice: 'nP', ...validity },
  },
  cCustomerPrice: {
    table: 'cCustomerPrice',
    area: 'lastPriceSync',
    log: ['gen_msg_16'],
    replacedOnRefresh: true,
    columns: { cCustomerPriceId: 'Id', cItemId: 'iId', cAccountId: 'aId', newPrice: 'nP', ...validity },
  },
  cItemSpecial: {
    table: 'cItemSpecial',
    area: 'lastPriceSync',
    log: ['gen_msg_29'],
    replacedOnRefresh: true,
    columns: {
      cItemSpecialId: 'Id', cItemSpecialGroupId: emptyIsNull('gId'), cCustomerGroupId: emptyIsNull('cgId'),
      cItemId: 'iId', cCalculationTypeId: 'cId', name: 'n', amount: 'amt', miscAmount: 'mamt', ...validity,
      refNumber: 'ref', note: emptyIsNull('note'), active: 'a',
    },
  },
})
