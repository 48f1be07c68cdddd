import { createStore } from 'solid-js/store'
import { logError } from '../../framework/nativeMessages'
import { Lang } from '../../lang/lang'
import { openFile } from '../../shell/devices/documentFiles'
import { isConnected } from '../../shell/loginGate'
import { askingOffice, waitingFor } from '../../sync/procedures'
import type { Row } from '../../sync/protocol'
import { createRequests, listgeneralOptions, warn, type Option } from '../../ui'
import { openReport, readCatalogue, readParameters, readPeople, SAVING, storeReport } from './office'
import { asksForPeople, chosenValues, fieldsFor, viewerKeys, type ReportField } from './reportForm'

interface Form {
  /** What the office was told of the user's changes. */
  entered: Map<string, string>
  fields: ReportField[]
  /** The list of the user's own people is missing. */
  isWithoutPeople: boolean
}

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
  /** On its way from the office, or here. Only forms that ask for people wait for it. */
  let people: Promise<Option[] | undefined> | undefined
  /** What the user has entered and the office must know to say what else can be chosen. */
  let changed = new Map<string, string>()

  /** None where the list can't be had; the next form asks for it again. */
  function askForPeople(): Promise<Option[] | undefined> {
    const asked = readPeople().catch((failure: unknown) => {
      logError(failure)
      if (people === asked) people = undefined
      return undefined
    })
    return asked
  }

  async function readForm({ fullpath }: Row, entered: Map<string, string>): Promise<Form> {
    const asked = (people ??= askForPeople())
    const [parameters, valid] = await readParameters(String(fullpath), entered)
    const own = asksForPeople(parameters) ? await asked : []
    return { entered, fields: fieldsFor(parameters, valid, own ?? [], entered), isWithoutPeople: !own }
  }

  /** Without the user's own people it offers the office's, and the user learns why. */
  function showForm({ entered, fields, isWithoutPeople }: Form, more: Partial<typeof server> = {}): void {
    changed = entered
    setServer({ ...more, fields })
    if (isWithoutPeople) void warn(Lang.trans('err_people'))
  }

  async function choose(report: Row): Promise<void> {
    const form = await ask(() => readForm(report, new Map()), askingOffice)
    showForm(form, { report, isSaved: false, copyName: String(report.name ?? '') })
  }

  /** What follows from a value comes from the office, with the value: without an answer the form stays as it was. */
  async function enter({ name, kind, isFollowed }: ReportField, value: string): Promise<void> {
    const entered = new Map(changed).set(name, value)
    if (kind === 'list' && isFollowed) {
      return showForm(await ask(() => readForm(server.report!, entered), askingOffice))
    }
    setServer('fields', (field) => field.name === name, { value })
    if (kind === 'date') changed = entered
  }

  return {
    server,
    setServer,
    choose,
    enter,
    /** Until the answer is there, the last lists stay. */
    async load(): Promise<void> {
      people = askForPeople()
      const [groups, reports] = await ask(readCatalogue, askingOffice)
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
        options: choices.map(({ label: name }, Id) => ({ Id, name, sortfld: Id })),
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
      await openFile(await save(() => storeReport(keys, title), undefined, { ...waitingFor(SAVING) }), title)
    },
  }
}

export type ServerReportsModel = ReturnType<typeof createServerReports>
