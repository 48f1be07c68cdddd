type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const FIELDS = 'input:not([type=checkbox], [type=radio]), textarea, select'
/** Digits that name something, such as a payment card, are text. */
const WITHOUT_TEXT = `select, [type=date], [type=time], :is([data-number], [inputmode=decimal]):not([type=search])`

export const isField = (target: Element): target is Field => target.matches(FIELDS)
export const takesText = (target: Element): boolean => isField(target) && !target.matches(WITHOUT_TEXT)

/** A field that keeps to itself what is typed, until it is known whether a person typed it. */
export interface TypedField {
  /** Its screen isn't to hear of this yet. */
  hold: (event: Event) => void
  tell: () => void
  /** As it was, also what was marked: the next key replaces that. */
  putBack: () => void
}

export function createTypedField(field: Field): TypedField {
  const before = field.value
  const [start, end] = field instanceof HTMLSelectElement ? [null, null] : [field.selectionStart, field.selectionEnd]
  const held = new Set<string>()
  let typed = before
  return {
    hold(event) {
      event.stopImmediatePropagation()
      held.add(event.type)
      typed = field.value
    },
    tell() {
      if (!held.size || !field.isConnected) return
      // Whatever has taken the focus meanwhile may have put back what the screen knew.
      if (field.value !== typed) field.value = typed
      for (const type of held) field.dispatchEvent(new InputEvent(type, { bubbles: true }))
    },
    putBack() {
      field.value = before
      if (start !== null && field === document.activeElement) {
        (field as HTMLInputElement).setSelectionRange(start, end)
      }
    },
  }
}
