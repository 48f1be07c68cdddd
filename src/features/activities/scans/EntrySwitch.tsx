import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { Segmented } from '../../../ui'
import { scan, scanType } from './openScan'
import { recordsEntry } from './scanMode'

/** Between what was there when the user came and what is left, where the company wants to know both. */
export const EntrySwitch = (props: { onChange: (isEntry: boolean) => unknown }): JSX.Element => (
  <Show when={recordsEntry(scanType())}>
    <Segmented
      id="segmentedButtons"
      label={Lang.trans('Status')}
      value={scan.isEntry ? 'entry' : 'exit'}
      options={[
        { value: 'entry', label: Lang.trans('ENTRY') },
        { value: 'exit', label: Lang.trans('EXIT') },
      ]}
      onChange={(side) => props.onChange(side === 'entry')}
    />
  </Show>
)
