import { createSignal } from 'solid-js'
import { unwrap } from 'solid-js/store'
import { activityStatus } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import type { Contact } from '../../../database/models'
import { readFile, saveFile } from '../../../device/files'
import { storedPath, withoutFolders } from '../../../device/storedFiles'
import { handleRequest } from '../../../framework/commands'
import { getUniqueTime } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { damagedFiles, missingFile } from '../../../shell/devices/documentFiles'
import { askText, askYesNo, createRequests, inform, openSignature, warn } from '../../../ui'
import { getCustomFieldValue } from '../../customers/customValues'
import { kindOf, OUT_OF_RANGE } from '../answerKinds'
import { countByRule } from '../answering'
import type { Question } from '../lines'
import { documentOf, isContract, isForm, isSigned, know, opened, setOpened, statusOf, touch } from '../openActivity'
import { saveSignedContract } from '../saving'
import type { ContractNumber, ContractOf } from './contractData'
import { signedName } from './contractNumbers'
import { fieldMap, prefills, type FieldDefinition, type PlacedField } from './fieldMap'
import { fillForm } from './filledForm'
import { openForm, writeOn } from './formInk'
import { enteredInks, firstMissing, TICK, type Signing } from './signing'

/**
 * A contract is a survey whose answers fill a PDF. `fieldMap.ts` says what stands where, and the office's definitions
 * name operations of `operations.ts`. `formInk.ts` writes on the pages: first what is known, so that people read the
 * very document that they sign, then what they add. An amendment is written on the signed contract, and one that is
 * signed again on pages of its own (`filledForm.ts`). Number, file, link and result are stored together; from then on
 * nothing of it changes. Half a contract holds its visit open: so what it lacks is told before its questions.
 */

/** The store's number in the trade's own register, among the company's own fields. */
const STORE_NUMBER = 3
const [NEW, NO_NUMBER] = [0, '0']
/** Forms with scanned pages take an old phone a while. */
const FILLING = { timeout: 60_000 }

/** A filled form, ready to be read and signed. */
interface OpenForm {
  file: Blob
  title: string
  /** Under which the signed one is stored. */
  nameFile: string
  number: ContractNumber
}

interface Known {
  definitions: FieldDefinition[]
  number: ContractNumber
  customer: Contact
}

/** What a contract is made of, besides the answers. */
interface Material extends Known {
  document: Question
  blank: File
  /** For an amendment that is signed again. */
  unamended?: File
}

export const isUnsignedContract = (): boolean =>
  isContract(opened.activity) && !isSigned(opened.activity) && !opened.isReadOnly

function contractOf(): ContractOf {
  const { cAccountId, intVal = 0, intVal2 = NEW } = opened.activity
  return { cContractId: intVal, parentId: intVal2, cAccountId }
}

async function readContract(): Promise<Known> {
  const contract = contractOf()
  const [definitions, number, customer] = await Promise.all([
    handleRequest('getContractData', contract.cContractId),
    handleRequest('getContractNumber', contract),
    handleRequest('getCustomerDetails', { key: contract.cAccountId, active: 'any' }),
  ])
  return { definitions, number, customer: customer! }
}

/** Answers that follow from the customer, or from what the visit has found elsewhere. */
export async function fillContractSurvey(): Promise<void> {
  const { definitions, number, customer } = await readContract()
  const signer = { customer, number: number.number }
  for (const [question, answer] of prefills(definitions, opened.lines, signer)) know(question, answer)
  for (const { source1 } of definitions) {
    const counted = await countByRule(source1)
    const answer = counted && kindOf(counted[0]).store(counted[1], counted[0])
    if (answer && answer !== OUT_OF_RANGE) know(counted[0], answer)
  }
}

/** What was signed before a page went away, if the form still says the same. */
const signingOf = (fields: PlacedField[]): Signing => {
  const { signing } = opened
  const isSame = !!signing && JSON.stringify(signing.fields) === JSON.stringify(fields)
  return { fields, entries: isSame ? { ...unwrap(signing.entries) } : {} }
}

const hasEntries = (): boolean => Object.values(opened.signing?.entries ?? {}).some(Boolean)

interface Survey {
  /** Asks what nobody has answered yet; the first question is the form itself. */
  askOpen: () => unknown
  /** Runs once the contract is stored. */
  leave: () => unknown
}

