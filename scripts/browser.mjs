import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

function onPath() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))
}

/** The Chrome or Chromium to test with: from the setting, found on this machine, or Playwright's own. */
export const findBrowser = () =>
  [process.env.QUIMBO_BROWSER, onPath(), chromium.executablePath()].find((file) => file && existsSync(file))

/** Installs a browser where the machine has none: the system's own package, else Playwright's download. */
export function installBrowser() {
  console.log('Installing a browser…')
  const run = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0
  if (process.getuid?.() === 0 && run('apt-get', 'update')) run('apt-get', 'install', '-y', 'chromium')
  if (!findBrowser()) spawnSync('npx', ['playwright', 'install', 'chromium'], { stdio: 'inherit' })
  return findBrowser()
}
