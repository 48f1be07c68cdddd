import { createScanReader, PAUSE } from './scanReader'

const reader = createScanReader()
let isListening = false
let clock: ReturnType<typeof setTimeout> | undefined
/** The field that the code is being typed into, with what stood there before. */
let typedInto: { field: HTMLInputElement | HTMLTextAreaElement; value: string } | undefined

const isField = (target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

/** A code is no text: whatever field has the focus gets back what stood there. */
function cleanField(): void {
  if (!typedInto) return
  typedInto.field.value = typedInto.value
  typedInto.field.dispatchEvent(new Event('input', { bubbles: true }))
}

function finish(): boolean {
  clearTimeout(clock)
  const code = reader.finish()
  if (code === undefined) return false
  cleanField()
  barCodeScan.onChange(code)
  return true
}

function hear(event: KeyboardEvent): void {
  const { key, target, timeStamp } = event
  if (key === 'Enter' || key === 'Tab') {
    if (finish()) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    return
  }
  if (key.length !== 1 || event.repeat || event.ctrlKey || event.altKey || event.metaKey) return
  if (reader.add(key, timeStamp)) typedInto = isField(target) ? { field: target, value: target.value } : undefined
  // Some scanners end a code with nothing.
  clearTimeout(clock)
  clock = setTimeout(finish, PAUSE)
}

/** Hears a scanner that types like a keyboard, over Bluetooth or USB, wherever the focus is. */
export const barCodeScan = {
  onChange: (_code: string): void => {},
  onFocus: (): void => {},
  onBlur: (): void => {},
  show(): void {
    if (isListening) return
    isListening = true
    addEventListener('keydown', hear, { capture: true })
    barCodeScan.onFocus()
  },
  hide(): void {
    if (!isListening) return
    isListening = false
    clearTimeout(clock)
    removeEventListener('keydown', hear, { capture: true })
    barCodeScan.onBlur()
  },
}
