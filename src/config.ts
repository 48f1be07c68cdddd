/**
 * The company's own values: service addresses, the sample account, support contacts, and the accounts for which a
 * behaviour is switched on. Another distributor of the app changes this file and nothing else.
 */
const env = import.meta.env ?? {}
const origin = typeof location === 'undefined' ? 'http://localhost:4700' : location.origin

const centralService = (env.VITE_CENTRAL_SERVICE as string | undefined) ?? `${origin}/zorws/`

interface PrintForm {
  company: string
  address: string
  /** The address ends with "Tel:" and the phone. */
  hasPhone: boolean
  usesSecondLogo?: true
}

export const config = {
  /** The central service: it knows every company by its account number. Ends in "/". */
  centralService,
  /** A page that answers whenever there is a network. */
  probeAddress: `${centralService}version.aspx`,
  /** Where the companies' logos for printed documents lie. */
  logoSite: centralService,
  /** The service that keeps files in the cloud, ending in "/"; empty: it stands beside each company's web service. */
  cloudFiles: '',
  /**
   * The map's services. Tiles are addressed by zoom, column and row. Addresses are looked up with
   * "?q=…&format=json"; directions come from below their address: "table/v1/driving/…" and "route/v1/driving/…",
   * with points as longitude,latitude.
   */
  map: {
    tiles: `${centralService}map/tiles/{z}/{x}/{y}`,
    geocoding: `${centralService}map/search`,
    directions: `${centralService}map/`,
    /** Whom the map names as its source. */
    attribution: '',
    /** What it shows before the device knows where it is. */
    start: { latitude: 47.38, longitude: 8.54 },
  },
  /** What the central service asks of every configuration request: 40 letters and digits. */
  accessIdentifier: (env.VITE_ACCESS_IDENTIFIER as string | undefined) ?? 'R7tYk2mQx9Lw4ZpV8nHc3JdF6sBg1AeU5oNiT0Xz',

  sampleAccount: { cAccountId: '4711', username: 'demo', password: '1234' },
  /** Users whose name contains one of these can't change their password in the app. */
  fixedPasswords: ['vrelk', 'plenvarokmugle'],
  /** Who may replace a device's database by one from the office. */
  recoveryUser: 'vrelk',
  /** Where users review the app, by its edition's short name; the first page is that of all others. */
  storePages: {
    ZORRovo: 'https://apps.rovo.example/orders',
    QELRovo: 'https://apps.rovo.example/merchandising',
    BOJRovo: 'https://apps.rovo.example/audit',
    ZORPlus: 'https://apps.rovo.example/plus',
  } as Record<string, string>,

  /** Users without an address of their own write from one at this domain. */
  mailDomain: 'rovo.example',
  /** Sends what the app mails to customers by itself, for users without an address of their own. */
  noReplyAddress: 'no-reply@rovo.example',
  support: {
    phone: '+41 44 555 01 80',
    email: 'support@rovo.example',
    web: 'www.rovo.example',
    /** For stores instead of orders. */
    merchandisingWeb: 'merchandising.rovo.example',
    owner: 'Rovo field software',
  },

  /** What the convenience-store client's database calls the company. */
  kivCStoreName: 'KIV Convenience Stores',

  /** What the company sells instead of giving free goods. */
  campaignName: 'Spring Campaign',

  /** The chain whose stores know products by the codes of its racks, by account; 0 for none. */
  authGridChainAccountId: 0,

  /** Company account numbers for which a behaviour is on. */
  accounts: {
    morv: ['1102'],
    tulk: ['1187'],
    kivGrocery: ['1240'],
    rackCounters: ['1240', '4711'],
    kivCStore: ['1241', '1242'],
    kivAgenda: ['1243'],
    kivRetailGrid: ['1244'],
    withoutVisitTasks: ['1245'],
    vandrel: ['1305', '1306'],
    cases: ['1410'],
    creditSearchAsOrder: ['1420'],
    skipVendorPricing: ['1421'],
    creditParentItemsOnly: ['1422'],
    unitOfSaleLabel: ['1423'],
    hideCatalogPrices: ['1424'],
    markPendingNS: ['1425'],
    remindCreditMemo: ['1426'],
    withoutSupport: ['1500'],
    withoutVersionCheck: ['1501'],
    checkParent: ['1187'],
    contracts: ['1241', '1242', '1250', '4711'],
    allowContractWithoutNumber: ['1250'],
    /** Their merchandisers have tasks, whatever the office shows in the menu. */
    tasks: ['1241', '1243', '4711'],
  },

  /** The same for taking orders: each list is named as its switch. */
  orderAccounts: {
    /** A price depends on whether full cases are ordered, and follows the quantity. */
    isCustomPriceCheck: ['1430'],
    /** Prices are picked from what customer groups pay, not from the levels of the product. */
    customerGroupPriceLevels: ['1431'],
    /** Discounts are picked in steps of percent, down to the lowest price. */
    showDiscount5_50: ['1432'],
    /** Suggestions from a scan show the scan's mark in place of a vendor. */
    scanMarkInsteadOfVendor: ['1433'],
    /** Documents also offer what the user's warehouse doesn't have. */
    noWarehouseProductFilter: ['1434'],
    /** Nobody changes the date of a document. */
    lockOrderDate: ['1435'],
    /** Documents take no reference number. */
    hideRefNumberField: ['1436'],
    /** Documents say how they are delivered. */
    deliveryMethodSelect: ['1437'],
    /** Documents are delivered on the day that they are written. */
    shipDateToday: ['1438'],
    /** The name of a line says who gives its free goods. */
    lineNameOptions: ['1439'],
    /** Suggested orders hold only what their distributor sells. */
    filterSuggestedByDistributor: ['1442'],
    /** Suggested orders show tags in place of vendors. */
    suggestedTagsHeader: ['1440', '1441'],
    /** Documents can be printed in a form of the company's own, too. */
    companyPrintForm: ['1445'],
    /** Customers with a template of their own get their invoices in its form. */
    printTemplateInvoiceForm: ['1446'],
    /** Printed discounts are called adjustments. */
    showAdjustmentLabel: ['1447'],
    /** The logo is as wide as the paper of the text printer. */
    wideTextLogo: ['1448'],
    /** Two more lines stand under the address. */
    printExtraAddressLines: ['1449'],
  },

  /** Printed forms with a head of their own, by number, and what offers them. */
  printing: {
    forms: {
      1: {
        company: 'Rovo Direct', hasPhone: true, usesSecondLogo: true,
        address: 'Seestrasse 14, 8002 Zurich Tel: 044 555 01 81',
      },
      2: {
        company: 'Rovo Partner Stores', hasPhone: false, usesSecondLogo: true,
        address: 'Seestrasse 14, 8002 Zurich',
      },
      11: {
        company: 'Alder Dairy', hasPhone: true,
        address: 'Credit department, Langstrasse 8, 3400 Burgdorf Tel: 034 555 01 11',
      },
      12: {
        company: 'Brisk Beverages', hasPhone: true,
        address: 'Returns, Hafenweg 2, 4057 Basel Tel: 061 555 01 12',
      },
      13: {
        company: 'Corn & Crust', hasPhone: true,
        address: 'Muehleweg 5, 3008 Bern Tel: 031 555 01 13',
      },
      14: {
        company: 'Dunmore Deli', hasPhone: true,
        address: 'Marktgasse 9, 9000 St. Gallen Tel: 071 555 01 14',
      },
      15: {
        company: 'Elm Farm Eggs', hasPhone: true,
        address: 'Hofstrasse 1, 6210 Sursee Tel: 041 555 01 15',
      },
      16: {
        company: 'Fjord Fish', hasPhone: true,
        address: 'Quai 3, 1201 Geneva Tel: 022 555 01 16',
      },
    } as Record<number, PrintForm | undefined>,
    companyForm: { name: 'Direct', form: 1 },
    templateForm: 2,
    /** Tulk credits what it returns to its suppliers. */
    supplierForms: [
      { name: 'Alder Dairy', form: 11 },
      { name: 'Brisk Beverages', form: 12 },
      { name: 'Corn & Crust', form: 13 },
      { name: 'Dunmore Deli', form: 14 },
      { name: 'Elm Farm Eggs', form: 15 },
      { name: 'Fjord Fish', form: 16 },
    ],
    extraAddressLines: ['VAT No. CHE-555.018.000', 'www.rovo.example'],
  },
}
