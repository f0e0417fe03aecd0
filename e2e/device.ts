import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, test as base, type ConsoleMessage, expect, type Page } from '@playwright/test'
import { type Cloud, startCloud } from '../cloud/server'

const sizes = {
  phone: { viewport: { width: 412, height: 915 }, hasTouch: true },
  smallPhone: { viewport: { width: 360, height: 740 }, hasTouch: true },
  wide: { viewport: { width: 1440, height: 900 } },
}

interface Options {
  size?: keyof typeof sizes
  dark?: boolean
  /** The journey breaks something, and the app may complain. */
  mayComplain?: boolean
  /** The film that its camera sees: `filmBarcode`. Without one the device has no camera. */
  camera?: string
}

/** Opens the app as on a device of its own: its own database, its own sign-in. */
export type OpenDevice = (options?: Options) => Promise<Page>

/** The folder of the built app. `npm test` builds one for each run. */
const app = process.env.QUIMBO_APP ?? join(__dirname, '../dist/web')

/** `device()` opens the built app; all devices of a test share one local cloud with nothing in it at first. */
export const test = base.extend<{ device: OpenDevice; cloud: Cloud }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures it needs from the pattern
  cloud: async ({}, use) => {
    if (!existsSync(join(app, 'index.html'))) {
      throw new Error(
        'There is no app to test yet. `npm test -- opening` builds one, and runs e2e/opening.spec.ts.',
      )
    }
    const cloud = await startCloud({ port: 0, app })
    await use(cloud)
    await cloud.close()
  },
  device: async ({ browser, cloud, launchOptions }, use) => {
    const complaints: string[] = []
    const devices: Page[] = []
    const filming: Browser[] = []
    /** Starts another browser for a device with a camera: the film that cameras see is a setting of the whole browser. */
    const openFilming = async (film: string) => {
      const flags = ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`]
      const args = [...(launchOptions.args ?? []), ...flags]
      filming.push(await browser.browserType().launch({ ...launchOptions, args }))
      return filming.at(-1)!
    }
    await use(async ({ size = 'phone', dark = false, mayComplain = false, camera } = {}) => {
      const context = await (camera ? await openFilming(camera) : browser).newContext({
        permissions: camera ? ['camera'] : [],
        ...sizes[size],
        locale: 'es-MX',
        timezoneId: 'America/Mexico_City',
        colorScheme: dark ? 'dark' : 'light',
      })
      context.on('weberror', (error) => complaints.push(String(error.error().stack)))
      context.on('console', (message) => {
        if (message.type() === 'error' && !mayComplain && !isNetwork(message)) complaints.push(message.text())
      })
      context.setDefaultTimeout(30_000)
      const page = await context.newPage()
      devices.push(page)
      await page.goto(`http://localhost:${cloud.port}/`)
      return page
    })
    for (const page of devices) await page.context().close()
    for (const browser of filming) await browser.close()
    expect(complaints, 'errors in the console').toEqual([])
  },
})

/** What the browser and the Firebase SDK say of a lost network, and of a sign-in token that is too old. */
const isNetwork = (message: ConsoleMessage) =>
  /net::ERR_|Could not reach Cloud Firestore backend/.test(message.text()) ||
  (message.text().includes('status of 400') && message.location().url.includes('accounts:lookup'))

export { expect } from '@playwright/test'

/**
 * Whether an address belongs to the cloud. The app itself comes from `localhost`, also without network, as if it were
 * installed.
 */
const isCloud = ({ hostname }: URL) => hostname !== 'localhost'

/** From now on nothing of the cloud reaches a device, as on a phone with a lost network. */
export async function cutOff(page: Page) {
  await page.context().route(isCloud, (route) => route.abort('internetdisconnected'))
  // Ends the connections that are open.
  await page.context().setOffline(true)
  await page.context().setOffline(false)
}

export const reconnect = (page: Page) => page.context().unroute(isCloud)
