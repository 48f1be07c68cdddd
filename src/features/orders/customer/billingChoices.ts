import { Lang, type Phrase } from '../../../lang/lang'
import { textOptions } from '../../../ui'
import type { Choices } from './billing'

const termNames: [value: string, phrase: Phrase][] = [
  ['', '-- SELECT TERMS --'], ['COD', 'Cash on Delivery'], ['CC1', 'CC-Ok to Auth'], ['CC2', 'CC-must call'],
  ['CCDB1', 'Debit-ok to ship'], ['CCDB2', 'CCDB2 – Debit must call'], ['30P', 'Net 30 Pending Ap'], ['WIRE', 'Wire'],
]
export const terms = (): Choices => termNames.map(([value, phrase]) => ({ value, label: Lang.trans(phrase) }))

const stateNames = `AL Alabama, AK Alaska, AZ Arizona, AR Arkansas, CA California, CO Colorado, CT Connecticut,
DE Delaware, DC District of Columbia, FL Florida, GA Georgia, GU Guam, HI Hawaii, ID Idaho, IL Illinois, IN Indiana,
IA Iowa, KS Kansas, KY Kentucky, LA Louisiana, ME Maine, MD Maryland, MA Massachusetts, MI Michigan, MN Minnesota,
MS Mississippi, MO Missouri, MT Montana, NE Nebraska, NV Nevada, NH New Hampshire, NJ New Jersey, NM New Mexico,
NY New York, NC North Carolina, ND North Dakota, OH Ohio, OK Oklahoma, OR Oregon, PA Pennsylvania, RI Rhode Island,
SC South Carolina, SD South Dakota, TN Tennessee, TX Texas, UT Utah, VT Vermont, VA Virginia, WA Washington,
WV West Virginia, WI Wisconsin, WY Wyoming`

export const states = (): Choices => [
  { value: '', label: Lang.trans('SELECTTXT') },
  ...stateNames.split(/,\s*/).map((state) => ({ value: state.slice(0, 2), label: state.slice(3) })),
]

/** Stored by these very names. */
export const countries: Choices = textOptions([
  'USA', 'Canada', 'Anguilla', 'Antigua', 'Argentina', 'Aruba', 'Bahamas', 'Barbados', 'Belize', 'Bermuda', 'Bolivia',
  'Bonaire', 'Brazil', 'BVI', 'Cayman Island', 'Chile', 'China', 'COLOMBIA', 'Costa Rica', 'Curacao', 'Dominica',
  'Dominican Rep', 'Ecuador', 'El Salvador', 'France', 'French Guiana', 'Germany', 'Grenada', 'Guadeloupe', 'Guatemala',
  'Guyana', 'Haiti', 'Honduras', 'Hong Kong', 'Israel', 'Italy', 'Jamaica', 'Japan', 'Kuwait', 'Martinique', 'Mexico',
  'Montserrat', 'Neth Antilles', 'Netherlands', 'Nicaragua', 'Panama', 'Paraguay', 'Peru', 'Puerto Rico',
  'Saudi Arabia', 'Spain', 'St.Barthelemy', 'St.Kitts', 'St.Lucia', 'St.Maarten', 'St.Vincent', 'Suriname', 'Trinidad',
  'Turks & Caico', 'UAE', 'USVI', 'Venezuela',
])

export const cardTypes: Choices = textOptions(['Visa/MC', 'Amex'])
