import type { BrowserContext } from 'playwright'
import { expect } from 'vitest'

/** What tablets leave the work, in pixels: upright or not, with the menu beside it or without. */
const layouts = { narrowest: 600, widest: 1100, step: 20, textSizes: [100, 130], rows: 6 }

declare global {
  /** Whether a list is new here, and what was found in it. */
  const isNewList: (list: string) => Promise<boolean>
  const tellBroken: (words: string[]) => void
}

/**
 * Runs in the page: lays out each new list at every width and size of text, and puts all back before anything is
 * painted.
 */
function checkLists({ narrowest, widest, step, textSizes, rows }: typeof layouts): void {
  const seen = new Set<Element>()

  function wordsIn(row: Element): Range[] {
    const texts = document.createTreeWalker(row, NodeFilter.SHOW_TEXT)
    const words: Range[] = []
    while (texts.nextNode()) {
      const { currentNode } = texts
      for (const { 0: word, index } of currentNode.textContent!.matchAll(/\p{L}+/gu)) {
        const range = new Range()
        range.setStart(currentNode, index)
        range.setEnd(currentNode, index + word.length)
        words.push(range)
      }
    }
    return words
  }

  function isBroken(word: Range): boolean {
    const [first, ...others] = [...word.getClientRects()].filter(({ width }) => width)
    return others.some(({ top }) => top > first.top + first.height / 2)
  }

  function brokenIn(list: Element, page: HTMLElement): string[] {
    const root = document.documentElement
    const words = [...list.querySelectorAll('li')].slice(0, rows).flatMap(wordsIn)
    const broken = new Map<string, string>()
    const scrolled = [...page.querySelectorAll('*')].map((element) => [element, element.scrollTop] as const)
    const before = [root.style.cssText, page.style.cssText]
    for (const size of textSizes) {
      root.style.fontSize = `${size}%`
      for (let width = narrowest; width <= widest; width += step) {
        page.style.cssText = `flex: none; width: ${width}px`
        for (const word of words.filter(isBroken)) broken.set(String(word), `${width} px, text ${size} %`)
      }
    }
    ;[root.style.cssText, page.style.cssText] = before
    for (const [element, top] of scrolled) if (element.scrollTop !== top) element.scrollTop = top
    return [...broken].map(([word, where]) => `"${word}" at ${where}`)
  }

  async function check(list: Element): Promise<void> {
    const page = list.closest<HTMLElement>('.page')!
    const name = `${page.closest('.card')?.id} ${list.id}`
    seen.add(list)
    if (!(await isNewList(name)) || !list.checkVisibility()) return
    const broken = brokenIn(list, page)
    if (broken.length) tellBroken(broken.map((word) => `${name}: ${word}`))
  }

  function look(): void {
    for (const list of document.querySelectorAll('.page .list'))
      if (!seen.has(list) && list.checkVisibility() && list.querySelector('li')) void check(list)
  }
  let isLooking = false
  new MutationObserver(() => {
    if (isLooking) return
    isLooking = true
    requestAnimationFrame(() => {
      isLooking = false
      look()
    })
  }).observe(document, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}

/**
 * Half a name is none. So whatever a day is about, no list that it shows breaks a word on any tablet, and a new list
 * is looked at as soon as a day comes by.
 */
export function createWordCheck() {
  const known = new Set<string>()
  const broken: string[] = []
  return {
    async follow(context: BrowserContext): Promise<void> {
      await context.exposeFunction('isNewList', (list: string) => !known.has(list) && !!known.add(list))
      await context.exposeFunction('tellBroken', (words: string[]) => void broken.push(...words))
      await context.addInitScript(checkLists, layouts)
    },
    expectWhole: (): void => expect(broken, 'Words that a list breaks').toEqual([]),
  }
}
