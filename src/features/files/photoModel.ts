import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { choosePhoto, photograph } from '../../device/camera'
import { readFile, remove as removeFile, saveFile } from '../../device/files'
import { smallCopy } from '../../device/pictures'
import { handleRequest } from '../../framework/commands'
import { reportProblem } from '../../framework/problems'
import { createTurns } from '../../framework/turns'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { askYesNo, createRequests, inform } from '../../ui'
import { photoName, photoPath, type Photo } from './photoData'
import type { Camera, PhotoOwner } from './screens'

const A_SECOND = 1000

/** A visit's or a task's photos: taking, naming and deleting them. */
export function createPhotos() {
  const [state, setState] = createStore({
    owner: { kind: 'activity', cAccountId: 0, Id: 0 } as PhotoOwner,
    isReadOnly: false,
    photos: [] as Photo[],
    /** The photo in the editor. `isNew` until its user has said that it stays. */
    editor: { isOpen: false, isNew: false, photo: {} as Photo },
  })
  const { ask, save } = createRequests()
  let whenLeft: ((count: number) => void) | undefined

  const list = async (): Promise<void> => setState({ photos: await handleRequest('getPhotos', state.owner) })
  const pathOf = (photo: Photo): string => photoPath(state.owner, photo)

  const showPhotos: Camera['showPhotos'] = async (
    owner,
    leadBack,
    { title = Lang.trans('Photos'), isReadOnly = false } = {},
  ) => {
    // Photos that stand there for a moment would be another owner's.
    setState({ owner, isReadOnly, photos: [] })
    await ask(list)
    main().switchCards(ZORRovo.Camera, title)
    leadBack()
    return new Promise((resolve) => {
      whenLeft = resolve
    })
  }

  /** However the screen is left. */
  function left(): void {
    whenLeft?.(state.photos.length)
    whenLeft = undefined
  }

  /**
   * File and record are stored at once: phones close pages without asking, and a photo can't be taken again. What the
   * user then says in the editor changes or deletes both.
   */
  async function keep(content: Blob): Promise<Photo> {
    const nameFile = photoName(state.owner)
    const photo = {
      cFileId: 0,
      title: nameFile.replace('.jpg', ''),
      nameFile,
      refNumber: String(state.owner.refNumber ?? ''),
      note: '',
      fileDate: iZOR.now(),
    }
    await saveFile(pathOf(photo), content)
    try {
      return { ...photo, cFileId: await handleRequest('saveFile', { owner: state.owner, photo }) }
    } catch (failure) {
      await removeFile(pathOf(photo))
      throw failure
    }
  }

  let isTaking = false

  async function add(get: () => Promise<Blob | undefined>): Promise<void> {
    if (state.isReadOnly || isTaking) return
    isTaking = true
    try {
      const content = await get()
      if (!content) return
      const photo = await save(() => keep(content))
      await list()
      setState('editor', { isOpen: true, isNew: true, photo })
    } finally {
      isTaking = false
    }
  }

  const openPhoto = (photo: Photo): void => setState('editor', { isOpen: true, isNew: false, photo: { ...photo } })

  const { inTurn } = createTurns()
  const store = (): Promise<unknown> =>
    inTurn(() => handleRequest('saveFile', { owner: state.owner, photo: { ...state.editor.photo } }))
  let following: ReturnType<typeof setTimeout> | undefined

  /** What is typed of a new photo follows a moment behind. Changes of an older one may still be given up. */
  function change(values: Partial<Photo>): void {
    setState('editor', 'photo', values)
    clearTimeout(following)
    if (state.editor.isNew) following = setTimeout(() => void store().catch(reportProblem), A_SECOND)
  }

  async function savePhoto(): Promise<void> {
    if (state.isReadOnly) return
    clearTimeout(following)
    await save(store)
    setState('editor', { isOpen: false, isNew: false })
    await list()
  }

  async function deletePhoto(): Promise<void> {
    if (state.isReadOnly) return
    clearTimeout(following)
    const photo = { ...state.editor.photo }
    setState('editor', { isOpen: false, isNew: false })
    if (photo.cFileId > 0) return inform(Lang.trans('Photos cannot be deleted ounce sent!'))
    const remove = (): Promise<unknown> => inTurn(() => handleRequest('deleteFile', { owner: state.owner, photo }))
    await save(remove, undefined, { message: Lang.trans('Deleting') })
    await list()
  }

  /** Whoever puts the question aside keeps the photo. */
  async function closeEditor(): Promise<void> {
    const { isNew } = state.editor
    setState('editor', { isOpen: false })
    if (!isNew) return
    const answer = await askYesNo('harmless', Lang.trans('Warning'), Lang.trans('gen_msg_128'))
    await (answer === 'no' ? deletePhoto() : savePhoto())
  }

  /** One after the other: a phone can't hold a dozen photos in full. */
  let lastCopy: Promise<unknown> = Promise.resolve()
  function smallPicture(photo: Photo): Promise<Blob | undefined> {
    const copy = lastCopy.then(async () => {
      const file = await readFile(pathOf(photo))
      return file && smallCopy(file)
    })
    lastCopy = copy.catch(() => undefined)
    return copy
  }

  return {
    state,
    showPhotos,
    left,
    takePhoto: (): Promise<void> => add(() => photograph(Lang.trans('Take_Photo'))),
    pickPhoto: (): Promise<void> => add(choosePhoto),
    openPhoto,
    change,
    savePhoto,
    deletePhoto,
    closeEditor,
    smallPicture,
    wholePicture: (photo: Photo): Promise<Blob | undefined> => readFile(pathOf(photo)),
  }
}

export type PhotosModel = ReturnType<typeof createPhotos>
