import { render } from 'solid-js/web'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import type { Search } from '../../database/models'
import { ColumnList } from '../../ui'
import '../../ui/styles/index.css'
import { documentColumns } from './documentColumns'

it('the total of a large order is read whole on a tablet', async () => {
  await page.viewport(800, 600)
  const order = { OrderReqId: 1001, CompanyName: 'Ackermann Butchery', OrderReqDate: '2026-12-23', totalAmount: '$195,941.26' } as Search
  const columns = () => documentColumns({ isRemote: false, hasPayments: false })
  const dispose = render(() => (
    <main class="page"><ColumnList each={[order]} columns={columns}>{(cells) => <div class="listRow">{cells}</div>}</ColumnList></main>
  ), document.body)
  const total = page.getByText('$195,941.26').element()
  expect(total.scrollWidth).toBeLessThanOrEqual(total.clientWidth)
  dispose()
})
