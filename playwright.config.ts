import { defineConfig } from '@playwright/test'

export default defineConfig({
  testDir: 'e2e',
  timeout: 120_000,
  expect: { timeout: 15_000 },
  workers: process.env.CI ? 3 : 4,
  fullyParallel: true,
  // Reported as flaky, so that it is seen.
  retries: process.env.CI ? 1 : 0,
  forbidOnly: Boolean(process.env.CI),
  reporter: process.env.PLAYWRIGHT_JSON_OUTPUT_NAME ? [['list'], ['json']] : 'list',
  use: {
    browserName: 'chromium',
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: process.env.QUIMBO_BROWSER,
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
  },
})
