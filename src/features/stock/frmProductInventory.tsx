import type { JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, List, Page, Pager, runAction, startsAtTop } from '../../ui'
import { swipes } from '../../ui/swipe'
import { createItemLedger, searchText, type ItemLedger } from './itemLedger'
import type { ProductInventory } from './screens'
import './stock.css'

function LedgerView({ model }: { model: ItemLedger }): JSX.Element {
  const { ledger } = model
  const turn = (step: 1 | -1): void => runAction(() => model.turn(step))
  return (
    <Page bottom={
      <>
        <Button id="btnSearchCentral" icon="search" onPress={model.searchOffice}>{searchText()}</Button>
        <span class="grow" />
        <Pager title="" isFirst={ledger.isFirst} isLast={ledger.isLast} onTurn={model.turn} />
      </>
    }>
      <div ref={startsAtTop(() => ledger.movements)} class="movements" {...swipes(turn)}>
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
  const { updateProductInventoryDetail } = model
  return { id: 'ProductInventory', view: () => <LedgerView model={model} />, updateProductInventoryDetail }
}
