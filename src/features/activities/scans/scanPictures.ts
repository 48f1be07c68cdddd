import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import { CHECKED } from '../lines'
import { allLines, record, scan } from './openScan'
import type { ScanLine } from './scanLine'
import type { ScanModel } from './scanModel'

/** Shows the listed products of a custom scan. Where there is one answer only, whoever sees a product gives it. */
export async function showScanPictures({ shown, state, showLine }: ScanModel, line: ScanLine): Promise<void> {
  const { cActivityId, imageName } = line
  if (!imageName) return
  const [{ cActivityTypeId, cAccountId }] = scan.results
  const pictures = await handleRequest('searchCatalog', { cActivityTypeId, cActivityId, cAccountId })
  const pictureOf = new Map(pictures.map((product) => [product.misc5, product]))
  const products = shown().flatMap(({ cActivityDetailId }) => pictureOf.get(cActivityDetailId) ?? [])
  const index = products.findIndex(({ misc5 }) => misc5 === line.cActivityDetailId)
  if (index < 0) return
  const [answer, ...others] = state.answers
  let seen = line
  ;(await load('ProductCatalog')).initCatalog({
    products,
    index,
    of: 'customScan',
    shown({ misc5 }) {
      seen = allLines().find(({ cActivityDetailId }) => cActivityDetailId === misc5) ?? seen
      if (answer && !others.length) record([seen], 'answer', { ...answer, name: CHECKED })
    },
    closed: () => showLine(seen),
  })
}
