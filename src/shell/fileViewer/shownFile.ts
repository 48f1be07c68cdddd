import { createSignal } from 'solid-js'

export interface ShownFile {
  file: File
  title: string
}

/** The file that the viewer holds, also while it is closed. */
export const [shownFile, holdFile] = createSignal<ShownFile>()
export const [isViewerOpen, openViewer] = createSignal(false)

export const hasShownFile = (): boolean => !!shownFile()
/** Shows the last file again, at the page where the user left it. */
export const showPDFViewer = (): void => void openViewer(hasShownFile())
