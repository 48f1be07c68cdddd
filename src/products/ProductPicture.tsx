import { createResource, onCleanup, Show, type Accessor, type JSX } from 'solid-js'
import { getDocPath } from '../device/documents'
import { readFile } from '../device/files'
import { thumbnailName } from '../sync/fileNames'

interface Props {
  imageName: string | null
  /** Shown where the device has no picture of the product. */
  without?: JSX.Element
  children: (source: Accessor<string>) => JSX.Element
}

/** The address of a product's stored picture, small where there is a small one. */
export function ProductPicture(props: Props): JSX.Element {
  let address: string | undefined
  const drop = (): void => { if (address) URL.revokeObjectURL(address) }
  const [picture] = createResource(() => props.imageName, async (name) => {
    const file = (await readFile(getDocPath() + thumbnailName(name))) ?? (await readFile(getDocPath() + name))
    drop()
    return (address = file && URL.createObjectURL(file))
  })
  onCleanup(drop)
  return <Show when={props.imageName && picture()} fallback={props.without}>{(source) => props.children(source)}</Show>
}
