/*
 * Shows which page of an order's lines is open and lets the user turn it. Pages count from 1, and
 * a single page shows nothing.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { Pager } from '../../../ui'
import type { Paging } from './linePaging'

export const LinePager = ({ paging }: { paging: Paging }): JSX.Element => (
  <Show when={paging.totalPages() > 1}>
    <Pager title={`${paging.page()} ${Lang.trans('of')} ${paging.totalPages()}`} isFirst={paging.page() === 1}
      isLast={paging.page() === paging.totalPages()} onTurn={paging.turnPage} />
  </Show>
)
