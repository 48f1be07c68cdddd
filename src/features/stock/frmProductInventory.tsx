/*
 * Shows the stock movements of one product, and lets the user walk to its neighbours with the
 * pager or by swiping. Both call the model's `updateProductInventoryDetail`, which the card hands
 * out as well, and the view follows the `ledger` that they share.
 */
import type { JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, List, Page, RecordPager, startsAtTop, swipesThrough, type Walk } from '../../ui'
import { createItemLedger, searchText, type ItemLedger } from './itemLedger'
import type { ListedItem, ProductInventory } from './screens'
import './stock.css'

function LedgerView({ model }: { model: ItemLedger }): JSX.Element {
  const { ledger } = model
  // A function and not a fixed value, so that a swipe finds the product and its neighbours as they
  // are then, not as they were when the view was built.
  const walk = (): Walk<ListedItem> =>
    ({ among: ledger.among, shown: ledger.product, onShow: (product) => model.updateProductInventoryDetail(product) })
  // The text `no_rec_fnd` waits for `isRead`: until then an empty list only means that nothing has
  // been read yet.
  return (
    <Page bottom={
      <>
        <Button id="btnSearchCentral" icon="search" onPress={model.searchOffice}>{searchText()}</Button>
        <span class="grow" />
        <RecordPager {...walk()} />
      </>
    }>
      <div ref={startsAtTop(() => ledger.movements)} class="movements" {...swipesThrough(walk)}>
        <div class="movement heading">
          <span>{Lang.trans('[Date] Type')}</span>
          <span>{Lang.trans('Qty')}</span>
          <span>{Lang.trans('Running')}</span>
        </div>
        <List id="prodInvList" each={ledger.movements} empty={ledger.isRead && Lang.trans('no_rec_fnd')}>
          {({ code, name, misc, misc2 }) => (
            <div class="movement"><span><small>[{code}]</small> {name}</span><b>{misc}</b><b>{misc2}</b></div>
          )}
        </List>
      </div>
    </Page>
  )
}

export function frmProductInventory(): ProductInventory {
  const model = createItemLedger()
  const { ledger, updateProductInventoryDetail } = model
  return {
    id: 'ProductInventory', view: () => <LedgerView model={model} />, of: () => ledger.product,
    updateProductInventoryDetail,
  }
}
