import { batch, createSignal } from 'solid-js'
import { createStore } from 'solid-js/store'
import type { Product } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { neighbourOf, runAction, warn } from '../../ui'
import { search_delay } from '../../ui/searchDelay'
import { accountInHand } from '../customers/inHand'
import type { ItemFile } from '../files/documentData'
import { factsOf, type Fact } from './productFacts'
import type { Pictures } from './screens'

const MOST_DOCUMENTS = 3
/** Taps that follow each other are one change. */
const PAUSE = 800

/**
 * Shows one product of a list at a time. What the user enters is applied with "Enter", after a pause between taps, and
 * at the latest when the next product comes or with "Done".
 */
export function createPictureViewer() {
  const [viewer, setViewer] = createStore({
    isOpen: false,
    /** What the user has entered for the product on show; nothing while it is as it was. */
    entered: undefined as number | undefined,
    showsFacts: true,
    documents: [] as ItemFile[],
    sale: '',
  })
  const [shown, setShown] = createSignal<Product>()
  let opened: Omit<Pictures, 'first'> = { products: [] }

  const product = (): Product | undefined => (viewer.isOpen ? shown() : undefined)
  const stored = (): number => (product() && opened.quantities?.of(product()!)) ?? 0
  const quantity = (): number => viewer.entered ?? stored()
  const limit = (): number => (product() && opened.quantities?.limit(product()!)) ?? Infinity

  /** What is known beyond the list. The user may have gone on before it is there. */
  async function showMore(of: Product): Promise<void> {
    const cItemId = of.cItemId!
    const isOnSale = Number(of.inSpecial) === 1 && opened.of !== 'commitment'
    const [documents, sale] = await Promise.all([
      handleRequest('getItemFiles', { cItemId }),
      isOnSale
        ? handleRequest('getItemSpecialById', { cItemId, cAccountId: accountInHand() })
        : '',
    ])
    if (product() === of) setViewer({ documents: documents.slice(0, MOST_DOCUMENTS), sale })
  }

  function show(next: Product): void {
    batch(() => {
      setShown(() => next)
      setViewer({ isOpen: true, entered: undefined, documents: [], sale: '' })
    })
    opened.shown?.(next)
    runAction(() => showMore(next))
  }

  function initCatalog({ first, ...pictures }: Pictures): void {
    opened = pictures
    show(first)
  }

  /** Only of the whole number: of 15, the 1 is typed first, and may be in stock. */
  function refusalOf(entered: number): string | undefined {
    if (entered < 0 || !Number.isFinite(entered)) return Lang.trans('ord_msg_2')
    return entered > limit() ? fill(Lang.trans('ord_msg_16'), String(limit())) : undefined
  }

  async function applyEntered(): Promise<boolean> {
    const { entered } = viewer
    const changed = product()
    if (entered === undefined || !changed || !opened.quantities || entered === stored()) return true
    const refusal = refusalOf(entered)
    if (refusal) {
      setViewer({ entered: undefined })
      await warn(refusal)
      return false
    }
    if (!(await opened.quantities.set(changed, entered))) return false
    // The user may have gone on entering.
    if (viewer.entered !== entered) return applyEntered()
    setViewer({ entered: undefined })
    return true
  }

  let applying: Promise<boolean> | undefined
  /**
   * False keeps the product on show, for the user to correct what was entered. Whoever goes on while it is applied is
   * asked about it once.
   */
  const apply = (): Promise<boolean> => (applying ??= applyEntered().finally(() => (applying = undefined)))

  function tap(by: 1 | -1): void {
    setViewer({ entered: Math.max(quantity() + by, 0) })
    search_delay(viewer, () => runAction(apply), PAUSE)
  }

  function close(): unknown {
    const { closed } = opened
    setViewer({ isOpen: false })
    return closed?.()
  }

  let isBusy = false
  async function leaveProduct(next: (isApplied: boolean) => unknown): Promise<void> {
    if (isBusy) return
    isBusy = true
    try {
      await next(await apply())
    } finally {
      isBusy = false
    }
  }

  /** Past either end, whoever records something is done. */
  const step = (by: 1 | -1): Promise<void> =>
    leaveProduct(async (isApplied) => {
      if (!isApplied) return
      const next = neighbourOf({ among: opened.products, shown: product() }, by)
      if (next) return show(next)
      const products = (await opened.more?.(by)) ?? []
      if (products.length) {
        opened = { ...opened, products }
        show(products[0])
      } else if (opened.quantities || opened.shown) await close()
    })

  return {
    viewer,
    product,
    quantity,
    limit,
    initCatalog,
    step,
    facts: (): Fact[] => (product() ? factsOf(product()!, opened.of) : []),
    hasQuantity: (): boolean => viewer.isOpen && !!opened.quantities,
    enter: (entered: number): void => setViewer({ entered }),
    tap,
    apply,
    done: (): Promise<void> => leaveProduct(close),
    toggleFacts: (): void => setViewer('showsFacts', (shown) => !shown),
  }
}

export type PictureViewer = ReturnType<typeof createPictureViewer>
