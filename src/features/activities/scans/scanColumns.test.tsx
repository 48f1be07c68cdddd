/*
 * Renders StatusButton once for a line without a status and once for one with 'IS', and compares
 * the computed background colours, which the imported stylesheet has to supply.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import '../../../ui/styles/index.css'
import { createLineEntry } from './lineEntry'
import { StatusButton } from './scanColumns'
import type { ScanLine } from './scanLine'

afterEach(() => document.body.replaceChildren())

it('a product that is still to be looked for stands out from those that are done', () => {
  const model = createLineEntry({ statuses: [], audit: [] })
  const looks = ['', 'IS'].map((resultValueDisplay) => {
    const place = document.body.appendChild(document.createElement('div'))
    const line = { key: '1', details: 'Beer', resultValueDisplay } as ScanLine
    render(() => <StatusButton model={model} line={line} />, place)
    return getComputedStyle(place.querySelector('button')!).backgroundColor
  })
  // This is how a browser reports a transparent background.
  expect(looks[0]).toBe('rgba(0, 0, 0, 0)')
  expect(looks[1]).not.toBe(looks[0])
})
