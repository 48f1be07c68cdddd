/*
 * Shows the photos of a visit or a task as a list and opens one of them in a sheet for editing.
 * The views keep no photo data: they read the store of the model from `createPhotos`, and presses
 * and typed text go back to the model's functions. `frmCamera` makes one model and wraps it as a
 * card for the shell. Hiding the card calls the model's `left`, which settles the promise that
 * `showPhotos` gave to whoever opened the screen.
 */
import { createResource, onCleanup, Show, type JSX } from 'solid-js'
import { formatDate } from '../../database/formats'
import { isAppStore } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { BtnDeleteToggle, Button, FormGroup, Icon, List, ListRow, Page, Sheet, TextArea, TextField } from '../../ui'
import type { Photo } from './photoData'
import { createPhotos, type PhotosModel } from './photoModel'
import './photos.css'
import type { Camera } from './screens'

/** A stored picture; a sign in its place where the device doesn't have the file. */
function Picture(props: { of: () => Promise<Blob | undefined> }): JSX.Element {
  // Kept outside the resource so that the cleanup can reach it: an object URL holds its blob in
  // memory until it is revoked.
  let address = ''
  // Has no source signal, so it loads once for each `Picture`; another photo needs a new
  // component.
  const [source] = createResource(async () => {
    const file = await props.of()
    return file && (address = URL.createObjectURL(file))
  })
  onCleanup(() => URL.revokeObjectURL(address))
  // `source.error` is asked first because reading a failed resource throws; the sign is shown
  // instead.
  return (
    <Show
      when={!source.error && source()}
      fallback={
        <span class="noPicture">
          <Icon name="camera" />
        </span>
      }>
      {(src) => <img src={src()} alt="" />}
    </Show>
  )
}

/**
 * The reference number is left out when the owner has one: a list opened for question 12 holds
 * only photos with that number.
 */
const PhotoRow = (props: { photo: Photo; model: PhotosModel }): JSX.Element => (
  <ListRow onPress={() => props.model.openPhoto(props.photo)}>
    <span class="photoRow">
      <Picture of={() => props.model.smallPicture(props.photo)} />
      <span class="grow">
        <b>{props.photo.title}</b>
        <Show when={props.photo.refNumber && !props.model.state.owner.refNumber}>
          <span>
            {Lang.label('ReferenceNo')} {props.photo.refNumber}
          </span>
        </Show>
        <Show when={props.photo.note}>
          <span>
            {Lang.label('Note')} {props.photo.note}
          </span>
        </Show>
      </span>
    </span>
  </ListRow>
)

function PhotoEditor({ model }: { model: PhotosModel }): JSX.Element {
  const { state, change } = model
  // A function, because opening another photo replaces the object in the store; a value read once
  // would stay with the old one.
  const photo = () => state.editor.photo
  // The picture is keyed by file name, so it is loaded anew for another photo but not while a
  // title is typed. Closing is not saving: `closeEditor` asks about a new photo and drops the
  // changes to an older one. Notes appear only for visits, as nothing stores them for tasks.
  return (
    <Sheet
      id="photoEdit"
      title={Lang.trans('Edit')}
      full
      open={state.editor.isOpen}
      closeLabel={Lang.trans('Done')}
      onClose={model.closeEditor}>
      <div class="photoEdit">
        <Show when={photo().nameFile} keyed>
          <Picture of={() => model.wholePicture(photo())} />
        </Show>
        <FormGroup
          note={[
            `${Lang.label('Date1')} ${formatDate(photo().fileDate, true)}`,
            `${Lang.label('File')} ${photo().nameFile}`,
          ].join(' · ')}>
          <TextField
            label={Lang.trans('Name')}
            value={photo().title}
            maxLength={50}
            disabled={state.isReadOnly}
            onInput={(title) => change({ title })}
          />
          <Show when={!state.owner.refNumber}>
            <TextField
              label={Lang.trans('ReferenceNo')}
              value={photo().refNumber}
              maxLength={20}
              disabled={state.isReadOnly}
              onInput={(refNumber) => change({ refNumber })}
            />
          </Show>
        </FormGroup>
        <Show when={state.owner.kind === 'activity'}>
          <TextArea
            label={Lang.trans('Notes')}
            value={photo().note}
            disabled={state.isReadOnly}
            onInput={(note) => change({ note })}
          />
        </Show>
        <Show when={!state.isReadOnly}>
          <footer class="sheetButtons">
            <BtnDeleteToggle of={photo().nameFile} onPress={model.deletePhoto} />
            <Button look="confirm" onPress={model.savePhoto}>
              {Lang.trans('Save')}
            </Button>
          </footer>
        </Show>
      </div>
    </Sheet>
  )
}

/**
 * Read-only takes away the buttons here and in the editor, but rows still open, with their fields
 * disabled.
 */
const PhotosView = ({ model }: { model: PhotosModel }): JSX.Element => (
  <Page
    bottom={
      <Show when={!model.state.isReadOnly}>
        <Show when={isAppStore}>
          <Button look="action" onPress={model.pickPhoto}>
            {Lang.trans('Choose_Exist')}
          </Button>
        </Show>
        <Button look="confirm" icon="camera" onPress={model.takePhoto}>
          {Lang.trans('Take_Photo')}
        </Button>
      </Show>
    }>
    <List id="photoList" each={model.state.photos} empty={Lang.trans('gen_msg_129')}>
      {(photo) => <PhotoRow photo={photo} model={model} />}
    </List>
    <PhotoEditor model={model} />
  </Page>
)

export function frmCamera(): Camera {
  const model = createPhotos()
  return { id: 'Camera', view: () => <PhotosView model={model} />, onHide: model.left, showPhotos: model.showPhotos }
}
