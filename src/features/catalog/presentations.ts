/*
 * Keeps the state of the list of presentations, the page opened from it and the promotions of the
 * customer's chain. `show` fills the list and remembers the chain; `open` then leads either to a
 * built page or to the promotions. A page holds object URLs, so it has to be closed through
 * `closePage`.
 */
import { createStore } from 'solid-js/store'
import { hasData } from '../../database/officeData'
import { storedPath } from '../../device/storedFiles'
import { handleRequest } from '../../framework/commands'
import { Lang } from '../../lang/lang'
import { missingPictures, openFile } from '../../shell/devices/documentFiles'
import { createRequests } from '../../ui'
import { accountInHand, chainOf } from '../customers/inHand'
import type { Promotion } from './catalogData'
import { buildPage, type Link, type Page } from './presentationPage'

const PRESENTATIONS = 1
/**
 * Stands in the list among the Ids of stored pages, so it must never equal one of them; `open`
 * tells the plans by it.
 */
const ACTION_PLANS = -1
/**
 * A function, so that the name is translated each time the list is shown and not once on loading.
 */
const actionPlans = () => ({ Id: ACTION_PLANS, name: Lang.trans('Account action plans'), code: '', miscId: '' })
export type Presentation = ReturnType<typeof actionPlans>

/** What there is to show to a customer: pages of the office, and what the customer's chain has promoted. */
export function createPresentations() {
  const [screen, setScreen] = createStore({
    isOpen: false,
    by: undefined as HTMLElement | undefined,
    list: [] as Presentation[],
    title: '',
    page: undefined as Page | undefined,
    /** The kind of promotions on show; 0 while they are closed. */
    promotionType: 0,
    promotions: [] as Promotion[],
  })
  /** Of the customer for whom they were opened; 0 for none. */
  let chain = 0
  const { ask } = createRequests()

  async function show(by?: HTMLElement): Promise<void> {
    const [pages, found] = await ask(() =>
      Promise.all([handleRequest('getImageMap', { type: PRESENTATIONS }), chainOf(accountInHand())]),
    )
    chain = found
    // Without a chain, or without promotion data on the device, the plans are left out.
    const all = chain && hasData('cItemPromoCal') ? [...pages, actionPlans()] : pages
    setScreen({ isOpen: true, by, list: all.toSorted((a, b) => a.name.localeCompare(b.name)) })
  }

  async function showPromotions(promotionType: number): Promise<void> {
    // Empties the promotions first, so that those of another kind aren't shown under the new one
    // while the request runs.
    setScreen({ promotionType, promotions: [] })
    setScreen({
      promotions: await ask(() => handleRequest('getItemPromoData', { cAccountId: chain, type: promotionType })),
    })
  }

  async function open({ Id, name, miscId }: Presentation): Promise<void> {
    setScreen({ isOpen: false })
    if (Id === ACTION_PLANS) return showPromotions(1)
    const page = await ask(() => buildPage(miscId))
    // The customer looks on from here.
    if (page.missing.length) await missingPictures(page.missing)
    // Set only after the message about missing pictures has been awaited.
    setScreen({ title: name, page })
  }

  function closePage(): void {
    // An object URL keeps its picture in memory until it is revoked, and the addresses are known
    // only while the page is still in the store.
    for (const address of screen.page?.addresses ?? []) URL.revokeObjectURL(address)
    setScreen({ page: undefined })
  }

  return {
    screen,
    show,
    open,
    closePage,
    showPromotions,
    close: (): void => setScreen({ isOpen: false }),
    closePromotions: (): void => setScreen({ promotionType: 0 }),
    OpenMapLink: ({ nameFile, title }: Link): Promise<void> => openFile(storedPath('document', nameFile), title),
  }
}

export type PresentationsModel = ReturnType<typeof createPresentations>
