import { createMemo, createSignal, For, onMount, Show, type JSX } from 'solid-js'
import { toggled } from '../framework/values'
import { Lang } from '../lang/lang'
import { Button, clickSound } from './buttons'
import { SearchField } from './fields'
import type { IconName } from './icons'
import { Sheet } from './layout'
import { searchOptions, type ListOption } from './options'

/** Lists that are longer can be searched. */
const SHORT = 6
/** Thousands of rows would take seconds: more of them come as the user scrolls. */
const AT_ONCE = 100

interface RowButton {
  icon: IconName
  label: string
  /** `chosen` is what the user has chosen so far; `close` ends the list without an answer. */
  press: (option: ListOption, list: { chosen: ListOption[]; close: () => void }) => unknown
}

interface Request {
  title?: string
  options: ListOption[]
  /** The ids that are chosen when the list opens. */
  value: number[]
  isMulti: boolean
  /** The list stands by this button; without one, in the middle. */
  by?: HTMLElement
  hasClear: boolean
  hasNew: boolean
  /** Several can be chosen, and all of them with one button. */
  hasAll?: boolean
  /** Large buttons for a few fixed choices. */
  asButtons: boolean
  /** What else can be done with each option, beside it. */
  rowButtons?: readonly RowButton[]
  answer: (choice: Choice) => void
}

/** What the user chose; "clear" and "new" for the list's own buttons, nothing when cancelled. */
export type Choice<T extends ListOption = ListOption> = T[] | 'clear' | 'new' | undefined

const [request, setRequest] = createSignal<Request>()
export { request as listOnShow }

/** Closes the list on show. */
export function choose(choice: Choice): void {
  const asked = request()
  setRequest()
  asked?.answer(choice)
}

const ask = (next: Omit<Request, 'answer'>): Promise<Choice> =>
  new Promise((resolve) => {
    request()?.answer(undefined)
    setRequest({ ...next, answer: resolve })
  })

/** A small pop-up with one large button an option, in the order given. The title says what it is about. */
export async function popUpOptionsShow<T extends ListOption>(
  options: T[],
  current?: number,
  title?: string,
): Promise<T | undefined> {
  const value = current === undefined ? [] : [current]
  const choice = await ask({ title, options, value, isMulti: false, hasClear: false, hasNew: false, asButtons: true })
  return Array.isArray(choice) ? (choice[0] as T) : undefined
}

export interface MenuEntry {
  name: string
  look?: ListOption['look']
  press: () => unknown
}

/** A menu in such a pop-up: what the user picks is done. */
export async function popUpMenu(entries: readonly MenuEntry[]): Promise<void> {
  await (await popUpOptionsShow(entries.map((entry, Id) => ({ ...entry, Id }))))?.press()
}

type Wishes = 'title' | 'value' | 'isMulti' | 'by' | 'hasClear' | 'hasNew' | 'hasAll' | 'rowButtons'

interface ListRequest<T extends ListOption> extends Partial<Pick<Request, Wishes>> {
  options: T[]
}

/** A list to choose from, searchable when it is long. */
export const listgeneralOptions = <T extends ListOption>(wanted: ListRequest<T>): Promise<Choice<T>> =>
  ask({ value: [], isMulti: false, hasClear: false, hasNew: false, asButtons: false, ...wanted }) as Promise<Choice<T>>

interface ListProps {
  request: Request
  finish: (choice: Choice) => void
}

/** The arrow keys lead from row to row. */
function createWalk(rowsOf: () => HTMLElement[]) {
  // Not the search field, which would bring up the keyboard over the list.
  onMount(() => queueMicrotask(() => rowsOf().find(({ tabIndex }) => tabIndex === 0)?.focus()))
  return (event: KeyboardEvent): void => {
    const rows = rowsOf()
    const at = rows.indexOf(document.activeElement as HTMLElement)
    const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: rows.length - 1 }[event.key]
    if (next === undefined) return
    event.preventDefault()
    rows[next]?.focus()
  }
}

const Footer = (props: ListProps & { chooseAll: () => void; done: () => void }): JSX.Element => (
  <footer>
    <Button look="action" onPress={() => props.finish(undefined)}>{Lang.trans('Cancel')}</Button>
    <Show when={props.request.hasAll}>
      <Button look="action" onPress={props.chooseAll}>{Lang.trans('All')}</Button>
    </Show>
    <Show when={props.request.hasClear}>
      <Button look="action" onPress={() => props.finish('clear')}>{Lang.trans('Clear')}</Button>
    </Show>
    <Show when={props.request.hasNew}>
      <Button look="confirm" onPress={() => props.finish('new')}>{Lang.trans('New')}</Button>
    </Show>
    <Show when={props.request.isMulti}><Button look="confirm" onPress={props.done}>{Lang.trans('Done')}</Button></Show>
  </footer>
)

