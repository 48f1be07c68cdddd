/*
 * Keeps the form for one rack, new or stored, and takes it from opening to saving or deleting.
 * Opening reads the kinds of rack offered at the location, fills the form and switches to its
 * screen. Saving checks the form first, then sends it as one command, tells the caller the
 * location and goes back. Activity, grid and the way back come from the caller.
 */
import { createStore } from 'solid-js/store'
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import { Lang, withQuestionMark, type Phrase } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { confirm, warning, type createRequests } from '../../../ui'
import type { ActivityResult } from '../openActivity'
import type { Choice } from './gridData'
import { FRONT_END, NO_LANE, type StoreRack } from './rackData'

/**
 * Applies to the front end only; anywhere else an entry stands for exactly one rack.
 */
const MOST_AT_FRONT = 100

interface RackEntry {
  /** None for a new rack. */
  rack?: StoreRack
  location: number
  /**
   * The key of the kind of rack at its place, as the offered choices carry it; 0 while none is
   * chosen.
   */
  size: number
  lane: string
  /**
   * Kept as typed and turned into a number only for checking and saving.
   */
  quantity: string
}

/**
 * `rack` is named although it is undefined: the store merges what it is given, so without the key
 * the rack edited before would stay and be overwritten by the new one.
 */
const newRack = (location = 0): RackEntry => ({ rack: undefined, location, size: 0, lane: '', quantity: '1' })

/** Says what is wrong with a rack before it is stored. */
export function problemOf({ location, size, lane, quantity }: Omit<RackEntry, 'rack'>): Phrase | undefined {
  const isAtFront = location === FRONT_END
  const count = Number(quantity)
  // Written as a negation so that NaN fails too: 'abc' gives NaN, an empty field gives 0, and
  // '2.5' is no integer.
  if (!(count >= 1) || !Number.isInteger(count)) return 'gen_msg_120'
  // At the front end no lane is asked for, because saveRack stores NO_LANE there.
  if (!isAtFront && !lane.trim()) return 'gen_msg_121'
  if (!size) return 'gen_msg_122'
  // At the front end 100 passes and 101 does not; elsewhere 2 is already too many.
  return count > (isAtFront ? MOST_AT_FRONT : 1) ? 'gen_msg_123' : undefined
}

interface Racks extends ReturnType<typeof createRequests> {
  activity: () => ActivityResult
  /**
   * A function like `activity`, because the editor is made before an activity is opened and has to
   * read the current value.
   */
  grid: () => number
  comeBack: () => Promise<void>
  stored: (location: number) => void
}

/** Enters a rack that the store has, or changes how many there are. */
export function createRackEditor({ ask, save, activity, grid, comeBack, stored }: Racks) {
  const [entry, setEntry] = createStore(newRack())
  const [offered, setOffered] = createStore({ sizes: [] as Choice[] })

  const readSizes = async (location: number): Promise<void> =>
    setOffered({ sizes: await handleRequest('getItemRackLocationXref', { grid: grid(), location }) })

  async function open(location: number, rack?: StoreRack): Promise<void> {
    // Screen and choices load side by side, and the form is filled only when both are there. Only
    // the screen is taken from the answers; the sizes go into `offered` by themselves.
    const [screen] = await ask(() => Promise.all([load('RackMgrEdit'), readSizes(location)]))
    // A stored quantity of 0 becomes an empty field, which the check refuses until a number is
    // typed.
    setEntry(rack
      ? {
          rack, location, size: rack.cItemRetailRackLocationXrefId, lane: rack.name,
          quantity: String(rack.quantity || ''),
        }
      : newRack(location))
    main().switchCards(screen, rack?.rack ?? Lang.trans('New_Rack'))
    main().showBackButton(activity().name, comeBack)
  }

  async function chooseLocation(location: number): Promise<void> {
    // A size belongs to one location, so keeping it would store the rack at the place chosen
    // before.
    setEntry({ location, size: 0 })
    await readSizes(location)
  }

  async function saveRack(): Promise<void> {
    const { rack, location, size, lane, quantity } = entry
    const problem = problemOf(entry)
    // Throwing ends the save before anything is written, and the form stays open as it was.
    if (problem) throw warning(Lang.trans(problem))
    const { cActivityId, cAccountId } = activity()
    // Key 0 makes the command insert a rack. The result's key goes along so that its lines can
    // follow a changed quantity.
    await save(() =>
      handleRequest('saveActivityRackXref', {
        cActivityRackXrefId: rack?.cActivityRackXrefId ?? 0,
        cActivityId,
        cAccountId,
        cItemRetailRackLocationXrefId: size,
        name: location === FRONT_END ? NO_LANE : lane.trim(),
        quantity: Number(quantity),
        cActivityResultId: rack?.cActivityResultId ?? 0,
      }),
    )
    // Comes before going back, so the list already stands at the right location when it appears.
    stored(location)
    main().ui.onUiBack()
  }

  async function deleteRack(): Promise<void> {
    const { rack } = entry
    // A new rack has nothing stored that could be deleted.
    if (!rack) return
    const question = withQuestionMark(`${Lang.label('Delete')} ${rack.rack}`)
    if (!(await confirm('final', Lang.trans('Warning'), question))) return
    const { cActivityRackXrefId } = rack
    await save(
      () => handleRequest('deleteActivityRackXref', { cActivityRackXrefId, cAccountId: activity().cAccountId }),
      undefined,
      { message: Lang.trans('Deleting') },
    )
    main().ui.onUiBack()
  }

  return {
    entry, offered, open, chooseLocation, saveRack, deleteRack,
    // The type leaves out `rack`, so a field of the form cannot change which rack is being edited.
    type: (fields: Partial<Omit<RackEntry, 'rack'>>): void => setEntry(fields),
  }
}
