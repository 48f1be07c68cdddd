const LOOK = `position:fixed;inset:0;width:100vw;height:100dvh;max-width:none;max-height:none;
  border:0;padding:0;background:#000;color:#fff`

/** Fills the screen until it is closed; Escape and the phone's back gesture close it too. */
export function fullScreen(name: string, content: Node, closed: () => void): HTMLDialogElement {
  const dialog = document.createElement('dialog')
  dialog.ariaLabel = name
  dialog.style.cssText = LOOK
  dialog.append(content)
  // Told by the browser's way back, which closes nothing itself.
  dialog.oncancel = () => dialog.close()
  dialog.onclose = () => {
    dialog.remove()
    closed()
  }
  document.body.append(dialog)
  dialog.showModal()
  return dialog
}
