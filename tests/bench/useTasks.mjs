import { middle } from './middle.mjs'
import { untilShown, untilThere } from './until.mjs'

/** How soon the list of all tasks stands, and what is looked for in it. */
export async function useTasks(page) {
  const lists = []
  for (let time = 0; time < 5; time++) {
    lists.push(await untilThere(page, '#menuTasks', '#TaskList .listRow'))
    if (time < 4) await page.locator('#backButton').click()
  }
  await page.locator('#taskField').selectOption('name')
  const searches = []
  for (const text of ['cooler', 'display', 'goods', 'invoice', 'cooler']) {
    searches.push(await untilShown(page, '#Tasks .page > .body', '#txtTskFilterBy', text))
  }
  await page.locator('#backButton').click()
  return { list: middle(lists), search: middle(searches) }
}
