import type { JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { runAction } from './action'
import { Pager } from './layout'
import { swipes } from './swipe'

/** A record on the screen, and the list that it was opened from. */
export interface Walk<T extends object> {
  among: readonly T[]
  shown: T | undefined
  onShow: (record: T) => unknown
}

/** The record itself says where the way goes on: its place may be another one by now. Past the ends is none. */
export function neighbourOf<T extends object>(
  { among, shown }: Pick<Walk<T>, 'among' | 'shown'>,
  step: 1 | -1,
): T | undefined {
  const place = shown ? among.indexOf(shown) : -1
  return place < 0 ? undefined : among[place + step]
}

function goOn<T extends object>(walk: Walk<T>, step: 1 | -1): unknown {
  const next = neighbourOf(walk, step)
  return next && walk.onShow(next)
}

/** Leads from one record to the next. */
export const RecordPager = <T extends object>(props: Walk<T> & { isCounted?: boolean }): JSX.Element => (
  <Pager
    title={props.isCounted
      ? `${props.among.indexOf(props.shown!) + 1} ${Lang.trans('of')} ${props.among.length}`
      : ''}
    isFirst={!neighbourOf(props, -1)} isLast={!neighbourOf(props, 1)} onTurn={(step) => goOn(props, step)} />
)

/** The same with a swipe. */
export const swipesThrough = <T extends object>(walk: () => Walk<T>) =>
  swipes((step) => runAction(() => goOn(walk(), step)))
