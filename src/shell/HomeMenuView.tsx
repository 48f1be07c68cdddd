/*
 * Renders the home menu as a grid of tiles and hands a tap to the home menu's onIconItemTap by way
 * of runAction. An empty list shows nothing until the menu reports that it is ready; only then
 * does the text about missing modules appear, so it can't flash up while items are still to come.
 * An item without `opens` keeps its tile and its tap, but gets the class toCome.
 */
import { For, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Icon, runAction } from '../ui'
import type { HomeMenu } from './homeMenu'

/** Tiles in a grid; the one whose screen is open stays marked where the menu stands beside it. */
export function HomeMenuView(props: { home: HomeMenu; atHome: boolean }): JSX.Element {
  return (
    <nav class="homeMenu" aria-label={Lang.trans('Home')}>
      <Show when={props.home.menu.items.length}
        fallback={<Show when={props.home.menu.isReady}><p>{Lang.trans('There are no modules to display.')}</p></Show>}>
        <For each={props.home.menu.items}>
          {(item) => (
            <button type="button" id={`menu${item.id}`} class="tile" classList={{ toCome: !item.opens }}
              style={{ '--hue': item.hue }}
              aria-current={!props.atHome && props.home.menu.openId === item.id ? 'page' : undefined}
              onClick={() => runAction(() => props.home.onIconItemTap(item))}>
              <span class="picture">
                <Icon name={item.icon} size={28} />
                <Show when={props.home.menu.badges[item.id]}>{(badge) => <span class="counter">{badge()}</span>}</Show>
              </span>
              {Lang.trans(item.text)}
            </button>
          )}
        </For>
      </Show>
    </nav>
  )
}
