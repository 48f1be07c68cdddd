import { batch, createSignal } from 'solid-js'
import { createStore } from 'solid-js/store'
import { appName } from '../framework/environment'
import { ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { keyPad, type Card } from '../ui'
import { forgetPresses, runAction } from '../ui/action'
import { leaveSign } from '../ui/doneSign'
import { answerBackButton } from './browserBack'
import { noteScrolled, scrollAsLeft, startAtTop } from './scrolled'
import { shell } from './state'
import { leaveScreen } from './unsavedWork'

interface ToolbarButton {
  shown: boolean
  text: string
  badge: string
}

interface BackStep {
  /** The button's text before this step was added. */
  textBefore: string
  action?: () => unknown
}

/** A card on the way to the one on show. */
interface Place {
  card: Card
  /** Whose it was when it was left. */
  whose?: number
  /** Shows again what it showed then. */
  showAgain?: () => unknown
  /** The same card was opened once more from further on, for another record perhaps. */
  isReused?: boolean
  /** It shows this place's record again, though the user may not be back yet. */
  isRestored?: boolean
}

/** A new one each time: the store would otherwise change all buttons at once. */
const hidden = (): ToolbarButton => ({ shown: false, text: '', badge: '' })
const homeText = (): string => Lang.trans('Home')

const FIELDS = 'input, select, textarea, [contenteditable]'

/**
 * Takes the focus from what was tapped to the title: screen readers then say which screen has come, and go on there. It
 * waits for the frame, since a browser lays out the whole screen for it, and whoever opens a screen may change it
 * again, or begin a search there.
 */
function focusTitle(tapped: Element | null): void {
  const { activeElement } = document
  if (activeElement !== document.body && activeElement !== tapped) return
  if (activeElement instanceof HTMLElement) activeElement.blur()
  document.querySelector<HTMLElement>('#navigationBar h1')?.focus()
}

/** The card on show, the toolbar above it and the way back. */
function createNavigation() {
  /** Every card that was ever shown; they are kept. */
  const [cards, setCards] = createSignal<Card[]>([])
  /** None is the home page. */
  const [current, setCurrent] = createSignal<Card>()
  const [state, setState] = createStore({
    title: appName,
    backText: homeText(),
    second: hidden(),
    third: hidden(),
    fourth: hidden(),
    close: hidden(),
    /** The home menu of a tablet held upright. */
    menuOpen: false,
  })
  let backBtnFns: BackStep[] = []
  /** The places that led to the one on show, and this one. Whoever comes back to one of them finds it as it was. */
  let trail: Place[] = []
  /** The step back that is being taken, until it has shown its card. */
  let stepBack: BackStep | undefined
  let shownLast = 0
  let prevcard: { card: Card | undefined; title: string } | undefined

  function hideButtons(): void {
    setState({ second: hidden(), third: hidden(), fourth: hidden(), close: hidden() })
    shell.secondIconButtonEvt = null
  }

  function leavePlace(): void {
    const place = trail.at(-1)
    if (!place || place.card !== current()) return
    const { record } = place.card
    Object.assign(place, { whose: record?.whose?.(), showAgain: record?.lend() })
    shownLast = place.whose || shownLast
  }

  /** Its card may show another record by now. */
  function restore(place: Place | undefined): void {
    if (!place?.isReused || place.isRestored) return
    place.isRestored = true
    if (place.showAgain) runAction(place.showAgain)
  }

  /** True when the user hasn't been there: it is shown from its top. */
  function enterPlace(card: Card, isBack: boolean): boolean {
    if (trail.at(-1)?.card === card) return false
    const at = isBack ? trail.findLastIndex((place) => place.card === card) : -1
    if (at >= 0) {
      const place = trail[at]
      restore(place)
      trail = [...trail.slice(0, at), { card }]
      return !!place.isReused
    }
    if (isBack) trail.pop()
    for (const place of trail) if (place.card === card) Object.assign(place, { isReused: true, isRestored: false })
    trail.push({ card })
    return true
  }

  /**
   * The account whose card is on the screen, or else beneath it; at home, the one that was shown last. 0 for none.
   */
  function whose(): number {
    const shown = current()?.record?.whose?.()
    return shown ?? trail.slice(0, -1).findLast((place) => place.whose !== undefined)?.whose ?? shownLast
  }

  function show(card: Card | undefined, title: string): void {
    const last = current()
    if (last && last !== card) noteScrolled(last)
    forgetPresses()
    const { activeElement } = document
    // What is left unfinished ends on its own screen.
    keyPad.hide()
    if (activeElement instanceof HTMLElement && activeElement.matches(FIELDS)) activeElement.blur()
    if (last !== card) leavePlace()
    const isNew = !!card && enterPlace(card, !!stepBack)
    if (!card) trail = []
    stepBack = undefined
    batch(() => {
      if (card && !cards().includes(card)) setCards([...cards(), card])
      setCurrent(() => card)
      setState({ title, menuOpen: false })
    })
    if (isNew) startAtTop(card)
    else if (card && last !== card) scrollAsLeft(card)
    requestAnimationFrame(() => focusTitle(activeElement))
    if (last !== card) {
      leaveSign()
      last?.onHide?.()
    }
    if (card?.onShow) runAction(card.onShow)
  }

  function switchCards(card?: Card, title?: string): void {
    hideButtons()
    prevcard = { card: current(), title: state.title }
    show(card ?? current(), title ?? state.title)
  }

  function goHome(): void {
    hideButtons()
    clearBackButton()
    show(undefined, appName)
  }

  /** Every screen goes, with whatever lies over it. One that is opened again is drawn anew. */
  function clear(): void {
    goHome()
    setCards([])
    prevcard = undefined
    shownLast = 0
  }

  function showBackButton(title = '', action?: () => unknown): void {
    backBtnFns.push({ textBefore: state.backText, action })
    if (title) setState({ backText: title })
  }

  /** The card on show was opened by another one, for which it may have something to do. */
  const hasOpener = (): boolean => backBtnFns.length > 0

  function clearBackButton(): void {
    backBtnFns = []
    trail = trail.slice(-1)
    setState({ backText: homeText() })
  }

  function goBack(): void {
    const step = backBtnFns.pop()
    if (!step) return current() && goHome()
    setState({ backText: step.textBefore })
    const { action } = step
    if (!action) return
    stepBack = step
    // First: the step may name the record, or read it anew.
    restore(trail.at(-2))
    runAction(async () => {
      try {
        await action()
      } finally {
        if (stepBack === step) stepBack = undefined
      }
    })
  }

  /** To a card further back, past those between. Nobody is asked on the way. */
  function goBackTo(card: Card): void {
    if (!trail.some((place) => place.card === card)) return
    while (current() !== card && hasOpener()) goBack()
  }

  /** The back button, the browser's and the phone's. */
  function onUiBack(): void {
    if (state.menuOpen) return toggleMenu(false)
    const left = current()
    // A long save may end when its user has gone elsewhere.
    leaveScreen(left, () => { if (current() === left) goBack() })
  }

  /** The close button: what its screen has set, or the pick that another screen waits for, without one. */
  function onSecondIconButtonTap(): unknown {
    if (shell.secondIconButtonEvt) return shell.secondIconButtonEvt()
    setState({ close: hidden() })
    return shell.callbackfn?.()
  }

  const toggleMenu = (open = !state.menuOpen): void => setState({ menuOpen: open })
  answerBackButton(onUiBack)

  const showButton = (
    name: 'second' | 'third' | 'fourth',
  ) => (text = '', handler?: () => unknown, badge?: string): void => {
    if (handler) shell[`${name}ButtonEvt`] = handler
    setState(name, { shown: true, ...(text && { text }), ...(badge !== undefined && { badge }) })
  }

  return {
    state,
    cards,
    switchCards,
    hideButtons,
    goHome,
    clear,
    showBackButton,
    hasOpener,
    whose,
    clearBackButton,
    goBackTo,
    setBackButtonText: (text: string): void => setState({ backText: text }),
    prevCard: (): void => { if (prevcard) switchCards(prevcard.card, prevcard.title) },
    getTitle: (): string => state.title,
    showSecondButton: showButton('second'),
    showThirdButton: showButton('third'),
    showFourthButton: showButton('fourth'),
    showCloseButton: (): void => setState('close', { shown: true }),
    onSecondIconButtonTap,
    toggleMenu,
    ui: {
      get currentCard(): Card | undefined { return current() },
      navigationBar: { setTitle: (title: string): void => setState({ title }) },
      onUiBack,
    },
  }
}

export type Navigation = ReturnType<typeof createNavigation>
declare module '../framework/zorRovo' {
  interface Members { Main: Navigation }
}

/** Built once at start-up, when the phrase book is there. */
export const buildShell = (): Navigation => (ZORRovo.Main = createNavigation())
