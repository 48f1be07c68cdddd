import type { Product } from '../../../database/models'
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import type { Quantities } from '../../products/quantities'
import { activityType } from '../activityTypes'
import type { CommitmentLine } from './commitment'
import { commit, commitment } from './openCommitment'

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

/** Shows the products of the offer on show, one after the other, from this one on. */
export async function pictureOf(line: CommitmentLine): Promise<void> {
  const { activity, offer, isReadOnly } = commitment
  if (isReadOnly || !offer) return
  const { cActivityId, cAccountId } = activity
  const { Id: vendor, cItemGroupId } = offer
  const wanted = { cActivityTypeId: activityType.commitment, cActivityId, cAccountId, vendor, cItemGroupId }
  const products = await handleRequest('searchCatalog', wanted)
  const index = products.findIndex(({ misc5 }) => misc5 === line.cActivityDetailId)
  if (index >= 0) (await load('ProductCatalog')).initCatalog({ products, index, quantities: commitmentQuantities })
}
