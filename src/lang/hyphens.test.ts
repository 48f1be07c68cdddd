/*
 * Checks where `hyphenate` lets long Cyrillic and Latin words break, and that shorter ones stay
 * whole.
 */
import { expect, it } from 'vitest'
import { hyphenate } from './hyphens'

it.each([
  ['Сканирование товаров', 'Ска-ни-ро-ва-ние товаров'],
  ['Инвентаризация', 'Инвен-та-ри-за-ция'],
  ['Предупреждение', 'Пре-ду-преж-де-ние'],
  ['Дистрибьютор', 'Дис-три-бью-тор'],
  ['Synchroniser', 'Syn-chro-ni-ser'],
  ['Enregistrement', 'Enre-gis-tre-ment'],
  ['Distribuidor', 'Dis-tri-bui-dor'],
  ['Presentations', 'Pre-sen-ta-tions'],
  ['Order# 1024', 'Order# 1024'],
])('%s may break as %s', (text, broken) => {
  expect(hyphenate(text).replaceAll('\u00AD', '-')).toBe(broken)
  // Taking the soft hyphens out must give back the very same text.
  expect(hyphenate(text).replaceAll('\u00AD', '')).toBe(text)
})
