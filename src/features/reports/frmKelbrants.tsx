/*
 * Leads from the groups of reports at the office to the reports of one group, and from there to a
 * form for the chosen report's parameters. Both cards share one model: opening a group stores its
 * number and switches cards, and choosing a report hands it to the model. The form is open as long
 * as `server.report` is set, so clearing that field is how it is closed. Entry goes through
 * `showServerReports`, which checks connection and login before it loads anything.
 */
import { For, Match, Show, Switch, type JSX } from 'solid-js'
import { device } from '../../framework/environment'
import { keypressNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { checkLoginCredentials, isConnected } from '../../shell/loginGate'
import { main } from '../../shell/main'
import type { Row } from '../../sync/protocol'
import {
  Button,
  DateField,
  FormGroup,
  Icon,
  List,
  ListRow,
  NumberField,
  Page,
  PickField,
  SelectField,
  Sheet,
  SwitchField,
  TextField,
  textOptions,
  type Card,
  type IconName,
} from '../../ui'
import { chosenText, type ReportField } from './reportForm'
import './reports.css'
import type { ServerReportsScreen } from './screens'
import { createServerReports, type ServerReportsModel } from './serverReports'

/** By the names of the picture files that the office knows. */
const icons: Record<string, IconName> = {
  chart1: 'reports',
  customer: 'customer',
  download_database: 'filemgr',
  inventory: 'inventory',
  recycle: 'sync',
  sale: 'product',
  search_database: 'search',
}
/**
 * "sale.png" becomes "sale" and gives the product icon. A missing path turns into the text
 * "undefined" or "null", finds no entry and falls back to the reports icon, as an unknown picture
 * does.
 */
const iconOf = ({ iconPath }: Row): IconName => icons[String(iconPath).replace(/\.png$/, '')] ?? 'reports'

/**
 * The props are not taken apart in the parameter list, because in Solid that would read them once
 * and lose later changes.
 */
const Entry = (props: { row: Row; onPress: () => unknown }): JSX.Element => (
  <ListRow onPress={props.onPress}>
    <div class="reportEntry">
      <Icon name={iconOf(props.row)} />
      <div>
        <b>{props.row.name}</b>
        <small>{props.row.description}</small>
      </div>
    </div>
  </ListRow>
)

/**
 * One field of the form, drawn by its kind; a kind outside the four draws nothing.
 */
function Field({ field, model }: { field: ReportField; model: ServerReportsModel }): JSX.Element {
  const common = {
    id: `report-${field.name}`,
    label: `${field.label}${field.isRequired ? ' *' : ''}`,
    // Numbers and dates arrive as text too, so `enter` gets a string whatever the kind.
    onInput: (value: string) => model.enter(field, value),
  }
  // A list field is filled through the model's chooser and not by typing, so it takes only the id
  // and label from `common`. The key check sits on a wrapper around the number field, which works
  // because key presses bubble. Number and text fields are locked while `isWaiting`; list and date
  // fields are not.
  return (
    <Switch>
      <Match when={field.kind === 'list'}>
        <PickField id={common.id} label={common.label} value={chosenText(field)}
          onPress={() => model.chooseValues(field)} />
      </Match>
      <Match when={field.kind === 'date'}>
        <DateField {...common} value={field.value} />
      </Match>
      <Match when={field.kind === 'number'}>
        <div onKeyPress={(event) => keypressNumber(event, true)}>
          <NumberField {...common} value={field.value} disabled={field.isWaiting} />
        </div>
      </Match>
      <Match when={field.kind === 'text'}>
        <TextField {...common} value={field.value} disabled={field.isWaiting} />
      </Match>
    </Switch>
  )
}

/**
 * The name of the copy is asked for only while saving is switched on. PDF is the single type
 * offered, so a change of that field has nothing to store.
 */
const SaveFields = ({ model: { server, setServer } }: { model: ServerReportsModel }): JSX.Element => (
  <FormGroup>
    <SwitchField
      id="chkSaveReport"
      label={Lang.trans('Save Report')}
      checked={server.isSaved}
      onChange={(isSaved) => setServer({ isSaved })}
    />
    <Show when={server.isSaved}>
      <TextField
        id="txtCopyName"
        label={Lang.trans('Copy Name')}
        value={server.copyName}
        onInput={(copyName) => setServer({ copyName })}
      />
      <SelectField label={Lang.trans('Type')} options={textOptions(['PDF'])} value="PDF"
        onChange={() => {}} />
    </Show>
  </FormGroup>
)

const ReportForm = ({ model }: { model: ServerReportsModel }): JSX.Element => {
  const { server, setServer, generate } = model
  // The title falls back to an empty text because it is also read while no report is chosen. A
  // report without parameters shows no field group but can still be generated. The note about the
  // asterisk appears only if at least one field is required, and the saving fields only on iOS.
  return (
    <Sheet
      id="KelbrantParams"
      full
      open={!!server.report}
      title={String(server.report?.name ?? '')}
      closeLabel={Lang.trans('Cancel')}
      onClose={() => setServer({ report: undefined })}
    >
      <div class="stack">
        <Show when={server.fields.length}>
          <FormGroup note={server.fields.some(({ isRequired }) => isRequired) ? Lang.trans('(*) Required') : undefined}>
            <For each={server.fields}>{(field) => <Field field={field} model={model} />}</For>
          </FormGroup>
        </Show>
        <Show when={device.platform === 'ios'}>
          <SaveFields model={model} />
        </Show>
      </div>
      <footer class="sheetButtons">
        <Button id="btnGenerateReport" look="confirm" onPress={generate}>
          {Lang.trans('Generate')}
        </Button>
      </footer>
    </Sheet>
  )
}

export function frmKelbrants(): ServerReportsScreen {
  const model = createServerReports()
  const { server, setServer } = model

  const reports: Card = {
    id: 'Kelbrant',
    view: () => (
      <Page>
        <List each={model.reportsOfGroup()} empty={Lang.trans('no_rec_fnd')}>
          {(report) => <Entry row={report} onPress={() => model.choose(report)} />}
        </List>
        <ReportForm model={model} />
      </Page>
    ),
    // Clears the choice on leaving, otherwise the form would still be open on the next visit to
    // this card.
    onHide: () => setServer({ report: undefined }),
  }

  // The group is stored before the switch, so the card appears with the reports of the right
  // group. `goBack` may name `groups`, which is declared further down, because it runs only once
  // the user presses the button.
  function openGroup({ cReportServerGroupId, name }: Row): void {
    setServer({ group: Number(cReportServerGroupId) })
    main().switchCards(reports, String(name))
    const goBack = (): void => main().switchCards(groups, Lang.trans('eNorva Reports'))
    main().showBackButton(Lang.trans('Kelbrants'), goBack)
  }

  const groups: ServerReportsScreen = {
    id: 'Kelbrants',
    // Nothing is drawn until the groups are there. An empty array counts as true, so the text for
    // no records appears only after an answer without groups.
    view: () => (
      <Page>
        <Show when={server.groups}>
          {(found) => (
            <List each={found()} empty={Lang.trans('no_rec_fnd')}>
              {(group) => <Entry row={group} onPress={() => openGroup(group)} />}
            </List>
          )}
        </Show>
      </Page>
    ),
    // Without connection or login the present card stays. The way back is set before loading, so
    // the user can leave while the office is asked or after it has failed.
    async showServerReports(leadBack) {
      if (!(await isConnected()) || !(await checkLoginCredentials())) return
      main().switchCards(groups, Lang.trans('Cloud Reports'))
      leadBack()
      await model.load()
    },
  }
  return groups
}
