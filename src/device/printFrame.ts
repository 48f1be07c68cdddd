const ID = 'invHTML'

/** The hidden page from which documents are printed; without `kept` it goes. */
export function renderFramePrint(kept = true): HTMLIFrameElement | undefined {
  document.getElementById(ID)?.remove()
  if (!kept) return undefined
  const frame = document.createElement('iframe')
  frame.id = ID
  frame.title = ID
  frame.tabIndex = -1
  frame.ariaHidden = 'true'
  frame.style.cssText = 'position:fixed;width:1px;height:1px;border:0;opacity:0;pointer-events:none'
  // A document is looked at and printed; it never runs anything.
  frame.sandbox.add('allow-same-origin', 'allow-modals')
  document.body.append(frame)
  return frame
}

/** Fills the hidden page; answers with its window, whose `print` then prints it. */
export function setFrameContent(html: string): Promise<Window> {
  const frame = renderFramePrint()!
  return new Promise((resolve) => {
    frame.onload = () => resolve(frame.contentWindow!)
    frame.srcdoc = html
  })
}
