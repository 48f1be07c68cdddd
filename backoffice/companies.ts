import { config } from '../src/config'

export type Settings = Record<string, string>

export interface Company {
  /** People set it up with this number. */
  cAccountId: string
  name: string
  /** What the web service calls it. */
  db: string
  /** They come before those that all companies have. */
  settings: Settings
  /** Kinds of downloads that find nothing. */
  lacks?: string[]
}

/**
 * The companies that the office plays. They share people, customers, goods and documents; what they have switched on
 * makes them differ. Only the sample's number stands on lists of exceptions in `src/config.ts`.
 */
export const companies = {
  sample: {
    cAccountId: config.sampleAccount.cAccountId, name: 'Rovo Sample Wholesale', db: 'RovoSample', settings: {},
  },
  usual: { cAccountId: '5001', name: 'Rovo Wholesale', db: 'RovoUsual', settings: {} },
  van: {
    cAccountId: '5002', name: 'Rovo Van Sales', db: 'RovoVan',
    settings: { WarehouseId: '3', Warehouse2Id: '4', CheckInventory: 'true' },
  },
  byWeight: {
    cAccountId: '5003', name: 'Rovo Cheese and Meat', db: 'RovoWeight', settings: { MultiplyQtyByWeight: 'true' },
  },
  abroad: {
    cAccountId: '5004', name: 'Rovo Abroad', db: 'RovoAbroad', lacks: ['RefTables'],
    settings: { currencySymbol: 'Fr.', DateFormat: 'd.m.Y' },
  },
} satisfies Record<string, Company>

export type CompanyName = keyof typeof companies

/** The companies of one office. */
export function playCompanies() {
  const played: Record<CompanyName, Company> = { ...companies }
  return {
    find: (isWanted: (company: Company) => boolean): Company | undefined => Object.values(played).find(isWanted),
    /** Further settings, from the next login on, in place of those that were given before. */
    change(name: CompanyName, settings: Settings): void {
      const company = companies[name]
      played[name] = { ...company, settings: { ...company.settings, ...settings } }
    },
  }
}
export type PlayedCompanies = ReturnType<typeof playCompanies>
