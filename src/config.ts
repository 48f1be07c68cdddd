/**
 * The company's own values: service addresses, the sample account, support contacts, and the accounts for which a
 * behaviour is switched on. Another distributor of the app changes this file and nothing else.
 */
const env = import.meta.env ?? {}
const origin = typeof location === 'undefined' ? 'http://localhost:4700' : location.origin

const centralService = (env.VITE_CENTRAL_SERVICE as string | undefined) ?? `${origin}/zorws/`

export const config = {
  /** The central service: it knows every company by its account number. Ends in "/". */
  centralService,
  /** A page that answers whenever there is a network. */
  probeAddress: `${centralService}version.aspx`,
  /** Where the companies' logos for printed documents lie. */
  logoSite: centralService,
  /** The service that keeps files in the cloud, ending in "/"; empty: it stands beside each company's web service. */
  cloudFiles: '',
  /** What the central service asks of every configuration request: 40 letters and digits. */
  accessIdentifier: (env.VITE_ACCESS_IDENTIFIER as string | undefined) ?? 'R7tYk2mQx9Lw4ZpV8nHc3JdF6sBg1AeU5oNiT0Xz',

  sampleAccount: { cAccountId: '4711', username: 'demo', password: '1234' },
  /** Users whose name contains one of these can't change their password in the app. */
  fixedPasswords: ['vrelk', 'plenvarokmugle'],

  support: {
    phone: '+41 44 555 01 80',
    email: 'support@rovo.example',
    web: 'www.rovo.example',
    rights: 'Rovo field software. All rights reserved.',
  },

  /** What the convenience-store client's database calls the company. */
  kivCStoreName: 'KIV Convenience Stores',

  /** Company account numbers for which a behaviour is on. */
  accounts: {
    morv: ['1102'],
    tulk: ['1187'],
    kivGrocery: ['1240'],
    kivCStore: ['1241', '1242'],
    kivAgenda: ['1243'],
    kivRetailGrid: ['1244'],
    vandrel: ['1305', '1306'],
    cases: ['1410'],
    withoutSupport: ['1500'],
    withoutVersionCheck: ['1501'],
    checkParent: ['1187'],
    contracts: ['1241', '1242', '1250'],
  },
}
