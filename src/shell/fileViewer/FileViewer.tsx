import { onCleanup, Show, type JSX } from 'solid-js'
import { isReadable } from '../../device/documents'
import { handOver } from '../../device/files'
import { renderOver, runAction } from '../../ui'
import { FullScreen } from '../../ui/FullScreen'
import { PdfPages } from './PdfPages'
import { ZoomArea } from './ZoomArea'
import './fileViewer.css'
import { holdFile, isViewerOpen, openViewer, shownFile, type ShownFile } from './shownFile'

const isDamaged = async (file: File, failure: unknown): Promise<boolean> =>
  (failure instanceof Error && failure.name === 'InvalidPDFException') || !(await isReadable(file, file.name))

/** What the browser can't show after all, another app may, unless the file is damaged. */
function giveAway(failure: unknown): void {
  const { file, title, whenDamaged } = shownFile()!
  openViewer(false)
  holdFile()
  runAction(async () => (whenDamaged && (await isDamaged(file, failure)) ? whenDamaged() : handOver(file, title)))
}

/** An address for as long as the view that uses it. Nothing is read into memory for it. */
function createAddress(file: File): string {
  const address = URL.createObjectURL(file)
  onCleanup(() => URL.revokeObjectURL(address))
  return address
}

const PictureView = (props: ShownFile): JSX.Element => (
  <ZoomArea class="picture">
    <img src={createAddress(props.file)} alt={props.title} draggable={false} onError={giveAway} />
  </ZoomArea>
)

function VideoView(props: ShownFile): JSX.Element {
  return <video class="film" src={createAddress(props.file)} controls autoplay playsinline onError={giveAway} />
}

const PdfView = (props: ShownFile): JSX.Element => (
  <ZoomArea class="pdf">
    <div class="pages">
      <PdfPages file={props.file} onFailure={giveAway} />
    </div>
  </ZoomArea>
)

/** How a file is shown, by the end of its name. */
const views: [names: RegExp, view: (file: ShownFile) => JSX.Element][] = [
  [/\.(jpe?g|png|gif|webp|bmp|tiff?|heic)$/i, PictureView],
  [/\.(mp4|m4v|mv4|mov|webm)$/i, VideoView],
  [/\.pdf$/i, PdfView],
]
const viewOf = ({ name }: File) => views.find(([names]) => names.test(name))?.[1]

function FileViewer(): JSX.Element {
  let place!: HTMLDivElement
  function close(): void {
    place.querySelector('video')?.pause()
    openViewer(false)
  }
  return (
    <FullScreen id="FileViewer" open={isViewerOpen()} title={shownFile()?.title ?? ''} keepsContent onClose={close}>
      <div ref={place} class="fileViewer">
        <Show when={shownFile()} keyed>
          {(file) => viewOf(file.file)?.(file)}
        </Show>
      </div>
    </FullScreen>
  )
}

let isBuilt = false

/** Shows a stored file over whatever is open; what no browser shows goes to another app. */
export async function showFile(file: File, title: string, whenDamaged?: () => Promise<void>): Promise<void> {
  if (!viewOf(file)) return handOver(file, title)
  if (!isBuilt) renderOver(() => <FileViewer />)
  isBuilt = true
  holdFile({ file, title, whenDamaged })
  openViewer(true)
}
