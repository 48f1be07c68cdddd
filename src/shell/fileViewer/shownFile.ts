import { createEffect, createRoot, createSignal } from 'solid-js'

export interface ShownFile {
  file: File
  title: string
  /** Whoever shows a file that the office has can do something about a damaged one. */
  whenDamaged?: () => Promise<void>
}

/** The file that the viewer holds, also while it is closed. */
export const [shownFile, holdFile] = createSignal<ShownFile>()
export const [isViewerOpen, openViewer] = createSignal(false)

export const hasShownFile = (): boolean => !!shownFile()
/** Shows the last file again, at the page where the user left it. */
export const showPDFViewer = (): void => void openViewer(hasShownFile())

/** Goes on once nobody looks at a file any more. */
export const untilViewerCloses = (): Promise<void> =>
  new Promise((resolve) =>
    createRoot((end) =>
      createEffect(() => {
        if (isViewerOpen()) return
        resolve()
        end()
      }),
    ),
  )
