/*
 * Supplies the choices for the lists of the billing and address fields: terms, states, countries
 * and card types. Values are what gets stored and stay the same in any language, while labels are
 * for reading. The lists with translated labels are functions, so that they are built in the
 * language in use when they are called.
 */
import { Lang, type Phrase } from '../../../lang/lang'
import { textOptions } from '../../../ui'
import type { Choices } from './billing'

/**
 * The beginning of a value matters: `needsCard` in the billing model asks for a card when the
 * terms start with "CC".
 */
const termNames: [value: string, phrase: Phrase][] = [
  ['', '-- SELECT TERMS --'], ['COD', 'Cash on Delivery'], ['CC1', 'CC-Ok to Auth'], ['CC2', 'CC-must call'],
  ['CCDB1', 'Debit-ok to ship'], ['CCDB2', 'CCDB2 – Debit must call'], ['30P', 'Net 30 Pending Ap'], ['WIRE', 'Wire'],
]
export const terms = (): Choices => termNames.map(([value, phrase]) => ({ value, label: Lang.trans(phrase) }))

/**
 * Each entry is a two-letter code, one space and the name, since the code is cut off by position:
 * "AL Alabama" gives "AL" and "Alabama". Line breaks after a comma are swallowed by the split.
 */
const stateNames = `AL Alabama, AK Alaska, AZ Arizona, AR Arkansas, CA California, CO Colorado, CT Connecticut,
DE Delaware, DC District of Columbia, FL Florida, GA Georgia, GU Guam, HI Hawaii, ID Idaho, IL Illinois, IN Indiana,
IA Iowa, KS Kansas, KY Kentucky, LA Louisiana, ME Maine, MD Maryland, MA Massachusetts, MI Michigan, MN Minnesota,
MS Mississippi, MO Missouri, MT Montana, NE Nebraska, NV Nevada, NH New Hampshire, NJ New Jersey, NM New Mexico,
NY New York, NC North Carolina, ND North Dakota, OH Ohio, OK Oklahoma, OR Oregon, PA Pennsylvania, RI Rhode Island,
SC South Carolina, SD South Dakota, TN Tennessee, TX Texas, UT Utah, VT Vermont, VA Virginia, WA Washington,
WV West Virginia, WI Wisconsin, WY Wyoming`

/**
 * The empty first choice stands for a state that isn't chosen yet.
 */
export const states = (): Choices => [
  { value: '', label: Lang.trans('SELECTTXT') },
  ...stateNames.split(/,\s*/).map((state) => ({ value: state.slice(0, 2), label: state.slice(3) })),
]

/**
 * The codes serve to look up translated names and are not stored. "USA" must stay first, as
 * `countries` keeps the first entry on top, and must be spelled like `HOME`, which address fields
 * compare with.
 */
const countryNames = `US USA, CA Canada, AI Anguilla, AG Antigua, AR Argentina, AW Aruba, BS Bahamas, BB Barbados,
BZ Belize, BM Bermuda, BO Bolivia, BQ Bonaire, BR Brazil, VG BVI, KY Cayman Island, CL Chile, CN China, CO COLOMBIA,
CR Costa Rica, CW Curacao, DM Dominica, DO Dominican Rep, EC Ecuador, SV El Salvador, FR France, GF French Guiana,
DE Germany, GD Grenada, GP Guadeloupe, GT Guatemala, GY Guyana, HT Haiti, HN Honduras, HK Hong Kong, IL Israel,
IT Italy, JM Jamaica, JP Japan, KW Kuwait, MQ Martinique, MX Mexico, MS Montserrat, AN Neth Antilles, NL Netherlands,
NI Nicaragua, PA Panama, PY Paraguay, PE Peru, PR Puerto Rico, SA Saudi Arabia, ES Spain, BL St.Barthelemy,
KN St.Kitts, LC St.Lucia, SX St.Maarten, VC St.Vincent, SR Suriname, TT Trinidad, TC Turks & Caico, AE UAE, VI USVI,
VE Venezuela`.split(/,\s*/)

/** Stored by these very names, and shown as the user's language calls them. */
export function countries(): Choices {
  if (Lang.isEnglish()) return textOptions(countryNames.map((country) => country.slice(3)))
  // With `fallback: 'none'` an unknown code gives undefined instead of the code itself, so the
  // stored name is shown.
  const names = new Intl.DisplayNames(Lang.locale(), { type: 'region', fallback: 'none' })
  const [own, ...others] = countryNames.map((country) => {
    const [code, value] = [country.slice(0, 2), country.slice(3)]
    // This country is no more, and its code would name one of its islands.
    return { value, label: (code !== 'AN' && names.of(code)) || value }
  })
  // Sorted by the translated label, as the order of the English names would look random in another
  // language.
  return [own, ...others.toSorted((a, b) => a.label.localeCompare(b.label, Lang.locale()))]
}

/**
 * These names must match the keys of `layouts` in the billing model, or a typed card would find no
 * layout.
 */
export const cardTypes: Choices = textOptions(['Visa/MC', 'Amex'])
