/*
 * Shows the card where a printer's type, model and address are set. The view holds no state: it
 * reads everything from the model and hands each choice back to it. Typing only enters the
 * address; it is kept when the focus leaves the field, which the surrounding div notices because
 * focusout bubbles.
 */
import { Show, type JSX } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, NumberField, Page, runAction, SelectField, TextField, type Card } from '../../ui'
import { createPrinterSettings, printerModels, printerTypes, type PrinterSettings } from './printerModel'

/**
 * Solid runs this body once, so the fields of `printer` are read in the markup, where changes are
 * followed. Taken out here, they would stay at their first values.
 */
function PrinterView({ model }: { model: PrinterSettings }): JSX.Element {
  const { printer } = model
  return (
    <Page>
      <div class="stack">
        <FormGroup title={Lang.trans('Printer_Set')} note={`${Lang.trans('enter_printer')} ${model.note()}`}>
          <SelectField
            id="printerType"
            label={Lang.trans('Type')}
            options={printerTypes()}
            value={printer.type}
            onChange={model.chooseType}
          />
          <SelectField
            id="printerName"
            label={Lang.trans('Model')}
            options={printerModels()}
            value={printer.model}
            onChange={model.chooseModel}
          />
          <div onFocusOut={() => runAction(model.keepAddress)}>
            <Dynamic
              component={model.isTyped() ? TextField : NumberField}
              id="printerIpAddress"
              label={model.addressLabel()}
              value={printer.address}
              disabled={model.hasFixedAddress()}
              onInput={model.enterAddress}
            />
          </div>
        </FormGroup>
        <Show when={model.searches()}>
          <Button look="action" onPress={model.search}>
            {Lang.trans('search_printer')}
          </Button>
        </Show>
      </div>
    </Page>
  )
}

export function frmPrinter(): Card {
  // Made once per card, so that the view and onShow work on the same model.
  const model = createPrinterSettings()
  return { id: 'PrinterSettings', view: () => <PrinterView model={model} />, onShow: model.activate }
}
