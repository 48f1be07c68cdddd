import {
  children, createEffect, createMemo, For, on, onCleanup, onMount, Show, type JSX, type ParentProps,
} from 'solid-js'
import { Lang } from '../lang/lang'
import { forgetPresses, runAction, runPress } from './action'
import { Button, clickSound } from './buttons'
import { notePress } from './doneSign'
import { gradually } from './gradually'
import { keepsFocus } from './keepFocus'
import { keyPad } from './keypad'
import { knowPlaces } from './rowPlaces'
import { takeScans, type TakeCode } from './scans'
import { scrollSoon } from './scrollSoon'
import { isBeside } from './tapBeside'

/**
 * What a card shows: controls on top, a scrolling body, a bar at the bottom. The body is at its top whenever its card
 * is opened, and when something else takes the place of what it held, such as another tab.
 */
export function Page(props: ParentProps<{ top?: JSX.Element; bottom?: JSX.Element }>): JSX.Element {
  let body!: HTMLDivElement
  const content = children(() => props.children)
  const parts = (): unknown[] =>
    content.toArray().filter((part) => part instanceof Element && !(part instanceof HTMLDialogElement))
  createEffect(on(parts, (now, before = now) => {
    if (!now.some((part) => before.includes(part))) scrollSoon(body)
  }))
  return (
    <div class="page">
      <Show when={props.top}>{(top) => <div class="top">{top()}</div>}</Show>
      <div ref={body} class="body">{content()}</div>
      <Show when={props.bottom}>{(bottom) => <div class="bottom">{bottom()}</div>}</Show>
    </div>
  )
}

/** The `ref` of what stays on a page and shows something else: whenever that changes, the page is at its top again. */
export const startsAtTop = (shown: () => unknown) => (content: HTMLElement): void =>
  createEffect(on(createMemo(shown), () => {
    const body = content.closest('.body')
    if (body) scrollSoon(body)
  }, { defer: true }))

export function FormGroup(props: ParentProps<{ title?: string; note?: string }>): JSX.Element {
  return (
    <section class="group">
      <Show when={props.title}><h3>{props.title}</h3></Show>
      <div class="rows">{props.children}</div>
      <Show when={props.note}><p>{props.note}</p></Show>
    </section>
  )
}

/** Groups of fields. While `isLocked` holds they can only be read, and none of them has to say so. */
export const Fields = (props: ParentProps<{ isLocked: boolean }>): JSX.Element =>
  <fieldset class="fields" disabled={props.isLocked}>{props.children}</fieldset>

interface FactProps {
  id?: string
  label: string
  value: string | number
  isStrong?: boolean
  /** Anything else is left out while it is empty. */
  showsEmpty?: boolean
}

/** An address that is too long for its line goes on after one of its signs. */
export const inParts = (text: string): JSX.Element =>
  text.split(/(?<=@|[a-z]\.(?=[a-z]))/).map((part, index) => [index > 0 && <wbr />, part])

/** What stands among the fields of a group to be read. */
export const Fact = (props: FactProps): JSX.Element => (
  <Show when={props.showsEmpty || props.value !== ''}>
    <div class="field detail" id={props.id} classList={{ strong: props.isStrong }}>
      <span>{props.label}</span>
      <b>{inParts(String(props.value))}</b>
    </div>
  </Show>
)

interface ListProps<T> {
  id?: string
  each: readonly T[]
  /** What the user reads when there is nothing to list. */
  empty?: JSX.Element
  /** A long list whose first rows are wanted at once; nothing looks for one of the others by itself. */
  isGradual?: boolean
  /** What rows that follow each other have in common, such as a letter: it stands above the first of them. */
  groupOf?: (item: T) => string
  /** A row is made for its record, and hands that over: its place may be another one by the next tap. */
  children: (item: T) => JSX.Element
}

export function List<T>(props: ListProps<T>): JSX.Element {
  let list: HTMLUListElement | undefined
  const isScrolled = (): boolean => (list?.closest('.body')?.scrollTop ?? 0) > 0
  const rows = props.isGradual ? gradually(() => props.each, isScrolled) : () => props.each
  function groupFrom(index: number): string | undefined {
    const [above, group] = [props.each[index - 1], props.groupOf?.(props.each[index])]
    return above && props.groupOf?.(above) === group ? undefined : group
  }
  // Thousands of rows that never have one need not watch for it.
  const heading = (index: () => number): JSX.Element => 'groupOf' in props &&
    <Show when={groupFrom(index())}>{(group) => <h3 class="listLetter">{group()}</h3>}</Show>
  return (
    <Show when={props.each.length} fallback={<div class="emptyList">{props.empty}</div>}>
      <ul ref={(element) => knowPlaces(list = element)} id={props.id} class="list">
        <For each={rows()}>{(item, index) => <li>{heading(index)}{props.children(item)}</li>}</For>
      </ul>
    </Show>
  )
}

export function ListRow(props: ParentProps<{ pressed?: boolean; onPress: () => unknown }>): JSX.Element {
  const press = ({ currentTarget }: { currentTarget: HTMLElement }): void => {
    clickSound()
    notePress(currentTarget)
    runPress(currentTarget, keepsFocus(currentTarget, props.onPress))
  }
  return (
    <button type="button" class="listRow" aria-pressed={props.pressed} onClick={press}>
      {props.children}
    </button>
  )
}

