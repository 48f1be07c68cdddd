/*
 * Registers the product commands by name when the module is loaded. Each command pairs the
 * functions that query the database with one that shapes their results for the caller.
 */
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { getItemPricesBCF, getProductByIdBCF, searchProductsBCF, searchProductsMiscBCF } from './productData'
import { getItemByCodeResultVCF, getItemPricesVCF, searchProductsResultsVCF } from './productDataResult'
import * as lookups from './productLookups'
import * as view from './productLookupsResult'

/**
 * Results reach the shaping function in the order of the queries: `searchProductsResultsVCF` takes
 * the products first and the custom field values second, so the two must not be swapped.
 * `getItemByCode` and `getProductById` share a result function, so a find by either one fills the
 * current product.
 */
const productCommands = registerCommands({
  searchProducts: command([searchProductsBCF, searchProductsMiscBCF], searchProductsResultsVCF),
  getItemByCode: command([searchProductsBCF], getItemByCodeResultVCF),
  getItemPrices: command([getItemPricesBCF], getItemPricesVCF),
  getProductById: command([getProductByIdBCF], getItemByCodeResultVCF),
  getItemGroup: command([lookups.getItemGroupBCF], view.getItemGroupResultsVCF),
  getInStock: command([lookups.getInStockBCF], view.getInStockResultsVCF),
  getItemStatus: command([lookups.getItemStatusBCF], view.getItemStatusResultsVCF),
  getVendorCodes: command([lookups.getVendorCodesBCF], view.getVendorCodesVCF),
  getItemChainCodes: command([lookups.getItemChainCodesBCF], view.getItemChainCodesVCF),
  getItemSpecialById: command([lookups.getItemSpecialByIdBCF], view.getItemSpecialByIdResultsVCF),
  getManufacturers: command([lookups.getManufacturersBCF], view.getManufacturersVCF),
  getItemSalesHistoryById: command([lookups.getItemSalesHistoryByIdBCF], view.getItemSalesHistoryByIdVCF),
  getRMAItems: command([lookups.getRMAItemsBCF], view.getRMAItemsVCF),
  getItemsOnSale: command([lookups.getItemsOnSaleBCF], view.getItemsOnSaleVCF),
})

/**
 * Adds the commands to the framework's interface for the type checker only; it registers nothing
 * by itself.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof productCommands> {} }
