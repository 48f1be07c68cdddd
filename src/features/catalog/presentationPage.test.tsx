/*
 * Builds a page whose names hold a bare % and reads its link back: `%.p` begins no code and stays,
 * while `%C3%A4` becomes ä.
 */
import { expect, it } from 'vitest'
import { buildPage, readLink } from './presentationPage'

it('a page opens whatever its names hold, and says which pictures are missing', async () => {
  const { html, missing } = await buildPage(`<img src="DOCPATH/7_50%.png">
    <a href="javascript:OpenMapLink('8_100%.pdf','K%C3%A4se%20%26%20Brot')">Cheese</a>`)
  const link = new DOMParser().parseFromString(html, 'text/html').querySelector('a')!
  expect([missing, readLink(link.getAttribute('data-action')!)])
    .toEqual([['7_50%.png'], { nameFile: '8_100%.pdf', title: 'Käse & Brot' }])
})
