/*
 * Opens the product catalogue on the pictures of a custom scan, in the order of the lines shown; a
 * line for which the server returns no product is left out. The chosen line must have an image and
 * a product, or nothing opens. The line last seen in the catalogue goes to `showLine` on closing.
 */
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import { allLines, scan } from './openScan'
import type { ScanLine } from './scanLine'
import type { ScanModel } from './scanModel'

/** Shows the listed products of a custom scan. */
export async function showScanPictures({ shown, giveOnlyAnswer, showLine }: ScanModel, line: ScanLine): Promise<void> {
  const { cActivityId, imageName } = line
  if (!imageName) return
  const [{ cActivityTypeId, cAccountId }] = scan.results
  const pictures = await handleRequest('searchCatalog', { cActivityTypeId, cActivityId, cAccountId })
  const pictureOf = new Map(pictures.map((product) => [product.misc5, product]))
  const products = shown().flatMap(({ cActivityDetailId }) => pictureOf.get(cActivityDetailId) ?? [])
  const first = products.find(({ misc5 }) => misc5 === line.cActivityDetailId)
  if (!first) return
  let seen = line
  ;(await load('ProductCatalog')).initCatalog({
    products,
    first,
    of: 'customScan',
    // A picture without a matching line leaves `seen` as it was.
    shown({ misc5 }) {
      seen = allLines().find(({ cActivityDetailId }) => cActivityDetailId === misc5) ?? seen
      giveOnlyAnswer(seen)
    },
    closed: () => showLine(seen),
  })
}
