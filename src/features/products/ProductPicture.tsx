import { createResource, onCleanup, Show, type Accessor, type JSX } from 'solid-js'
import { readFile } from '../../device/files'
import { openFile } from '../../shell/devices/documentFiles'
import { storedPath, thumbnailName } from '../../device/storedFiles'
import { runAction } from '../../ui'
import './productPicture.css'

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
    const file = (await readFile(storedPath('document', thumbnailName(name)))) ?? (await readFile(storedPath('document', name)))
    drop()
    return (address = file && URL.createObjectURL(file))
  })
  onCleanup(drop)
  return <Show when={props.imageName && picture()} fallback={props.without}>{(source) => props.children(source)}</Show>
}

/** The picture as a button that shows it over the whole screen. */
export const PictureButton = (props: { imageName: string | null; name: string }): JSX.Element => (
  <ProductPicture imageName={props.imageName}>
    {(source) => (
      <button type="button" class="productPicture" aria-label={props.name}
        onClick={() => runAction(() => openFile(storedPath('document', props.imageName ?? ''), props.name))}>
        <img src={source()} alt="" />
      </button>
    )}
  </ProductPicture>
)
