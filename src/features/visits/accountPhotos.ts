/*
 * Lets a user search the office for the photos of one account and look at them. The store carries
 * everything between the calls: open sets the account, activate prepares the choice of people,
 * find turns the store into query parameters and replaces the photos, and show fetches a single
 * file. open has to come before find, because the account starts as 0. Requests that the user
 * waits for go through ask, while the first reading of the people runs without it.
 */
import { createStore } from 'solid-js/store'
import { contactType } from '../../database/accountCodes'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { createFollowToday } from '../../framework/followToday'
import { logError } from '../../framework/nativeMessages'
import { addDays, dayAfter, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { fetchOfficePhoto } from '../../shell/devices/officePhoto'
import { showFile } from '../../shell/fileViewer/showFile'
import { main } from '../../shell/main'
import { askingOffice, PATIENCE, runDBScript, told } from '../../sync/procedures'
import type { Row } from '../../sync/protocol'
import { createRequests, listgeneralOptions, type ListOption } from '../../ui'

export interface AccountPhoto {
  Id: number
  name: string
  nameFile: string
  date: string
  /** The company's number, under which the office keeps the photo. */
  container: string
}

const DAYS = 180
const SIZE = 1024

/**
 * Worked out at each call, so an app left open overnight gets the new day on the next reset.
 */
const lastDays = () => ({ startDate: localDay(addDays(-DAYS)), endDate: localDay() })
const ownId = (): number => Number(GetSetting('cContactId'))

/**
 * Whatever goes wrong in the procedure, the caller gets an error with this text, ready for the
 * user.
 */
const rowsOf = (procedure: string, params: (string | number)[]): Promise<Row[]> =>
  told(Lang.trans('Error getting data, please try again!'), () => runDBScript(procedure, params, PATIENCE))

/**
 * Missing columns become empty strings, so no photo carries the text "undefined". The container
 * comes with the row for auditors, whose photos can be from several companies; for the others it
 * is their own setting.
 */
const toPhoto = (row: Row): AccountPhoto => ({
  Id: Number(row.Id),
  name: String(row.n ?? ''),
  nameFile: String(row.fn ?? ''),
  date: String(row.dt ?? ''),
  container: isBOJ ? String(row.cn ?? '') : GetSetting('cAccountId'),
})

/** Auditors look for each other's photos, all others for those of their own people. */
async function findReps(): Promise<ListOption[]> {
  // The user is left out of this list, which is why chosenNames needs a name to fall back on.
  if (isBOJ) return handleRequest('getSalesRep', { cContactTypeId: contactType.salesRep, exceptContactId: ownId() })
  return (await rowsOf('spGetEmployeeOrgTree', [ownId()])).map(({ Id, name }) => ({
    Id: Number(Id), name: String(name),
  }))
}

/** The photos that the office has of an account. */
export function createAccountPhotos() {
  const { ask } = createRequests()
  const followToday = createFollowToday()
  const [search, setSearch] = createStore({
    cAccountId: 0,
    isFormOpen: false,
    ...lastDays(),
    reps: [] as ListOption[],
    chosen: [] as number[],
    photos: [] as AccountPhoto[],
    isSearched: false,
  })

  /** Whose people are listed. */
  let user = 0

  async function readReps(): Promise<void> {
    // A list once read is kept until activate empties it for another user. An empty answer isn't
    // remembered and is asked for again.
    if (!search.reps.length) setSearch({ reps: await findReps() })
  }

  async function chooseReps(): Promise<void> {
    // Makes up for a reading that failed or hasn't finished in activate, this time with the user
    // waiting.
    if (!search.reps.length) await ask(readReps, askingOffice)
    const choice = await listgeneralOptions({
      title: Lang.trans('Sales Rep'), options: [...search.reps], value: [...search.chosen], isMulti: true, hasAll: true,
      hasClear: true,
    })
    // Any other answer, such as a closed dialog, leaves the choice as it was.
    if (choice === 'clear') setSearch({ chosen: [] })
    else if (Array.isArray(choice)) setSearch({ chosen: choice.map(({ Id }) => Id) })
  }

  async function find(): Promise<void> {
    const { cAccountId, startDate, endDate, chosen } = search
    // Emptied before the request, so after a failure no old photos stand under the new conditions
    // and isSearched remains false.
    setSearch({ isFormOpen: false, photos: [], isSearched: false })
    // The end goes out one day later, so that photos taken during the last day count: 10 May is
    // sent as 11 May. The people 12 and 15 become "12,15"; with nobody chosen, the user's own
    // number is sent.
    const params = [cAccountId, startDate, dayAfter(endDate, 1), chosen.join() || ownId()]
    const rows = await ask(() => rowsOf('spGetAccountPhotos', params), askingOffice)
    setSearch({ photos: rows.map(toPhoto), isSearched: true })
  }

  return {
    search,
    setSearch,
    chooseReps,
    find,
    reset: (): void => setSearch({ ...lastDays(), chosen: [] }),
    /** The user is no entry of the auditors' list. */
    chosenNames: (): string =>
      search.chosen.map((id) => search.reps.find(({ Id }) => Id === id)?.name ?? GetSetting('username')).join(', '),
    /** Photos of another account would pass for this one's. */
    open: (cAccountId: number): void => {
      setSearch(followToday({ endDate: search.endDate }))
      if (cAccountId !== search.cAccountId) setSearch({ cAccountId, photos: [], isSearched: false })
    },
    async activate(): Promise<void> {
      main().showSecondButton(Lang.trans('Search'), () => setSearch({ isFormOpen: true }))
      // Each user looks at the work of people of their own.
      if (user !== ownId()) setSearch({ reps: [], photos: [], isSearched: false })
      user = ownId()
      if (!search.photos.length) setSearch({ isFormOpen: true })
      // With the list at hand the user's choice survives coming back to the page; without it the
      // choice starts again with the user alone.
      if (search.reps.length) return
      setSearch({ chosen: [ownId()] })
      try {
        // Nobody waits for them: the own photos can be searched meanwhile.
        await readReps()
      } catch (failure) {
        // Elsewhere nobody would know what has failed.
        if (search.isFormOpen) throw failure
        logError(failure)
      }
    },
    async show({ name, nameFile, container }: AccountPhoto): Promise<void> {
      const { cAccountId } = search
      // The account goes along because the office refuses a file asked for under another account.
      const photo = await ask(() => fetchOfficePhoto({ container, cAccountId, nameFile, size: SIZE }), askingOffice)
      await showFile(photo, name)
    },
  }
}

export type AccountPhotosModel = ReturnType<typeof createAccountPhotos>
