import { createStore } from 'solid-js/store'
import { GetSetting, SaveSetting } from '../../database/settings'
import { isAndroidLocal } from '../../device/features'
import { hasSerialPrinters } from '../../device/serialPrinter'
import { hasContainer } from '../../framework/nativeMessages'
import { Lang, type Phrase } from '../../lang/lang'
import { searchPrinters } from '../../shell/devices/printers'
import { restartRequired } from '../../shell/restart'
import type { Option } from '../../ui'
import { AIR_PRINT, I450, printerAddress, printerName } from './printRules'

const ZEBRA = 'MZ320'
const kind = { wifi: '0', bluetooth: '1', airPrint: '3' }
/** The text printer is found by its model. Without an address there is no printer, so it has this one. */
const I450_ADDRESS = '0450'

/** Names of products are the same in every language. */
const named = (value: string, label: string): Option => ({ value, label })
const none = (): Option => ({ value: '', label: Lang.trans('select_one') })
export const printerTypes = (): Option[] => [
  none(), named(kind.airPrint, 'AirPrint'), named(kind.bluetooth, 'Bluetooth'), named(kind.wifi, 'WiFi'),
]
export const printerModels = (): Option[] => [
  none(),
  { value: AIR_PRINT, label: Lang.trans('airprint_model') },
  named(I450, 'Woosim WSP-i450'),
  named(ZEBRA, 'Zebra iMZ320'),
]

const addressLabels: Record<string, Phrase> = { [kind.bluetooth]: 'Serial_Number', [kind.airPrint]: 'Name' }

/** The printer of this device. What is chosen is stored at once. */
export function createPrinterSettings() {
  const [printer, setPrinter] = createStore({ type: '', model: '', address: '' })

  let isEntered = false

  const activate = (): void =>
    setPrinter({ type: GetSetting('PrinterType'), model: printerName(), address: printerAddress() })

  async function chooseType(type: string): Promise<void> {
    await SaveSetting('PrinterType', type)
    // Another printer is told by its model and address, and the old one stays until then. Without a type there is none.
    if (type && type !== kind.airPrint) return setPrinter({ type, model: '', address: '' })
    await SaveSetting('PinterIpAddress', type && AIR_PRINT)
    await SaveSetting('PinterName', type && AIR_PRINT)
    activate()
  }

  /** Other printers have an address of their own. */
  async function forgetPlaceholder(): Promise<void> {
    const isOfAirPrint = printerAddress() === AIR_PRINT && printer.type !== kind.airPrint
    if (printerAddress() !== I450_ADDRESS && !isOfAirPrint) return
    await SaveSetting('PinterIpAddress', '')
    setPrinter({ address: '' })
  }

  async function chooseModel(model: string): Promise<void> {
    await SaveSetting('PinterName', model)
    setPrinter({ model })
    if (model !== I450) return forgetPlaceholder()
    await SaveSetting('PinterIpAddress', I450_ADDRESS)
    setPrinter({ address: I450_ADDRESS })
    await restartRequired()
  }

  function enterAddress(address: string): void {
    setPrinter({ address })
    isEntered = true
  }

  /** Once the whole address is there. A field that was only emptied by another type changes nothing. */
  async function keepAddress(): Promise<void> {
    const typed = printer.address.trim()
    // The phone's number pad has a comma in many countries.
    const address = isTyped() ? typed : typed.replaceAll(',', '.')
    if (!isEntered || address === printerAddress()) return
    isEntered = false
    await SaveSetting('PinterIpAddress', address)
    await restartRequired()
  }

  const isTyped = (): boolean => printer.type === kind.bluetooth

  return {
    printer,
    activate,
    chooseType,
    chooseModel,
    enterAddress,
    keepAddress,
    addressLabel: () => Lang.trans(addressLabels[printer.type] ?? 'IP_Address'),
    isTyped,
    /** It was given with the type or the model. */
    hasFixedAddress: () => printer.type === kind.airPrint || printer.model === I450,
    searches: () => printer.model === ZEBRA && isAndroidLocal(),
    note: () =>
      hasContainer() || (printer.model === I450 && hasSerialPrinters()) ? '' : Lang.trans('prints_by_dialog'),
    async search(): Promise<void> {
      await searchPrinters()
      activate()
    },
  }
}

export type PrinterSettings = ReturnType<typeof createPrinterSettings>
