import { Show, type JSX } from 'solid-js'
import { syncFiles } from '../../device/features'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { hasShownFile, showPDFViewer } from '../../shell/fileViewer/shownFile'
import { Button } from '../../ui'

interface FileButtonsProps {
  /** What must be stored before a document covers it. */
  save?: () => Promise<unknown>
  /** As the buttons beside them look. */
  look?: 'action'
  /** Where there is no room for both. */
  hidesLast?: boolean
}

/** The company's documents, and the one that was read last, for screens on which they are looked up. */
export function FileButtons(props: FileButtonsProps): JSX.Element {
  async function browse(by: HTMLElement): Promise<void> {
    await props.save?.()
    await (await load('FileManager')).isVideo({ by })
  }
  return (
    <>
      <Show when={syncFiles()}>
        <Button
          icon="filemgr"
          look={props.look}
          label={Lang.trans('Documents')}
          onPress={({ currentTarget }) => browse(currentTarget)}
        />
      </Show>
      <Show when={!props.hidesLast && hasShownFile()}>
        <Button icon="folder" look={props.look} label={Lang.trans('Last_File')} onPress={showPDFViewer} />
      </Show>
    </>
  )
}
