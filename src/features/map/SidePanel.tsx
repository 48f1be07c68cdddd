/*
 * Lists what the map holds in its route, customers as well as employees, beside the canvas.
 * Pressing a row chooses it or lets it go in the model, and the buttons of the header then act on
 * the chosen rows, or on the whole list when none is chosen. Opening screens and fetching history
 * is left to the functions that the parent passes in.
 */
import { For, Show, type JSX } from 'solid-js'
import { formatDate, formatDateTime } from '../../database/formats'
import type { Contact } from '../../database/models'
import { isBOJ, isQEL } from '../../framework/environment'
import { Lang, withColon } from '../../lang/lang'
import { Badge, Button, List, ListRow } from '../../ui'
import { accountNumber, addressLine } from '../customers/customerFields'
import { composeLabel, mayCompose } from './MapCanvas'
import type { MapModel } from './mapModel'
import { distanceText, isEmployee } from './waypoints'

export interface Ways {
  /**
   * Gets customers only, since rows of employees have no such button.
   */
  compose: (customer: Contact) => unknown
  newRoute: () => unknown
  downloadHistory: () => unknown
}

/**
 * Empty parts are dropped before joining, so a customer without an address starts with the
 * distance and one without a distance ends without a comma.
 */
function placeText(row: Contact): string {
  const distance = distanceText(row)
  return [addressLine(row), distance && `${Lang.label('DIST')} ${distance}`].filter(Boolean).join(', ')
}

const PlaceLine = (props: { of: Contact }): JSX.Element => <span class="sub">{placeText(props.of)}</span>

/**
 * The fields mix two parties: contact and lastVisit tell who the employee is and when they were
 * seen, while name and account belong to the customer they were with.
 */
const EmployeeRow = ({ row }: { row: Contact }): JSX.Element => (
  <>
    <span class="main">[{row.contact}] {formatDateTime(row.lastVisit)}</span>
    <span class="sub">{Lang.label('Customer')} {row.name} - #{accountNumber(row)}</span>
    <PlaceLine of={row} />
  </>
)

/**
 * The number comes as a function, so that a solved trip can renumber the badge without building
 * the row again. A 0 hides the badge.
 */
function CustomerRow({ row, number }: { row: Contact; number: () => number }): JSX.Element {
  // Negative days are overdue: -3 gives 3 and shows the line, 5 gives -5 and hides it. A missing
  // value gives NaN, which isn't above 0 either.
  const daysOver = (): number => -Number(row.frequencyDays)
  return (
    <>
      <span class="main">
        <Show when={number()}><Badge>{number()}</Badge></Show>
        <span class="grow">{row.name}</span>
      </span>
      <span class="sub">#{accountNumber(row)}</span>
      <PlaceLine of={row} />
      <For each={row.custom.filter(({ name, value }) => name && value)}>
        {({ name, value }) => <span class="sub"><span>{withColon(name)} <b>{value}</b></span></span>}
      </For>
      <Show when={row.phone}><span class="sub">{Lang.label('Phone')} {row.phone}</span></Show>
      <span class="sub">{Lang.label('Last_Call')} {formatDate(row.lastVisit)}</span>
      <Show when={daysOver() > 0}>
        <span class="sub">{Lang.label('Frequency')} {row.frequency}, {Lang.label('Days Over')} {daysOver()}</span>
      </Show>
    </>
  )
}

/** The customers on the map, for tablets. */
export function SidePanel({ model, compose, newRoute, downloadHistory }: { model: MapModel } & Ways): JSX.Element {
  const { map } = model
  /** The number of its marker, which a solved trip changes; 0 without one. */
  const numberOf = (row: Contact): number =>
    model.markers().findIndex(({ kind, record }) => kind === 'customer' && record?.cAccountId === row.cAccountId) + 1
  // With 2 of 5 rows chosen the badge says 2, with none chosen it says All, and an empty list has
  // no badge.
  const chosen = (): string =>
    (map.requestValues.length ? String(map.requestValues.length) : map.curoute.length ? Lang.trans('All') : '')
  // The compose button stands next to its row and not within it, so that pressing it doesn't
  // choose the customer as well.
  return (
    <aside id="customersinfodoc">
      <header>
        <Show when={isQEL || isBOJ}>
          <Button id="btnDownHist" look="action" icon="download" badge={chosen()} onPress={downloadHistory}>
            {Lang.trans('Hist')}
          </Button>
        </Show>
        <Button id="btnMapNewRoute" look="action" icon="route" onPress={newRoute}>{Lang.trans('New_Route')}</Button>
      </header>
      <div class="rows">
        <List id="customersinfodocsetlist" each={map.curoute} empty={Lang.trans('no_rec_fnd')}>
          {(row) => (
            <>
              <ListRow pressed={map.requestValues.includes(row.cAccountId)} onPress={() => model.toggleChosen(row)}>
                {isEmployee(row) ? <EmployeeRow row={row} /> : <CustomerRow row={row} number={() => numberOf(row)} />}
              </ListRow>
              <Show when={!isEmployee(row) && mayCompose()}>
                <span class="compose">
                  <Button icon="compose" label={composeLabel()} onPress={() => compose(row)} />
                </span>
              </Show>
            </>
          )}
        </List>
      </div>
    </aside>
  )
}
