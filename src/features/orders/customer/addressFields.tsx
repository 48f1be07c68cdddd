/*
 * Draws the address block of a customer from one table of rows, for shipping and for billing
 * alike. The kind of company decides which rows appear and which are marked, and the country
 * entered so far decides how state and zip code are typed. Nothing is stored here: values come in
 * through `values`, and what the user enters goes out through `onEnter`, to come back as new
 * values.
 */
import { For, Match, Switch, type JSX } from 'solid-js'
import { iZOR } from '../../../database/iZOR'
import { Lang, type Phrase } from '../../../lang/lang'
import { SelectField } from '../../../ui'
import { EntryField, marked } from './EntryField'
import { HOME } from './billingBlock'
import { countries, states } from './billingChoices'
import { withCountry } from './customerEntry'

/**
 * The billing fields plus `fax` and `email`, the two that the billing block leaves out.
 */
type AddressField =
  'name' | 'contact' | 'phone' | 'fax' | 'email' | 'address' | 'address2' | 'city' | 'state' | 'zipCode' | 'country'
type AddressValues = Partial<Record<AddressField, string>>

interface Row {
  field: AddressField
  /**
   * The id in the shipping block; the billing block appends a suffix.
   */
  id: string
  phrase: Phrase
  /** All companies, or only those that sell at home, or abroad. */
  neededBy?: 'all' | 'home' | 'abroad'
  isName?: boolean
  keyboard?: 'tel' | 'email'
  /** The bill goes to an address only. */
  isShippingOnly?: boolean
}

/**
 * The order here is the order on the screen. A row without `neededBy` is never marked.
 */
const rows: Row[] = [
  { field: 'name', id: 'spnactName', phrase: 'Name', neededBy: 'all', isName: true },
  { field: 'contact', id: 'txtContact', phrase: 'Contact', neededBy: 'home', isName: true },
  { field: 'phone', id: 'txtPhone', phrase: 'Phone', keyboard: 'tel' },
  { field: 'fax', id: 'txtFax', phrase: 'Fax', keyboard: 'tel', isShippingOnly: true },
  { field: 'email', id: 'txtNewActEmail', phrase: 'e_Mail', keyboard: 'email', isShippingOnly: true },
  { field: 'address', id: 'txtAddressLine1', phrase: 'Address', neededBy: 'all', isName: true },
  { field: 'address2', id: 'txtAddressLine2', phrase: 'Address', isName: true },
  { field: 'city', id: 'txtAddrCity', phrase: 'City', neededBy: 'all', isName: true },
  { field: 'state', id: 'txtAddrState', phrase: 'State', neededBy: 'abroad' },
  { field: 'zipCode', id: 'txtAddrZipCode', phrase: 'Zip_Code', neededBy: 'abroad' },
  { field: 'country', id: 'txtAddrCountry', phrase: 'Country', neededBy: 'abroad' },
]

interface AddressProps {
  values: AddressValues
  isBilling?: boolean
  disabled: boolean
  /**
   * Gets the changed fields rather than the whole address, so the receiver has to merge them into
   * what it has.
   */
  onEnter: (values: AddressValues) => unknown
}

/** Whom the goods or the bill go to. Companies that sell abroad choose the country, and at home the state. */
export function AddressFields(props: AddressProps): JSX.Element {
  const sellsAbroad = iZOR.isMorv()
  // A function, so that the state field changes between list and free text as soon as another
  // country is chosen. Where companies sell abroad, an empty country doesn't count as home.
  const isHome = (): boolean => !sellsAbroad || props.values.country === HOME
  // Worked out once, when the block is created: a later change of `isBilling` would not add or
  // remove rows.
  const shown = rows.filter(({ field, isShippingOnly }) =>
    !(isShippingOnly && props.isBilling) && (sellsAbroad || field !== 'country'))
  // Both blocks may stand on one page, and a label finds its input by id: `txtAddrCity` becomes
  // `txtAddrCityBill`.
  const idOf = (id: string): string => (props.isBilling ? `${id}Bill` : id)
  const value = (field: AddressField): string => props.values[field] ?? ''
  return (
    <For each={shown}>
      {({ field, id, phrase, neededBy, isName, keyboard }) => {
        // With `sellsAbroad` true, "Contact" (`home`) stays unmarked and "State" (`abroad`) is
        // marked; without it, the other way round.
        const isRequired = neededBy === 'all' || neededBy === (sellsAbroad ? 'abroad' : 'home')
        // Both address rows share one phrase, so the second gets a number to tell them apart.
        const label = Lang.trans(phrase) + (field === 'address2' ? ' 2' : '')
        return (
          <Switch fallback={
            <EntryField id={idOf(id)} label={label} value={value(field)} isRequired={isRequired} isName={isName}
              disabled={props.disabled} keyboard={field === 'zipCode' && isHome() ? 'numeric' : keyboard}
              onInput={(text) => props.onEnter({ [field]: text })} />
          }>
            <Match when={field === 'country'}>
              <SelectField id={idOf(id)} label={marked(label, isRequired)}
                options={countries()} value={value(field)} disabled={props.disabled}
                onChange={(country) => props.onEnter(withCountry({ country: value('country') }, country))} />
            </Match>
            <Match when={field === 'state' && sellsAbroad && isHome()}>
              <SelectField id={idOf('ddAddrState')} label={marked(label, isRequired)}
                options={states()} value={value(field)} disabled={props.disabled}
                onChange={(state) => props.onEnter({ state })} />
            </Match>
          </Switch>
        )
      }}
    </For>
  )
}
