import { activityType } from '../../../database/activityCodes'
import type { Product } from '../../../database/models'
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import type { Quantities } from '../../products/quantities'
import { isOfferedBy, type CommitmentLine, type Offer } from './commitment'
import { commit, commitment, setCommitment } from './openCommitment'

const lineOf = ({ misc5 }: Product): CommitmentLine | undefined =>
  commitment.lines.find(({ cActivityDetailId }) => cActivityDetailId === misc5)
const quantityOf = (product: Product): number => lineOf(product)?.resultValue ?? 0

/** The quantities of the open commitment, for pictures of its products. */
const commitmentQuantities: Quantities = {
  of: quantityOf,
  async set(product, quantity) {
    const line = lineOf(product)
    // Whoever has taken some may take none.
    if (line && (quantity || line.isCommitted)) commit(line.cActivityDetailId, quantity)
    return true
  },
  limit: () => undefined,
  badge: (product) => ({ text: String(quantityOf(product)), tone: quantityOf(product) > 0 ? 'green' : 'red' }),
}

/** What the list knows of a product that the office gives no terms or no price. */
const productFrom = (line: CommitmentLine): Product => ({
  cItemId: line.cItemId,
  name: line.details,
  code: line.code,
  upcCode: line.upcCode,
  packSize: line.packSize,
  imageName: line.imageName,
  misc1: line.cost,
  misc2: line.retail,
  misc3: line.shipDate,
  misc5: line.cActivityDetailId,
})

/** Those of the list, in its order. */
async function productsOf(offer: Offer): Promise<Product[]> {
  const { cActivityId, cAccountId } = commitment.activity
  const { Id: vendor, cItemGroupId } = offer
  const wanted = { cActivityTypeId: activityType.commitment, cActivityId, cAccountId, vendor, cItemGroupId }
  const products = new Map((await handleRequest('searchCatalog', wanted)).map((product) => [product.misc5, product]))
  return commitment.lines
    .filter((line) => isOfferedBy(line, offer))
    .map((line) => products.get(line.cActivityDetailId) ?? productFrom(line))
}

/** What the next vendor offers, or the one before. */
async function goOn(by: 1 | -1): Promise<Product[]> {
  const { offer, offers } = commitment
  const isShown = ({ Id, cItemGroupId }: Offer): boolean => Id === offer?.Id && cItemGroupId === offer.cItemGroupId
  const next = offers[offers.findIndex(isShown) + by]
  if (!next) return []
  const products = await productsOf(next)
  setCommitment({ offer: next })
  return products
}

/** Shows the products of the offer on show, one after the other, from this one on. */
export async function pictureOf(line: CommitmentLine): Promise<void> {
  const { offer, isReadOnly } = commitment
  if (isReadOnly || !offer) return
  const products = await productsOf(offer)
  const first = products.find(({ misc5 }) => misc5 === line.cActivityDetailId)!
  const viewer = await load('ProductCatalog')
  viewer.initCatalog({ products, first, of: 'commitment', quantities: commitmentQuantities, more: goOn })
}
