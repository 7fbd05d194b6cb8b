import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.ts'
import viteConfig from './vite.config.ts'

const launchOptions = {
  executablePath: findChromium(),
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
}

/** Long timeouts and a retry, since the machine may be busy. */
const patience = { testTimeout: 60_000, hookTimeout: 60_000, retry: 1, expect: { poll: { timeout: 10_000 } } }

const journeys = {
  // Each file starts its own browser: more at once would only slow each other down.
  sequence: { groupOrder: 1 },
  maxWorkers: '50%',
  include: ['tests/**/*.test.ts'],
  exclude: ['**/*.browser.test.ts'],
  maxConcurrency: 8,
}

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      ...patience,
      // Mocks count their calls from zero, also in a retry.
      clearMocks: true,
      projects: [
        {
          extends: true,
          test: {
            name: 'node',
            include: ['{src,demo}/**/*.test.ts'],
            exclude: ['**/*.browser.test.ts'],
            setupFiles: ['tests/patience.ts', 'tests/node.ts'],
            server: { deps: { inline: ['vant'] } },
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['{src,tests}/**/*.browser.test.ts'],
            setupFiles: ['tests/patience.ts', 'tests/browser.ts'],
            browser: {
              enabled: true,
              connectTimeout: 300_000,
              headless: true,
              screenshotFailures: false,
              viewport: { width: 390, height: 844 },
              // No animations that tests would have to wait for.
              provider: playwright({
                launchOptions,
                contextOptions: { reducedMotion: 'reduce' },
                // Waiting longer for a missing element wouldn't help.
                actionTimeout: 15_000,
              }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
        { extends: true, test: { ...journeys, name: 'journeys', globalSetup: 'tests/build.ts' } },
        {
          // Repeats some journeys with a server that writes numbers as texts.
          extends: true,
          test: {
            ...journeys,
            name: 'texts',
            include: ['tests/{approvals,order,stock}.test.ts'],
            env: { DEMO_TEXTS: '1' },
          },
        },
      ],
    },
  }),
)
