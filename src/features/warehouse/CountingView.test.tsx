import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { loadLanguage } from '../../lang/lang'
import '../../ui/styles/index.css'
import { createCounting, type CountLine } from './counting'
import { CountingView } from './CountingView'

const lines = Array.from({ length: 30 }, (_, index): CountLine => ({
  lineId: index + 1, lineStatusId: 1, documentId: 1, cItemId: index, itemCode: `${index}`, upcCode: `code ${index}`, itemName: `Product ${index}`,
  packSize: 1, unitTypeCode: 'CS', quantity: 5, quantitySnt: '', qtySent: 0, grossWeight: 1, location: 'A-01', cStatusId: 1, SyncFlag: 0,
}))
const counting = createCounting({ soundsOnTaps: false, changed: () => {} })
const work = { isRunning: true, isViewOnly: false, documents: [], isSending: false, isScanned: false }
const captions = { id: 'lines', document: 'Order #', count: 'Pick', take: 'PICK', finish: 'FULFILL', total: 'TOTAL PICK: ' }

let dispose = (): void => {}
beforeEach(async () => {
  await loadLanguage('Rovo')
  dispose = render(() => (
    <div style="position: fixed; inset: 0; display: flex">
      <CountingView work={{ work, counting, take: async () => {} }} captions={captions} onFinish={() => {}} />
    </div>
  ), document.body)
  counting.load(lines)
})
afterEach(() => dispose())

const isInSight = (): boolean => {
  const line = document.querySelector('.countLine.current')?.getBoundingClientRect()
  const { top, bottom } = document.querySelector('.body')!.getBoundingClientRect()
  return !!line && top <= line.top && line.bottom <= bottom
}

it('work that is shown again after a closed page shows the line where it was left', async () => {
  counting.load(lines, {}, 25)
  await expect.poll(isInSight).toBe(true)
})

it('a scanned line is in sight, also after another scan of the same product', async () => {
  const body = document.querySelector('.body')!
  counting.scan('code 20')
  await expect.poll(isInSight).toBe(true)
  // Whoever scrolls on is left alone, until the next scan.
  body.dispatchEvent(new WheelEvent('wheel'))
  body.scrollTop = 0
  await expect.poll(isInSight).toBe(false)
  counting.scan('code 20')
  await expect.poll(isInSight).toBe(true)
})
