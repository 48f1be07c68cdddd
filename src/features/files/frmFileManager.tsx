/*
 * Shows documents, videos or saved reports in a sheet, with a search field and a list that grows
 * as it is scrolled. The model from `createDocumentBrowser` holds the mode, the search text and
 * the rows; the view decides only how many of those rows are drawn. `frmFileManager` creates the
 * model, renders the sheet over the page and returns `isVideo` alone. From then on
 * `browser.isOpen` governs whether the sheet is seen.
 */
import { createEffect, createSignal, on, Show, type JSX } from 'solid-js'
import { device } from '../../framework/environment'
import { Lang, type Phrase } from '../../lang/lang'
import { hasShownFile, showPDFViewer } from '../../shell/fileViewer/shownFile'
import { Button, Icon, List, ListRow, renderOver, SearchField, Sheet } from '../../ui'
import { createDocumentBrowser, type DocumentBrowser, type Mode } from './documentBrowser'
import './documentBrowser.css'
import type { FileManager } from './screens'

const SEARCH_DELAY = 1000
/** A folder of pictures, or a short search, holds thousands of files: more rows come as the user scrolls. */
const AT_ONCE = 100

/**
 * `Record` makes the compiler ask for a title as soon as `Mode` gets another member.
 */
const titles: Record<Mode, Phrase> = { documents: 'mainDocuments', videos: 'mainVideos', reports: 'Saved Reports' }

/** What a tablet has room for. */
const Tools = ({ model }: { model: DocumentBrowser }): JSX.Element => (
  <footer class="sheetButtons">
    <Show when={!model.browser.by}>
      <Button look="action" onPress={model.close}>
        {Lang.trans('Cancel')}
      </Button>
    </Show>
    <Button look="action" badge={model.browser.isOfAccount && Lang.trans('ON')} onPress={model.toggleAccount}>
      {Lang.trans('Active Account')}
    </Button>
  </footer>
)

function DocumentBrowserView({ model }: { model: DocumentBrowser }): JSX.Element {
  const { browser } = model
  // An upper limit, not a count of rows: it may exceed `browser.rows.length`, which `slice`
  // tolerates.
  const [shown, setShown] = createSignal(AT_ONCE)
  // Used as the `ref` of the scrolling element. Only `browser.listings` is tracked, so a new
  // listing goes back to the top and the first 100 rows, while scrolling doesn't set this off.
  const startAtTop = (list: HTMLElement): void =>
    createEffect(
      on(
        () => browser.listings,
        () => {
          setShown(AT_ONCE)
          list.scrollTo({ top: 0 })
        },
      ),
    )
  const showMore = ({
    currentTarget: { scrollTop, clientHeight, scrollHeight },
  }: {
    currentTarget: HTMLElement
  }): void => {
    // Adds rows when less than two screen heights remain below the visible part: with a height of
    // 600 and a content of 5000, from a `scrollTop` above 3200. The minimum keeps the limit from
    // running away: with 250 rows it goes 100, 200, 300, 350 and stays there.
    if (scrollTop + 3 * clientHeight > scrollHeight) setShown(Math.min(shown(), browser.rows.length) + AT_ONCE)
  }
  // The message for an empty list waits for the first listing, so nothing is reported as not found
  // before a search was made.
  return (
    <Sheet
      id="FileManager"
      open={browser.isOpen}
      by={browser.by}
      title={Lang.trans(titles[browser.mode ?? 'documents'])}
      full
      light
      closeLabel={device.isPhone ? Lang.trans('Done') : undefined}
      onClose={model.close}
    >
      <div class="documentBrowser">
        <header>
          <SearchField
            id="txtFileSearch"
            label={Lang.trans('Search')}
            value={browser.text}
            delay={SEARCH_DELAY}
            onSearch={model.search}
          />
          <Show when={hasShownFile()}>
            <Button icon="folder" label={Lang.trans('Last_File')} onPress={showPDFViewer} />
          </Show>
        </header>
        <div ref={startAtTop} class="files" onScroll={showMore}>
          <List
            id="fileList"
            each={browser.rows.slice(0, shown())}
            empty={browser.listings > 0 && Lang.trans('no_rec_fnd')}
          >
            {(row) => (
              <ListRow onPress={() => model.tap(row)}>
                <span class="file" data-icon={row.typeimg}>
                  <Icon name={row.typeimg} />
                  <span>{row.title}</span>
                </span>
              </ListRow>
            )}
          </List>
        </div>
        <Show when={!device.isPhone}>
          <Tools model={model} />
        </Show>
      </div>
    </Sheet>
  )
}

export function frmFileManager(): FileManager {
  const model = createDocumentBrowser()
  renderOver(() => <DocumentBrowserView model={model} />)
  return { isVideo: model.isVideo }
}
