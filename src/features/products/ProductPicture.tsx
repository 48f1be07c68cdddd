import { createResource, onCleanup, Show, type Accessor, type JSX } from 'solid-js'
import { readFile } from '../../device/files'
import { storedPath, thumbnailName } from '../../device/storedFiles'
import { openFile } from '../../shell/devices/documentFiles'
import { PressArea } from '../../ui'
import { painted } from '../../ui/painted'
import './productPicture.css'

interface Props {
  imageName: string | null
  /** In full size, where there is room for it. */
  isLarge?: boolean
  /** Shown where the device has no picture of the product. */
  without?: JSX.Element
  children: (source: Accessor<string>) => JSX.Element
}

/** The address of a product's stored picture. */
export function ProductPicture(props: Props): JSX.Element {
  let address: string | undefined
  const drop = (): void => { if (address) URL.revokeObjectURL(address) }
  const [picture] = createResource(() => props.imageName, async (name) => {
    // A list shows its texts first.
    if (!props.isLarge) await painted()
    const [first, second] = props.isLarge ? [name, thumbnailName(name)] : [thumbnailName(name), name]
    const file = (await readFile(storedPath('document', first))) ?? (await readFile(storedPath('document', second)))
    drop()
    return (address = file && URL.createObjectURL(file))
  })
  onCleanup(drop)
  return <Show when={props.imageName && picture()} fallback={props.without}>{(source) => props.children(source)}</Show>
}

interface PictureButtonProps {
  imageName: string | null
  name: string
  /** Instead of showing the picture alone. */
  onPress?: () => unknown
}

/** The picture as a button that shows it over the whole screen. */
export const PictureButton = (props: PictureButtonProps): JSX.Element => (
  <ProductPicture imageName={props.imageName}>
    {(source) => (
      <PressArea class="productPicture" label={props.name}
        onPress={props.onPress ?? (() => openFile(storedPath('document', props.imageName ?? ''), props.name))}>
        <img src={source()} alt="" />
      </PressArea>
    )}
  </ProductPicture>
)
