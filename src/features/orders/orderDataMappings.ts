/*
 * Registers the database commands of orders under the names by which the program calls them. Each
 * entry joins one or two functions that prepare the work to one that turns the results into what
 * the caller gets. Importing the module is enough to register them, and the declaration at its end
 * makes their names and types known to the shared Commands interface.
 */
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import type { QueryResult } from '../../framework/dataAccess'
import { getSpecialsBCF, type Special } from '../documents/specials'
import { saveOrderReqBCF, type SavedDocument } from './document/documentScript'
import * as data from './document/orderData'
import { getOrderItemXrefBCF, getOrderItemXrefResultsVCF } from './lines/lineSources'
import * as prices from './prices/priceData'
import * as view from './prices/priceResult'

/**
 * The result function receives an array, which the handlers written out here unpack by position,
 * so the order of the functions listed before it matters. getMinPriceLevels and get5_50Discounts
 * share one query function and differ only in how they read its result: a change to that query
 * reaches both.
 */
const orderCommands = registerCommands({
  saveOrderReq: command([saveOrderReqBCF], ([saved]: [SavedDocument]): SavedDocument => saved),
  deleteOrderReq: command([data.deleteOrderReqBCF], doneVCF),
  getOrderItemXref: command([getOrderItemXrefBCF], getOrderItemXrefResultsVCF),
  getNewInvoiceNumber: command([data.getNewInvoiceNumberBCF], data.getNewInvoiceNumberVCF),
  isNewCustomerNumberUsed: command([data.isNewCustomerNumberUsedBCF], data.isNewCustomerNumberUsedVCF),
  getProductImageById: command([data.getProductImageByIdBCF], data.getProductImageByIdVCF),
  deleteFromTemplate: command([data.deleteFromTemplateBCF], doneVCF),
  getSpecials: command([getSpecialsBCF], ([found]: [QueryResult]): Special[] => found.records()),
  getItemSpecialPrice: command([prices.getItemSpecialPriceBCF], view.getItemSpecialPriceVCF),
  getAssignedPriceLevel: command(
    [prices.getAssignedPriceLevelBCF, prices.getAssignedPriceLevel2BCF], view.getAssignedPriceLevelVCF,
  ),
  getParentCurrentTemplatePrice: command(
    [prices.getParentCurrentTemplatePriceBCF], view.getParentCurrentTemplatePriceVCF,
  ),
  getItemMinPriceById: command([prices.getItemMinPriceByIdBCF], view.getItemMinPriceByIdVCF),
  getItemPriceLevels: command([prices.getItemPriceLevelsBCF], view.getItemPriceLevelsResultsVCF),
  getCustPriceLevels: command(
    [prices.getCustPriceLevelsBCF, prices.getCustPriceLevels2BCF], view.getCustPriceLevelsResultsVCF,
  ),
  getMinPriceLevels: command([prices.getMinPriceLevelsBCF], view.getMinPriceLevelsVCF),
  get5_50Discounts: command([prices.getMinPriceLevelsBCF], view.get5_50DiscountsVCF),
  getItemSpecialDiscount: command([prices.getItemSpecialDiscountBCF], view.getItemSpecialDiscountVCF),
  getCustomerPrices: command([prices.getCustomerPricesBCF], view.getCustomerPricesVCF),
})

/**
 * Merges the types derived from the registration into the framework's interface, so a command
 * added above needs no second entry here. It has no effect at run time.
 */
declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof orderCommands> {} }
