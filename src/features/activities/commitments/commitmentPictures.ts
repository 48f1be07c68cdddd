import type { Product } from '../../../database/models'
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import type { Quantities } from '../../products/quantities'
import { activityType } from '../activityTypes'
import type { CommitmentLine, Offer } from './commitment'
import { commit, commitment, setCommitment } from './openCommitment'

const lineOf = ({ misc5 }: Product): CommitmentLine | undefined =>
  commitment.lines.find(({ cActivityDetailId }) => cActivityDetailId === misc5)
const quantityOf = (product: Product): number => lineOf(product)?.resultValue ?? 0

/** The quantities of the open commitment, for pictures of its products. */
export const commitmentQuantities: Quantities = {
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

/** In the order in which they are offered. */
async function productsOf(offer: Offer): Promise<Product[]> {
  const { cActivityId, cAccountId } = commitment.activity
  const { Id: vendor, cItemGroupId } = offer
  const wanted = { cActivityTypeId: activityType.commitment, cActivityId, cAccountId, vendor, cItemGroupId }
  const products = new Map((await handleRequest('searchCatalog', wanted)).map((product) => [product.misc5, product]))
  return commitment.lines.flatMap(({ cActivityDetailId }) => products.get(cActivityDetailId) ?? [])
}

/** What the next vendor offers, or the one before. Some have nothing to show. */
async function goOn(by: 1 | -1): Promise<Product[]> {
  const { offer, offers } = commitment
  const isShown = ({ Id, cItemGroupId }: Offer): boolean => Id === offer?.Id && cItemGroupId === offer.cItemGroupId
  for (let place = offers.findIndex(isShown) + by; offers[place]; place += by) {
    const products = await productsOf(offers[place])
    if (!products.length) continue
    setCommitment({ offer: offers[place] })
    return products
  }
  return []
}

/** Shows the products of the offer on show, one after the other, from this one on. */
export async function pictureOf(line: CommitmentLine): Promise<void> {
  const { offer, isReadOnly } = commitment
  if (isReadOnly || !offer) return
  const products = await productsOf(offer)
  const index = products.findIndex(({ misc5 }) => misc5 === line.cActivityDetailId)
  if (index < 0) return
  const viewer = await load('ProductCatalog')
  viewer.initCatalog({ products, index, of: 'commitment', quantities: commitmentQuantities, more: goOn })
}