/** Fills the form of a contract from the answers of its survey, has it signed and stores it. */
export function createContract({ askOpen, leave }: Survey) {
  const { ask, save } = createRequests()
  const [form, setForm] = createSignal<OpenForm>()

  /** Says why no contract can come of the answers, whatever these are. */
  async function findMaterial(): Promise<Material | undefined> {
    const document = opened.lines.find(isForm)
    if (!document) return void (await missingFile(0))
    const hasOwnForm = document.cItemId > 0
    const [blank, known, before] = await ask(() =>
      Promise.all([
        readFile(documentOf(document)),
        readContract(),
        hasOwnForm ? undefined : handleRequest('getUnamendedCopy', contractOf()),
      ]),
    )
    const unamended = before && (await readFile(storedPath('document', before.nameFile)))
    const isNew = contractOf().parentId === NEW
    if (isNew && known.number.number === NO_NUMBER && !iZOR.allowContractWithoutNumber()) {
      const words = Lang.trans('Error creating New Contract#: Not Authorized or Run-out of contract #s')
      return void (await warn(words))
    }
    if (!blank) return void (await missingFile(hasOwnForm ? document.cItemId : Number(opened.activity.memo)))
    if (before && !unamended) return void (await missingFile(before.cFileId))
    return { document, blank, unamended, ...known }
  }

  async function generateContract(): Promise<void> {
    const material = await findMaterial()
    if (!material) return
    const { document, blank, unamended, definitions, number, customer } = material
    const { activity, lines } = opened
    if (statusOf(activity, lines) !== activityStatus.complete) {
      await inform(Lang.trans('Please complete all survey questions before generating contract!'))
      return void (await askOpen())
    }
    const fields = fieldMap(definitions, lines, { customer, number: number.number })
    const filled = await ask(() => fillForm({ blank, unamended, fields }), FILLING)
    if (!filled) return damagedFiles(withoutFolders(documentOf(document)))
    setOpened({ signing: signingOf(filled.fields) })
    const nameFile = signedName(getCustomFieldValue(STORE_NUMBER, customer), number.number, getUniqueTime())
    setForm({ file: filled.file, title: document.details, nameFile, number })
  }

  function enter({ id }: PlacedField, entry: string): void {
    setOpened('signing', 'entries', id, entry)
    touch()
  }

  const entryOf = ({ id }: PlacedField): string => opened.signing?.entries[id] ?? ''

  async function sign(field: PlacedField): Promise<void> {
    const drawing = await openSignature({ signature: entryOf(field), of: [field.name] })
    if (drawing !== undefined) enter(field, drawing)
  }

  /** The page may go before the text is confirmed: it is on the form from its first letter on. */
  async function write(field: PlacedField): Promise<void> {
    const { isChanged } = opened
    const before = entryOf(field)
    const onInput = (typed: string): void => enter(field, typed)
    const text = (await askText(form()!.title, field.name, before, { onInput }))?.trim() ?? before
    if (text !== entryOf(field)) enter(field, text)
    if (text === before) setOpened({ isChanged })
  }

  /** Whoever has forgotten to sign is led there. */
  async function store(): Promise<void> {
    const signing = opened.signing!
    const missing = firstMissing(signing)
    if (missing) return sign(missing)
    const { file, nameFile, number } = form()!
    await save(
      async () => {
        const signed = await writeOn((await openForm(file))!, enteredInks(signing))
        await saveFile(storedPath('document', nameFile), signed)
        await saveSignedContract({ contract: contractOf(), number, nameFile })
      },
      () => setForm(),
      { message: Lang.trans('gen_msg_141') },
    )
    await leave()
  }

  /** What was signed stays with the answers until these are left or changed. */
  async function close(): Promise<void> {
    const question = Lang.trans('Changes made to contract but not saved! Save now?')
    const answer = hasEntries() ? await askYesNo('harmless', Lang.trans('Warning'), question) : 'no'
    if (answer === 'yes') await store()
    else if (answer === 'no') setForm()
  }

  return {
    form,
    /** Nobody answers a survey in vain. */
    checkMaterial: async (): Promise<void> => void (isUnsignedContract() && (await findMaterial())),
    generateContract,
    entryOf,
    sign,
    write,
    tick: (field: PlacedField): void => enter(field, entryOf(field) ? '' : TICK),
    store,
    close,
    /** Back to the form that was being signed when the page went away. */
    resume: (): unknown => isUnsignedContract() && hasEntries() && generateContract(),
    /** Stored answers don't hold what was signed. */
    warnUnsigned: async (): Promise<void> => {
      if (!isUnsignedContract() || !(contractOf().parentId > 0 || hasEntries())) return
      await warn(Lang.trans('Contract changes not saved! Save contract before ending call!'))
    },
  }
}

export type ContractModel = ReturnType<typeof createContract>