/** `label` says in words what the badge shows in short. */
export const Badge = (props: ParentProps<{ tone?: 'green' | 'yellow' | 'red'; label?: string }>): JSX.Element => (
  <span class={`badge ${props.tone ?? ''}`} role={props.label ? 'img' : undefined} aria-label={props.label}
    title={props.label}>
    {props.children}
  </span>
)

interface PagerProps {
  title: string
  isFirst: boolean
  isLast: boolean
  onTurn: (step: 1 | -1) => unknown
}

/** Each tap turns a page, whatever has come with the last one. */
export const Pager = (props: PagerProps): JSX.Element => (
  <div class="pager" data-layer="pager">
    <Button icon="back" label={Lang.trans('Back')} disabled={props.isFirst} onPress={() => props.onTurn(-1)} />
    <span>{props.title}</span>
    <Button icon="forward" label={Lang.trans('Next')} disabled={props.isLast} onPress={() => props.onTurn(1)} />
  </div>
)

interface SheetProps extends ParentProps {
  id?: string
  open: boolean
  title?: string
  /** The sheet stands by this button; without one, in the middle. */
  by?: HTMLElement
  /** The whole screen on a phone. */
  full?: boolean
  closeLabel?: string
  /** Nothing is typed into it: a tap beside it closes it, wherever it stands, and scans go to the screen beneath. */
  light?: boolean
  /** Takes what is scanned while it is open; the screen beneath gets nothing of it. */
  onScan?: TakeCode
  onClose: () => unknown
}

const MARGIN = 12
/** Clear of a phone's camera as well. */
const margin = (side: 'left' | 'right' | 'top'): string => `max(${MARGIN}px, env(safe-area-inset-${side}))`

function placeBy(sheet: HTMLElement, button: HTMLElement): void {
  const { left, right, top, bottom } = button.getBoundingClientRect()
  const { width, height } = sheet.getBoundingClientRect()
  const across = left + width + MARGIN > innerWidth ? right - width : left
  const below = bottom + height + MARGIN < innerHeight ? bottom + 6 : top - height - 6
  sheet.style.left = `max(${margin('left')}, min(${across}px, 100vw - ${width}px - ${margin('right')}))`
  sheet.style.top = `max(${margin('top')}, ${below}px)`
}

/** Also after the device was turned. */
function staysBy(sheet: HTMLElement, button: HTMLElement): void {
  const place = (): void => placeBy(sheet, button)
  place()
  addEventListener('resize', place)
  onCleanup(() => removeEventListener('resize', place))
}

/** Safari puts its cursor before the text that stands in a field already. */
function goOnWriting(): void {
  const { activeElement: field } = document
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length)
}

function SheetView(props: SheetProps): JSX.Element {
  let dialog!: HTMLDialogElement
  createEffect(() => {
    if (!props.open) {
      forgetPresses()
      return dialog.close()
    }
    if (!dialog.open) {
      dialog.showModal()
      goOnWriting()
    }
    // The place beside another button, from the last time, would remain.
    dialog.style.left = dialog.style.top = ''
    if (props.by) staysBy(dialog, props.by)
    // Otherwise its first field would get the focus, and bring up the keyboard before anyone has asked for it.
    if (props.by || props.light) dialog.focus()
  })
  onMount(() => { if (props.onScan) takeScans(dialog, props.onScan) })
  // Taken off the page while it is open, it would not give the focus back.
  onCleanup(() => dialog.close())
  const close = (): void => runAction(props.onClose)
  /** A step back takes the keypad away first, and not what was typed with it. */
  function stepBack(event: Event): void {
    event.preventDefault()
    if (!keyPad.stepBack()) close()
  }
  /** Browsers ask only once: pressed again at once, they close it themselves, also where an answer is needed. */
  function stay(): void {
    if (!props.open || dialog.open || !dialog.isConnected) return
    dialog.showModal()
    close()
  }
  return (
    <dialog ref={dialog} id={props.id} tabIndex={-1} class="sheet"
      classList={{ byButton: !!props.by, centred: !props.by, full: props.full, light: props.light }}
      aria-label={props.title} onCancel={stepBack} onClose={stay}
      onClick={(event) => {
        if ((props.by || props.light) && isBeside(event, dialog)) close()
      }}>
      <Show when={props.title && !props.by}>
        <header>
          <h2>{props.title}</h2>
          <Show when={props.closeLabel}><Button icon="delete" label={props.closeLabel} onPress={props.onClose} /></Show>
        </header>
      </Show>
      <div class={props.by ? '' : 'body'}><Show when={props.open}>{props.children}</Show></div>
    </dialog>
  )
}

/**
 * A pop-up over the screen. Escape and the close button close it, and a tap beside it where no typed text is at stake.
 * It is built when it first opens: whoever opens a screen waits for none of its sheets.
 */
export function Sheet(props: SheetProps): JSX.Element {
  const wasOpened = createMemo((was: boolean) => was || props.open, false)
  return <Show when={wasOpened()}><SheetView {...props} /></Show>
}
