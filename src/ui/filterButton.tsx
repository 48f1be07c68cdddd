/*
 * Shows the filter in use on a button and opens a sheet with all of them. One signal holds the
 * pressed button: while it is set the sheet is open, and emptying it closes the sheet, whether by
 * a choice or without one.
 */
import { createSignal, type JSX } from 'solid-js'
import { device } from '../framework/environment'
import { Lang } from '../lang/lang'
import { Button } from './buttons'
import { List, ListRow, Sheet } from './layout'

interface FilterButtonProps {
  id: string
  /** 0 is no filter. */
  options: { filter: number; label: string }[]
  /**
   * Needs its match among the options, 0 included; otherwise the button has no words to show.
   */
  value: number
  onChoose: (filter: number) => unknown
}

/** Says which filter narrows a list, and offers the others. */
export function FilterButton(props: FilterButtonProps): JSX.Element {
  const [button, setButton] = createSignal<HTMLElement>()
  const active = () => props.options.find(({ filter }) => filter === props.value)?.label
  const isOn = () => props.value !== 0
  // Closes the sheet before the choice is handed on, and returns the result so that the row's
  // press can wait for it.
  const choose = (filter: number) => {
    setButton()
    return props.onChoose(filter)
  }
  return (
    <>
      <Button id={props.id} icon="filter" look={isOn() ? 'danger' : 'action'} badge={isOn() && device.isPhone}
        label={isOn() ? `${Lang.label('Filter')} ${active()}` : active()}
        onPress={({ currentTarget }) => setButton(currentTarget)}>
        {isOn() && !device.isPhone ? active() : undefined}
      </Button>
      <Sheet title={Lang.trans('Filter')} open={!!button()} by={button()} onClose={() => setButton()}>
        <List each={props.options}>
          {({ filter, label }) => (
            <ListRow pressed={filter === props.value} onPress={() => choose(filter)}>
              <span class="main">{label}</span>
            </ListRow>
          )}
        </List>
      </Sheet>
    </>
  )
}
