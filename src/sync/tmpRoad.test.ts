import { it } from 'vitest'
import { mkdtempSync } from 'node:fs'
import { chromium } from 'playwright'
import { startOffice } from '../../backoffice/server'
it('road', async () => {
  const office = await startOffice({ port: 4793, company: 'large', dataFile: mkdtempSync('/tmp/off') + '/o.db', appFolder: '/tmp/sync-app' })
  const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
  const page = await browser.newPage({ viewport: { width: 1000, height: 800 } })
  page.on('console', (m) => console.log('console', m.text()))
  page.on('pageerror', (m) => console.log('pageerror', m.message))
  try {
    await page.goto(office.url)
    await page.waitForTimeout(2500)
    for (let i = 0; i < 8; i++) {
      const names = await page.getByRole('button').allInnerTexts()
      console.log(i, JSON.stringify(names))
      const demo = page.getByRole('button', { name: /Use Demo/i })
      const next = page.getByRole('button', { name: /^(Next|Finish|Done|Continue|Start)$/i })
      if (await demo.isVisible().catch(() => false)) await demo.click()
      else if (await next.first().isVisible().catch(() => false)) await next.first().click()
      else break
      await page.waitForTimeout(2300)
    }
    await page.screenshot({ path: '/tmp/s1.png' })
    console.log((await page.locator('body').innerText()).slice(0, 800))
    const pw = page.locator('input[type=password]').first()
    if (await pw.isVisible()) { await pw.fill('1234'); await pw.press('Enter') }
    await page.waitForTimeout(2500)
    await page.screenshot({ path: '/tmp/s2.png' })
    const t = Date.now()
    const start = page.locator('#btnStartSync')
    await start.click()
    await page.waitForTimeout(1500)
    await page.screenshot({ path: '/tmp/s3.png' })
    await page.getByText(/Finished Synchronization|Error during/).first().waitFor({ timeout: 60000 })
    console.log('sync took', Date.now() - t)
    await page.screenshot({ path: '/tmp/s4.png' })
  } catch (e) { console.log(String(e)); await page.screenshot({ path: '/tmp/s9.png' }) }
  await browser.close()
  await office.stop()
}, 120000)
