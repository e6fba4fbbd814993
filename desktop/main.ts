/*
 * Starts the desktop program: it works out from its surroundings how to run, then either shows the
 * page in a window of an installed browser, or serves it and prints the address to open. Both ways
 * share the constants of this module, which have to be set before the branch calls the functions
 * declared below it. For a window, the instance lock comes before the slicers, the automation, the
 * assistant and the updater are created. These are then tied to the window's events and to
 * quitting, and their handlers are merged for the page.
 */
import { existsSync } from "node:fs";
import { join, resolve } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import { version } from "../package.json";

import { createAssistant } from "./assistant/assistant-calls.ts";
import { createAutomation } from "./automation/automation-calls.ts";
import type { BridgeHandlers } from "./contract/bridge-kinds.ts";
import { makeDataFolder } from "./files/data-folder.ts";
import { createFileServices } from "./files/file-services.ts";
import { createProtocolLog } from "./log/protocol-log.ts";
import { BROWSER_POLICY, DOCUMENT_POLICY } from "./page-files/content-policy.ts";
import { developmentPage } from "./page-files/development-page.ts";
import { pageFolder } from "./page-files/page-folder.ts";
import { createChromiumShell } from "./shell/chromium/chromium-shell.ts";
import { findBrowser } from "./shell/chromium/find-browser.ts";
import type { ProgramStart } from "./shell/desktop-shell.ts";
import { serveBrowsers } from "./shell/serve-browsers.ts";
import { createSlicerServices } from "./slicers/slicer-calls.ts";
import { startUpdater } from "./updates/updater.ts";
import { createLaunchFile, launchProblem, projectPathOf } from "./window/launch-file.ts";
import { createMainWindow } from "./window/main-window.ts";

/** Also names the folder with the user's data, so it does without the colon of the product's name. */
const APP_NAME = "VovaroVAD Korvath";
/**
 * The page's own policy in `content-policy.ts` spells out this port as well, so the two have to
 * change together.
 */
const DEVELOPMENT_PORT = 5175;

const { env } = process;
const buildFolder = join(import.meta.dirname, "..");
/**
 * With this file present, the variables for headless runs, the debugging port and the assistant's
 * developer paths are ignored.
 */
const isInstalled = existsSync(join(buildFolder, "build.json"));
/** Only beside its source, where `npm run dev` serves the page: a build that was copied elsewhere brings its own. */
const hasSource = existsSync(join(buildFolder, "..", "vite.config.ts"));
const isDevelopment = hasSource && !isInstalled && env["KORVATH_FORCE_PRODUCTION"] !== "1";
const isHeadless = !isInstalled && env["KORVATH_HEADLESS"] === "1";
/**
 * Elsewhere than on Linux a screen is taken for granted. An empty variable counts as none.
 */
const hasScreen = process.platform !== "linux" || Boolean(env["DISPLAY"]) || Boolean(env["WAYLAND_DISPLAY"]);

const browser = findBrowser(join(buildFolder, "browser"));
/**
 * Undefined for either of two reasons, no screen or no browser; a headless run needs only the
 * browser.
 */
const windowBrowser = hasScreen || isHeadless ? browser : undefined;
const start = { args: process.argv.slice(2), folder: process.cwd() };
const dataFolder = makeDataFolder(APP_NAME);
const sourceLogger = createProtocolLog(dataFolder);
const log = sourceLogger("main");
const page = isDevelopment
  ? developmentPage(DEVELOPMENT_PORT, log.warn)
  : pageFolder(join(buildFolder, "renderer"), windowBrowser === undefined ? BROWSER_POLICY : DOCUMENT_POLICY);

// A terminal that has gone is no reason to end, and neither is a mistake in one of the services.
process.stdout.on("error", () => {});
// Each stream needs its own listener, since Node.js throws an error event that nobody handles. The
// log also writes here when its file fails.
process.stderr.on("error", () => {});

if (windowBrowser !== undefined) {
  await runInWindow(windowBrowser);
} else {
  const reason = hasScreen ? "No Chromium, Chrome or Edge is installed" : "There is no screen for a window";
  // A launch file with a problem is logged and left out, and the page is served all the same.
  const project = checkLaunchFile(start) ? projectPathOf(start) : null;
  console.log(`${reason}: open ${await serveBrowsers(page, project)} in a browser.`);
}

