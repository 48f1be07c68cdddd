/*
 * Lays out the whole app: a home panel with the menu, a work area with its bar and the cards, and
 * the pop-ups that lie over both. What shows where follows from two questions, whether a card is
 * current and whether the menu has room to be docked. Navigation owns the state and the cards; the
 * components here read it and send presses back to it or to the handlers in `shell`. Cards are
 * hidden, not removed, when another one comes to the front.
 */
import { For, Show, type JSX } from 'solid-js'
import { appName, currentbuild, currentver, device, isBOJ, isLintorPM, isQEL } from '../framework/environment'
import { hyphenate } from '../lang/hyphens'
import { Lang } from '../lang/lang'
import { BusyOverlay, Button, DoneSign, KeyPadView, MessageBox, NoteView, OptionsView, SignatureView } from '../ui'
import { CardOnShow } from '../ui/cardOnShow'
import { HomeMenuView } from './HomeMenuView'
import { ChatButton, PendingButton, SideButtons, SupportButton } from './SideButtons'
import { AboutView, Rights, showInfo } from './about'
import { DeviceButtons } from './devices/DeviceButtons'
import type { HomeMenu } from './homeMenu'
import { createMediaQuery } from './mediaQuery'
import type { Navigation } from './navigation'
import { scrollByKey } from './scrollKeys'
import './shell.css'
import { shell } from './state'

/**
 * The order of the tests decides: isLintorPM goes before isQEL, and isQEL before isBOJ. With none
 * of them set the phrase is SloganZOR.
 */
const slogan = (): string => {
  if (isLintorPM) return Lang.trans('Projects on time, from the first visit on')
  return Lang.trans(isQEL ? 'SloganQEL' : isBOJ ? 'SloganBOJ' : 'SloganZOR')
}

/**
 * Fills the work area while no card is current. It is seen only beside a docked menu, because
 * without docking the whole work area is hidden at home.
 */
const LaunchCard = (): JSX.Element => (
  <section id="launchCard" class="launch">
    <img src="icon.svg" width="88" height="88" alt="" />
    <h1>{Lang.trans('WelcomeMsg')} {appName}</h1>
    <p>{slogan()}</p>
    <small>{Lang.trans('Version')} {currentver} ({currentbuild})</small>
    <Rights />
  </section>
)

/**
 * Support and chat stand here only at home. Once a card is current, SideButtons brings the same
 * two into the main bar, and they would show twice beside a docked menu.
 */
const HomeBar = (props: { home: HomeMenu; atHome: boolean }): JSX.Element => (
  <header class="homeBar">
    <div><Button icon="info" label={Lang.trans('About')} onPress={showInfo} /></div>
    <h1>{appName}</h1>
    <div>
      <Show when={props.atHome}>
        <SupportButton />
        <ChatButton home={props.home} />
      </Show>
      <Button icon="settings" label={Lang.trans('Settings')} onPress={props.home.showSettings} />
    </div>
  </header>
)

/** The buttons that the screen on show has borrowed. */
function ScreenButtons(props: { navigation: Navigation; home: HomeMenu; isDocked: boolean }): JSX.Element {
  // The handlers in `shell` are looked up at the press, not here, so a button calls whatever
  // handler is set by then, and does nothing if there is none.
  const { state, onSecondIconButtonTap } = props.navigation
  return (
    <>
      <SideButtons home={props.home} isDocked={props.isDocked} />
      <DeviceButtons />
      <Show when={state.close.shown}>
        <Button icon="delete" label={Lang.trans('Cancel')} onPress={onSecondIconButtonTap} />
      </Show>
      <Show when={state.second.shown}>
        <Button badge={state.second.badge} onPress={() => shell.secondButtonEvt?.()}>
          {state.second.text || Lang.trans('Search')}
        </Button>
      </Show>
      <Show when={state.fourth.shown}>
        <Button icon="refresh" label={state.fourth.text} onPress={() => shell.fourthButtonEvt?.()} />
      </Show>
      <Show when={state.third.shown}>
        <Button icon="list" label={state.third.text} onPress={() => shell.thirdButtonEvt?.()} />
      </Show>
    </>
  )
}

