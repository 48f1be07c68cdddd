import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { Button, FormGroup, NumberField, optionsOf, Page, SelectField } from '../../../ui'
import { FRONT_END } from './rackData'
import type { RackModel } from './rackModel'

/** A rack of the store: what it is, where it stands and how many there are. */
export const RackEditor = ({ model: { state, editor } }: { model: RackModel }): JSX.Element => (
  <Page
    bottom={
      editor.entry.rack && (
        <Button id="btnRackDelete" look="danger" onPress={editor.deleteRack}>
          {Lang.trans('Delete')}
        </Button>
      )
    }>
    <div class="stack">
      <FormGroup title={Lang.trans('gen_msg_124')}>
        <SelectField
          id="ddRackLocation"
          label={Lang.trans('Location')}
          options={optionsOf(state.locations)}
          value={editor.entry.location}
          disabled={!!editor.entry.rack}
          onChange={(location) => editor.chooseLocation(Number(location))}
        />
        <Show when={!editor.entry.rack}>
          <SelectField
            id="ddRackLocationXref"
            label={Lang.trans('Size')}
            options={[{ value: 0, label: ' ' }, ...optionsOf(editor.offered.sizes)]}
            value={editor.entry.size}
            onChange={(size) => editor.type({ size: Number(size) })}
          />
        </Show>
        <Show when={editor.entry.location !== FRONT_END}>
          <NumberField
            id="txtracklane"
            label={Lang.trans('LaneAisle')}
            maxLength={20}
            value={editor.entry.lane}
            onInput={(lane) => editor.type({ lane })}
          />
        </Show>
        <NumberField
          id="txtrackxrefqty"
          label={Lang.trans('NoRacks')}
          value={editor.entry.quantity}
          onInput={(quantity) => editor.type({ quantity })}
        />
      </FormGroup>
    </div>
  </Page>
)
