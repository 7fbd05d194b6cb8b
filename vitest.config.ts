import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.ts'
import viteConfig from './vite.config.ts'

const launchOptions = {
  executablePath: findChromium(),
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
}

/** On a busy machine things come late; those that never come fail all the same. */
const patience = { expect: { poll: { timeout: 10_000 } } }

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      projects: [
        {
          extends: true,
          test: {
            name: 'node',
            include: ['{src,demo}/**/*.test.ts'],
            exclude: ['**/*.browser.test.ts'],
            setupFiles: 'tests/node.ts',
            server: { deps: { inline: ['vant'] } },
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['src/**/*.browser.test.ts'],
            setupFiles: 'tests/browser.ts',
            testTimeout: 30_000,
            ...patience,
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              viewport: { width: 390, height: 844 },
              // Nothing moves that a test would have to wait for.
              provider: playwright({ launchOptions, contextOptions: { reducedMotion: 'reduce' } }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'journeys',
            globalSetup: 'tests/build.ts',
            include: ['tests/**/*.test.ts'],
            testTimeout: 60_000,
            ...patience,
            maxConcurrency: 8,
            hookTimeout: 60_000,
          },
        },
      ],
    },
  }),
)
