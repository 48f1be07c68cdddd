/**
 * The billing details that a customer's `miscText` carries, in this order, with the
 * customer's e-mail address at the end.
 */
export const billingFields = [
  'name', 'contact', 'address', 'address2', 'city', 'state', 'zipCode', 'country', 'phone',
] as const

type BillingField = (typeof billingFields)[number]
export type Billing = Record<BillingField, string>

export const HOME = 'USA'

/** Accounts that the office wrote without a country, or by its long name, lie at home. */
export const countryOf = (country: string): string => (!country || country === 'United States' ? HOME : country)

export function billingOf(miscText = ''): Billing {
  const parts = miscText.split('|')
  const billing = Object.fromEntries(billingFields.map((field, index) => [field, parts[index] ?? ''])) as Billing
  return { ...billing, country: countryOf(billing.country) }
}

/** A "|" that somebody types would move all that follows into the wrong field. */
export const billingText = (billing: Partial<Record<BillingField, unknown>>, email: unknown): string =>
  [...billingFields.map((field) => billing[field]), email]
    .map((text) => String(text ?? '').replaceAll('|', ' '))
    .join('|')

/** A customer without billing details is billed where the goods go. */
export const billingOfAccount = (account: Partial<Record<BillingField | 'miscText' | 'email', unknown>>): Billing =>
  billingOf(String(account.miscText || billingText(account, account.email)))

/** The billing details repeat the customer's e-mail address. */
export const withBilling = <Customer extends { miscText?: string; email: string }>(customer: Customer): Customer =>
  ({ ...customer, miscText: billingText(billingOf(customer.miscText), customer.email) })