/**
 * Logs the problem itself, so a caller that goes on regardless, as the window does, may ignore the
 * result.
 */
function checkLaunchFile(given: ProgramStart): boolean {
  const problem = launchProblem(given);
  if (problem !== null) log.error(problem);
  return problem === null;
}

async function runInWindow(browserProgram: string): Promise<void> {
  const shell = createChromiumShell({
    dataFolder,
    appVersion: version,
    start,
    browser: browserProgram,
    inPageScript: join(import.meta.dirname, "in-page.js"),
    isHeadless,
    debuggingPort: isInstalled ? undefined : env["KORVATH_DEBUG_PORT"],
    opensDevTools: isDevelopment && !isHeadless,
  });
  const window = createMainWindow(shell, log);
  const files = createFileServices(shell);
  const launchFile = createLaunchFile(start, files.readProject, window.notify);
  checkLaunchFile(start);
  try {
    // Runs for a later start of the program: this instance shows its window and opens what that
    // one was given.
    const isFirst = await shell.takeInstanceLock((laterStart) => {
      void window.show();
      void launchFile.open(laterStart);
    });
    // Nothing below has happened yet, so a second instance leaves without a start line in the log
    // and without an updater.
    if (!isFirst) return;
  } catch (error) {
    log.error(errorText(error));
    process.exit(1);
  }

  const system = `${process.platform} ${process.arch}, Node.js ${process.versions.node}`;
  log.info(`=== ${APP_NAME} ${version} started (pid ${process.pid}, ${system}) ===`);
  const slicers = createSlicerServices(shell);
  const automation = createAutomation(window.notify);
  // Relative paths count from the folder the program was started in: `trace` from `/tmp` gives
  // `/tmp/trace`. An unset or empty variable gives undefined.
  const developerPath = (name: string): string | undefined => {
    const path = isInstalled ? undefined : env[name];
    return path ? resolve(path) : undefined;
  };
  const assistant = createAssistant(window.notify, dataFolder, {
    mcpServerCommand: process.execPath,
    mcpServerScript: join(import.meta.dirname, "mcp-server.js"),
    testHarness: developerPath("KORVATH_ASSISTANT_TEST_HARNESS"),
    traceDir: developerPath("KORVATH_ASSISTANT_TRACE"),
  });
  const updater = startUpdater({
    version,
    installation: {
      isInstalled,
      platform: process.platform,
      env,
      feedSettings: join(buildFolder, "resources", "app-update.yml"),
    },
    dataFolder,
    log: sourceLogger("updater"),
    notify: window.notify,
    requestClose: () => window.requestClose(),
  });
  window.onCloseRefused(updater.closeRefused);
  window.onPageLoading(assistant.forgetPage);
  window.onPageLoading(automation.forgetPage);
  shell.onQuit(assistant.stop);
  shell.onQuit(automation.stop);
  shell.onQuit(slicers.stop);
  shell.onQuit(files.whenWritten);
  // The exit code is read on quitting, not now, so a window that failed to open is logged as
  // "failed". An uptime of 61.6 seconds is written as 62.
  shell.onQuit(() => {
    log.info(`=== ${process.exitCode ? "failed" : "quit"} after ${Math.round(process.uptime())} s ===`);
  });
  shell.onQuit(updater.installOnQuit);
  // With a listener, Node.js doesn't end the process. Rejections that nobody handles arrive here
  // too, such as those of the calls marked `void`.
  process.on("uncaughtException", (error) => log.error(error.stack));
  // A listener replaces the default of ending at once, which leaves it to the window what becomes
  // of the signal.
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const)
    process.on(signal, () => void window.heedSignal(signal));

  // Where two parts use the same name, the later one silently wins, so names have to be unique
  // among them.
  const handlers: BridgeHandlers = {
    ...window.handlers,
    ...launchFile.handlers,
    ...files.handlers,
    ...slicers.handlers,
    ...automation.handlers,
    ...assistant.handlers,
    ...updater.handlers,
  };
  try {
    await window.open(page, handlers);
  } catch (error) {
    log.error(error);
    // Set before quitting, since the last log line depends on it. Unlike `process.exit`, this lets
    // the quit handlers run.
    process.exitCode = 1;
    await shell.quit();
  }
}
