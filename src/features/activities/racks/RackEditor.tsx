import { Show, type JSX } from 'solid-js'
import { Lang } from '../../../lang/lang'
import { Button, FormGroup, NumberField, optionsOf, Page, SelectField } from '../../../ui'
import { FRONT_END } from './rackData'
import type { RackModel } from './rackModel'

/** A rack of the store: what it is, where it stands and how many there are. */
export const RackEditor = ({ model }: { model: RackModel }): JSX.Element => (
  <Page
    bottom={
      model.state.editor.rack && (
        <Button id="btnRackDelete" look="danger" onPress={model.deleteRack}>
          {Lang.trans('Delete')}
        </Button>
      )
    }>
    <div class="stack">
      <FormGroup title={Lang.trans('gen_msg_124')}>
        <SelectField
          id="ddRackLocation"
          label={Lang.trans('Location')}
          options={optionsOf(model.state.locations)}
          value={model.state.editor.location}
          disabled={!!model.state.editor.rack}
          onChange={(location) => model.placeEditor(Number(location))}
        />
        <Show when={!model.state.editor.rack}>
          <SelectField
            id="ddRackLocationXref"
            label={Lang.trans('Size')}
            options={[{ value: 0, label: ' ' }, ...optionsOf(model.state.sizes)]}
            value={model.state.editor.size}
            onChange={(size) => model.type({ size: Number(size) })}
          />
        </Show>
        <Show when={model.state.editor.location !== FRONT_END}>
          <NumberField
            id="txtracklane"
            label={Lang.trans('LaneAisle')}
            maxLength={20}
            value={model.state.editor.lane}
            onInput={(lane) => model.type({ lane })}
          />
        </Show>
        <NumberField
          id="txtrackxrefqty"
          label={Lang.trans('NoRacks')}
          value={model.state.editor.quantity}
          onInput={(quantity) => model.type({ quantity })}
        />
      </FormGroup>
    </div>
  </Page>
)
