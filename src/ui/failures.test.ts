/*
 * Checks that wordsFor names the status of a service that answered, and tells a lost connection
 * and a late reply in the same words.
 */
import { expect, test } from 'vitest'
import { HttpFailure } from '../framework/http'
import { wordsFor } from './failures'

test.each([
  ['an office with an error of its own', new HttpFailure('The web service answered 500', 500), 'gen_msg_35 Status: 500'],
  ['no network', new HttpFailure('No connection'), 'gen_msg_36'],
  ['no reply in time', new HttpFailure('No reply in time', 0, true), 'gen_msg_36'],
])('%s is told as what it is', (_, failure, words) => {
  expect(wordsFor(failure)).toBe(words)
})
