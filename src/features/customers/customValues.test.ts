/*
 * Checks how a customer's `custom` entries are read, as plain text and as an option's 1 or 0.
 */
import { expect, it } from 'vitest'
import { convertCustomFieldOption, getCustomFieldValue } from './customValues'

/**
 * Option 7 is looked up as 7 + OPTIONS_FROM, here Id 1007; option 8 finds no entry and yields
 * `otherwise`.
 */
const customer = { custom: [{ Id: 1, name: 'Delivery', value: '2026-12-28' }, { Id: 1007, name: 'Class', value: 'Gold' }] }

it.each([
  ['a text', getCustomFieldValue(1, customer), '2026-12-28'],
  ['an empty field', getCustomFieldValue(2, customer), ''],
  ['no customer', getCustomFieldValue(1, null), ''],
  ['the chosen option', convertCustomFieldOption(7, 'Gold', '', customer), 1],
  ['another option', convertCustomFieldOption(7, 'Silver', '', customer), 0],
  ['nothing chosen', convertCustomFieldOption(8, 'Gold', 'none', customer), 'none'],
])('a custom field: %s', (_, given, expected) => expect(given).toBe(expected))
