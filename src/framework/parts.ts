import { pause } from './pause'

/** Most of the app comes when it is first needed, such as a room, its commands, or what reads a PDF. */

const failures = new WeakSet<object>()

/** For what isn't imported: a worker, or the database's engine. */
export class MissingPart extends Error {}

/** Whether somebody waited for a part of the app that didn't come. */
export const isPartMissing = (failure: unknown): boolean =>
  failure instanceof MissingPart || (failure instanceof Error && failures.has(failure))

/**
 * What Safari's engine couldn't load ahead it remembers as failed, also after a reload: its import would never come. Of
 * a file that came in part it may remember the part. Asked for as plain data, it is forgotten, whether it comes or not.
 */
const forget = ({ href }: HTMLLinkElement): void => void fetch(href).catch(() => {})

export function hearMissingParts(): void {
  // Browsers tell it in words of their own; the build has one name for it.
  window.addEventListener('vite:preloadError', ({ payload }) => {
    failures.add(payload)
    document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]').forEach(forget)
  })
  window.addEventListener('error', ({ target }) => {
    if (target instanceof HTMLLinkElement && target.rel === 'modulepreload') forget(target)
  }, true)
}

/** In milliseconds: between two networks a phone has none for so long. */
const BETWEEN_NETWORKS = 1000

/** Loads a part of the app. What didn't come is asked for once more, before anybody hears of it. */
export async function loadPart<T>(load: () => Promise<T>, tries = 2): Promise<T> {
  try {
    return await load()
  } catch (failure) {
    if (tries < 2 || !isPartMissing(failure)) throw failure
    await pause(BETWEEN_NETWORKS)
    return loadPart(load, tries - 1)
  }
}
