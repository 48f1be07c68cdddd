import { createStore } from 'solid-js/store'
import { logError } from '../../framework/nativeMessages'
import { openFile } from '../../shell/devices/documentFiles'
import { isConnected } from '../../shell/loginGate'
import type { Row } from '../../sync/protocol'
import { createRequests, listgeneralOptions, type Option } from '../../ui'
import { askingOffice, openReport, readCatalogue, readParameters, readPeople, SAVING, storeReport } from './office'
import { chosenValues, fieldsFor, viewerKeys, type ReportField } from './reportForm'

/** The reports that the office renders: their groups, those of one group, and the form of one report. */
export function createServerReports() {
  const { ask, save } = createRequests()
  const [server, setServer] = createStore({
    /** None until the office has answered. */
    groups: undefined as Row[] | undefined,
    reports: [] as Row[],
    group: 0,
    /** Whose form is open. */
    report: undefined as Row | undefined,
    fields: [] as ReportField[],
    isSaved: false,
    copyName: '',
  })
  let people: Option[] = []
  /** What the user has entered and the office must know to say what else can be chosen. */
  let changed = new Map<string, string>()

  const readFields = async ({ fullpath }: Row, entered: Map<string, string>): Promise<ReportField[]> =>
    fieldsFor(...(await readParameters(String(fullpath), entered)), people)

  /** Without the user's own list of people, forms offer the office's. */
  async function readOwnPeople(): Promise<void> {
    people = await readPeople().catch((failure: unknown) => {
      logError(failure)
      return people
    })
  }

  async function choose(report: Row): Promise<void> {
    const entered = new Map<string, string>()
    const fields = await ask(() => readFields(report, entered), askingOffice)
    changed = entered
    setServer({ report, fields, isSaved: false, copyName: String(report.name) })
  }

  const setValue = (name: string, value: string): void => setServer('fields', (field) => field.name === name, { value })

  /** What follows from a value comes from the office. Without its answer the form stays as it was. */
  async function enter({ name, kind, value: before, isFollowed }: ReportField, value: string): Promise<void> {
    const entered = new Map(changed).set(name, value)
    setValue(name, value)
    if (kind === 'date') changed = entered
    if (kind !== 'list' || !isFollowed) return
    try {
      const fields = await ask(() => readFields(server.report!, entered), askingOffice)
      changed = entered
      setServer({ fields })
    } catch (failure) {
      setValue(name, before)
      throw failure
    }
  }

  return {
    server,
    setServer,
    choose,
    enter,
    /** Until the answer is there, the last lists stay. */
    async load(): Promise<void> {
      const [[groups, reports]] = await ask(() => Promise.all([readCatalogue(), readOwnPeople()]), askingOffice)
      setServer({ groups, reports })
    },
    reportsOfGroup: (): Row[] =>
      server.reports.filter(({ cReportServerGroupId }) => Number(cReportServerGroupId) === server.group),
    async chooseValues(field: ReportField): Promise<void> {
      const { label: title, choices, isMulti } = field
      const chosen = chosenValues(field)
      const choice = await listgeneralOptions({
        title,
        isMulti,
        hasAll: isMulti,
        hasClear: true,
        options: choices.map(({ label: name }, Id) => ({ Id, name, sortfld: String(Id).padStart(9, '0') })),
        value: choices.flatMap(({ value }, Id) => (chosen.includes(String(value)) ? [Id] : [])),
      })
      if (choice === 'clear') return enter(field, '')
      if (Array.isArray(choice)) await enter(field, choice.map(({ Id }) => choices[Id].value).join())
    },
    async generate(): Promise<void> {
      const { report, fields, isSaved, copyName } = server
      const keys = viewerKeys(String(report!.fullpath), fields)
      if (!(await isConnected())) return
      if (!isSaved) return openReport(keys)
      const title = copyName.trim() || String(report!.name)
      await openFile(await save(() => storeReport(keys, title), undefined, { timeout: SAVING + 1000 }), title)
    },
  }
}

export type ServerReportsModel = ReturnType<typeof createServerReports>
