import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import type { BrowserConfigOptions } from "vitest/node";

import { findChromium } from "./scripts/find-chromium.mjs";

const executablePath = findChromium() ?? "chromium";

const browser: BrowserConfigOptions = {
  enabled: true,
  headless: true,
  screenshotFailures: false,
  provider: playwright({
    launchOptions: {
      executablePath,
      args: [
        "--disable-background-networking",
        "--disable-component-update",
        "--disable-sync",
        "--no-first-run",
        "--disable-quic",
      ],
    },
  }),
  instances: [{ browser: "chromium" }],
};

export default defineConfig({
  optimizeDeps: { exclude: ["@salusoft89/planegcs"] },
  test: {
    // Each test file gets a module graph of its own. A shared one is faster, but what one file leaves in a registry
    // then fails another, depending on which thread they happen to meet in.
    pool: "threads",
    // Loading the CAD library takes half a second, and many times that on a busy machine.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    setupFiles: ["test/support/patience.ts"],
    experimental: { fsModuleCache: true },
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          environment: "node",
          setupFiles: ["test/support/kernel/fail-at-kernel-bugs.ts"],
          include: ["{renderer/src,desktop,test}/**/*.test.ts"],
          exclude: ["**/*.browser.test.ts", "test/desktop/**", "test/agents/**"],
        },
      },
      // With programs that have to be installed first.
      {
        extends: true,
        test: {
          name: "agents",
          environment: "node",
          include: ["test/agents/*.test.ts"],
          globalSetup: ["test/desktop/build-app.ts"],
        },
      },
      {
        extends: true,
        test: {
          name: "desktop",
          environment: "node",
          include: ["test/desktop/**/*.test.ts"],
          testTimeout: 120_000,
          globalSetup: ["test/desktop/build-app.ts"],
        },
      },
      {
        extends: true,
        test: {
          name: "pictures",
          environment: "node",
          include: ["test/pictures/*.ts"],
          globalSetup: ["test/desktop/build-app.ts"],
        },
      },
      {
        extends: true,
        test: {
          name: "ui",
          environment: "happy-dom",
          include: ["renderer/src/**/*.test.tsx"],
          exclude: ["**/*.browser.test.tsx"],
        },
      },
      {
        extends: true,
        optimizeDeps: {
          // What a worker alone imports would otherwise be found in the middle of a run, which reloads the page.
          entries: ["renderer/src/**/*.worker.ts"],
          // They find their WebAssembly files beside them, so they are served as they are.
          exclude: ["manifold-3d", "opencascade.js", "replicad-opencascadejs"],
        },
        test: {
          name: "browser",
          include: ["renderer/src/**/*.browser.test.{ts,tsx}"],
          browser,
        },
      },
      {
        extends: true,
        test: {
          name: "desktop-bench",
          environment: "node",
          include: ["test/desktop/**/*.bench.ts"],
          globalSetup: ["test/desktop/build-app.ts"],
          fileParallelism: false,
          testTimeout: 120_000,
        },
      },
      {
        extends: true,
        test: {
          name: "bench",
          environment: "node",
          include: ["{renderer/src,desktop}/**/*.bench.ts"],
          exclude: ["**/*.browser.bench.ts"],
          fileParallelism: false,
          testTimeout: 120_000,
        },
      },
      {
        extends: true,
        test: {
          name: "browser-bench",
          include: ["renderer/src/**/*.browser.bench.ts"],
          fileParallelism: false,
          testTimeout: 600_000,
          browser,
        },
      },
    ],
  },
});