function OptionList(props: ListProps): JSX.Element {
  let list!: HTMLDivElement
  const [searched, setSearched] = createSignal('')
  const [chosen, setChosen] = createSignal(props.request.value)
  const found = createMemo(() => searchOptions(props.request.options, searched()))
  /** The list opens at what is chosen. */
  const [room, setRoom] = createSignal(found().findIndex(({ Id }) => Id === props.request.value[0]) + AT_ONCE)
  const shown = () => found().slice(0, room())
  /** The row that Tab leads to; the arrow keys walk on from there. */
  const [current, setCurrent] = createSignal(props.request.value[0])
  const entrance = createMemo(() => (shown().find(({ Id }) => Id === current()) ?? shown()[0])?.Id)
  const walk = createWalk(() => [...list.querySelectorAll<HTMLElement>('[role=option]')])

  /** What fits best stands first, wherever the user had scrolled to. */
  function search(text: string): void {
    setSearched(text)
    setRoom(AT_ONCE)
    list.scrollTop = 0
  }
  function showMore(): void {
    const isNearEnd = list.scrollTop + 3 * list.clientHeight > list.scrollHeight
    if (isNearEnd && room() < found().length) setRoom(room() + AT_ONCE)
  }

  const press = (option: ListOption): void => {
    clickSound()
    if (!props.request.isMulti) return props.finish([option])
    setChosen((ids) => toggled(ids, option.Id))
  }
  /** What a search hides, nobody means; what was chosen before stays. */
  const chooseAll = (): void => void setChosen((ids) => [...new Set([...ids, ...found().map(({ Id }) => Id)])])
  const chosenOptions = (): ListOption[] =>
    chosen().flatMap((id) => props.request.options.find(({ Id }) => Id === id) ?? [])
  const buttonsOf = (option: ListOption): JSX.Element => (
    <For each={props.request.rowButtons}>
      {({ icon, label, press: pressBeside }) => (
        <Button icon={icon} label={label}
          onPress={() => pressBeside(option, { chosen: chosenOptions(), close: () => props.finish(undefined) })} />
      )}
    </For>
  )
  return (
    <div class="optionList">
      <Show when={props.request.options.length > SHORT}>
        <SearchField label={Lang.trans('Search')} value={searched()} onSearch={search} />
      </Show>
      <div ref={list} role="listbox" onKeyDown={walk} onScroll={showMore} aria-label={props.request.title}
        aria-multiselectable={props.request.isMulti}>
        <For each={shown()} fallback={<div class="emptyList">{Lang.trans('no_rec_fnd')}</div>}>
          {(option) => (
            <div class="optionRow" role="none">
              <button type="button" role="option" aria-selected={chosen().includes(option.Id)}
                tabIndex={option.Id === entrance() ? 0 : -1} onFocus={() => setCurrent(option.Id)}
                onClick={() => press(option)}>
                {option.name}
                <Show when={option.code}><small>{String(option.code)}</small></Show>
              </button>
              {buttonsOf(option)}
            </div>
          )}
        </For>
      </div>
      <Footer {...props} chooseAll={chooseAll} done={() => props.finish(chosenOptions())} />
    </div>
  )
}

const ButtonList = (props: ListProps): JSX.Element => (
  <div class="buttonList choices">
    <For each={props.request.options}>
      {(option) => (
        <Button look={option.look ?? (props.request.value.includes(option.Id) ? 'confirm' : 'action')}
          isChosen={props.request.value.length ? props.request.value.includes(option.Id) : undefined}
          onPress={() => props.finish([option])}>
          {option.name}
        </Button>
      )}
    </For>
  </div>
)

export function OptionsView(): JSX.Element {
  return (
    <Show when={request()} keyed>
      {(asked) => (
        <Sheet id="popUpOptions" open title={asked.title ?? ''} by={asked.by} light onClose={() => choose(undefined)}>
          <Show when={asked.asButtons} fallback={<OptionList request={asked} finish={choose} />}>
            <ButtonList request={asked} finish={choose} />
          </Show>
        </Sheet>
      )}
    </Show>
  )
}
