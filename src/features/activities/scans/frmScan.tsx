/*
 * The page of a scan is put together here: tools on top, one page of lines in the middle and a
 * pager below. frmScan makes one model and one set of document actions and hands both to the view,
 * while the shell gets an object to open, resume and feed the screen with. What the tools offer
 * depends on the type of the scan and on the company's settings. A scan that is read-only gets
 * neither the menu nor the search by barcode.
 */
import { Show, type JSX } from 'solid-js'
import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { isCatalogEnabled } from '../../../device/features'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { Button, ColumnList, Page, Pager, runAction, startsAtTop } from '../../../ui'
import { FileButtons } from '../../files/FileButtons'
import type { ScanScreen } from '../screens'
import { CountSummary } from './CountSummary'
import { EntrySwitch } from './EntrySwitch'
import { ScanFilters } from './ScanFilters'
import { allLines, isProductScan, scan, scanType, type ScanOpening } from './openScan'
import './scan.css'
import { scanColumns } from './scanColumns'
import { createScanDocuments } from './scanDocuments'
import { noFilter } from './scanFilters'
import { showScanMenu } from './scanMenu'
import { recordsEntry } from './scanMode'
import { createScan, type ScanModel } from './scanModel'
import { showScanPictures } from './scanPictures'
import { foundInVisit, openScanSheets } from './scanSheets'
import { UnknownCode } from './UnknownCode'

type Documents = ReturnType<typeof createScanDocuments>

const isCustomScan = (): boolean => scanType() === activityType.customScan

/**
 * Catalogue, counts and e-order belong to product scans, while the button for a new order depends
 * on the company's setting alone. createInvoice is wrapped in a function of its own so that the
 * press event doesn't reach it as an argument.
 */
const Tools = ({ model, documents }: { model: ScanModel; documents: Documents }): JSX.Element => (
  <div class="scanTools">
    <EntrySwitch onChange={model.showSide} />
    <ScanFilters model={model} />
    <FileButtons save={model.saveChanges} look="action" hidesLast={!isProductScan() || recordsEntry(scanType())} />
    {/* Sheets come with the catalogue. */}
    <Show when={isProductScan() && isCatalogEnabled()}>
      <Button
        id="btnScanLaminate"
        look="action"
        icon="presentations"
        label={Lang.trans('Catalog')}
        onPress={() => openScanSheets(model)}
      />
    </Show>
    <Show when={isProductScan()}>
      <CountSummary model={model} />
      <Button
        id="btnScanEOrder"
        look="action"
        icon="mail"
        label={Lang.trans('New_e_Order')}
        onPress={documents.createEOrder}
      />
    </Show>
    <Show when={iZOR.activityShowNewOrderIcon()}>
      <Button
        id="btnScanNewOrder"
        look="action"
        icon="order"
        label={Lang.trans('New')}
        onPress={() => documents.createInvoice()}
      />
    </Show>
    <UnknownCode />
  </div>
)

/**
 * The pager appears from the second page on. An empty list has two texts: one for a scan without
 * any lines, the other for lines that are there but that the filter leaves out.
 */
const ScanView = ({ model, documents }: { model: ScanModel; documents: Documents }): JSX.Element => (
  <Page
    top={<Tools model={model} documents={documents} />}
    bottom={
      model.pages() > 1 && (
        <Pager
          title={`${model.state.page} ${Lang.trans('of')} ${model.pages()}`}
          isFirst={model.state.page === 1}
          isLast={model.state.page === model.pages()}
          onTurn={model.turnPage}
        />
      )
    }>
    <div ref={startsAtTop(() => [model.state.page, model.shown()])}>
      <ColumnList
        id="activityDetailScan"
        each={model.rows()}
        columns={() => scanColumns(model, (line) => showScanPictures(model, line))}
        empty={Lang.trans(allLines().length ? 'no_rec_fnd' : 'gen_msg_30')}>
        {(cells, line) => (
          <div
            class="scanRow"
            data-line={line.key}
            classList={{ found: model.isCurrent(line, 'row') }}
            onClick={({ target }) => {
              // A tap anywhere on the row of a custom scan opens its pictures. Buttons within the
              // row are left out, or one tap would do two things.
              if (isCustomScan() && !target.closest('button')) runAction(() => showScanPictures(model, line))
            }}>
            {cells}
          </div>
        )}
      </ColumnList>
    </div>
  </Page>
)

export function frmScan(): ScanScreen {
  const model = createScan()
  /** What a document has changed must not stay hidden behind a filter. */
  const showAll = (): void => {
    model.setFilter(noFilter)
    model.show()
  }
  // The document actions get saving and redrawing as functions; through showAll their changes come
  // into view whatever filter was set before.
  const documents = createScanDocuments({ card: 'ActivityScanDetail', save: model.saveOpened, show: showAll })
  return {
    id: 'ActivityScanDetail',
    view: () => <ScanView model={model} documents={documents} />,
    initScan: model.opens(async (opening: ScanOpening, goBack: () => unknown) => {
      // The scan has to be open before catchUp runs, since that works on the scan on screen. If
      // opening fails, the error leaves here and catchUp isn't reached.
      await model.initScan(opening, goBack)
      await documents.catchUp()
    }, { comesBack: model.comesBack }),
    foundInVisit,
    resume: model.resume,
    onShow() {
      // Without the right to change anything the menu would be of no use: record takes nothing
      // from a read-only scan. Otherwise its arguments are gathered at the press, so the statuses
      // are those of that moment.
      if (scan.isReadOnly) return
      main().showThirdButton(Lang.trans('Menu'), () =>
        showScanMenu({
          lines: model.shown,
          statuses: model.state.statuses,
          save: model.saveOpened,
          saving: model.saving,
        }),
      )
    },
    // A function, because the answer changes with the scan that is open. The store starts out as
    // read-only, so barcodes are refused until a scan has been shown.
    scans: () => (scan.isReadOnly ? 'refused' : model.searchUPC),
  }
}