/** One layout for each way a device is held; turning it only moves the menu, so that the work stays where it is. */
export function ShellView(props: { navigation: Navigation; home: HomeMenu }): JSX.Element {
  // Taken from the props once, so another navigation object passed later would not be noticed.
  // Fields such as state.menuOpen and ui.currentCard must still be read where they are used, or
  // the layout would not follow them.
  const { state, ui, cards, toggleMenu } = props.navigation
  // Not the orientation: a keyboard that opens takes height away, and the menu would move while the user types.
  const isWide = createMediaQuery('(min-width: 900px)')

  // This and the conditions below are functions so that the markup asks again after a change; as
  // plain constants they would keep their first answer.
  const atHome = (): boolean => !ui.currentCard
  // A phone never docks, however wide it is. A tablet 1024 pixels wide does; turned to 768 it
  // doesn't, and its menu becomes the home page or floats.
  const isDocked = (): boolean => !device.isPhone && isWide()
  /** Without room beside it, the menu is the home page, and floats over the work when it is called. */
  const isHomePage = (): boolean => atHome() && !isDocked()
  // menuOpen alone is not enough: if it is still set when the menu docks or the user is at home,
  // no click-catching layer may lie beside the panel.
  const floats = (): boolean => !isDocked() && !atHome() && state.menuOpen

  /** A phone has room for the arrow only. But where work is done it would read as giving it up. */
  const backText = (): string | undefined =>
    (device.isPhone && state.backText !== Lang.trans('Done') ? undefined : state.backText)

  // The floating panel leaves out PendingButton, since the main bar has it whenever the menu isn't
  // docked. The one-item list around `card.of` works as a key: a card's view is built anew when
  // that value becomes another one, and stays as it is when the value is the same. A card without
  // `of` therefore keeps its view for as long as it is in the list.
  return (
    <div class="shell" classList={{ docked: isDocked(), homePage: isHomePage() }}>
      <Show when={floats()}><div class="besideMenu" onClick={() => toggleMenu(false)} /></Show>
      <Show when={isDocked() || isHomePage() || floats()}>
        <aside class="homePanel">
          <HomeBar home={props.home} atHome={atHome()} />
          <Show when={isDocked() || atHome()}><PendingButton home={props.home} /></Show>
          <HomeMenuView home={props.home} atHome={atHome()} />
        </aside>
      </Show>
      <div class="work" hidden={isHomePage()} onKeyDown={scrollByKey}>
        <Show when={!atHome()} fallback={<LaunchCard />}>
          <header class="mainBar" id="navigationBar">
            <div>
              <Show when={!device.isPhone && !isWide()}>
                <Button id="navigationButton" icon="spaces" label={Lang.trans('Menu')} onPress={() => toggleMenu()} />
              </Show>
              <Show when={state.backText}>
                <Button id="backButton" icon="back" label={state.backText} onPress={ui.onUiBack}>{backText()}</Button>
              </Show>
            </div>
            <h1 tabIndex={-1}>{hyphenate(state.title)}</h1>
            <div><ScreenButtons navigation={props.navigation} home={props.home} isDocked={isDocked()} /></div>
          </header>
        </Show>
        <For each={cards()}>
          {(card) => (
            <section id={card.id} class="card" hidden={ui.currentCard !== card}>
              <CardOnShow.Provider value={() => ui.currentCard === card}>
                <For each={[card.of?.()]}>{card.view}</For>
              </CardOnShow.Provider>
            </section>
          )}
        </For>
      </div>
      <AboutView />
      <NoteView />
      <SignatureView />
      <OptionsView />
      <KeyPadView />
      <BusyOverlay />
      <MessageBox />
      <DoneSign />
    </div>
  )
}
