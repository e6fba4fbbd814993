import { spawn } from "node:child_process";
import { Duplex } from "node:stream";

import { DebuggingPipe } from "./debugging-pipe.ts";

const FLAGS = [
  "--remote-debugging-pipe",
  "--class=korvath",
  // The page is the program: nothing around it, nothing behind its back.
  "--disable-background-networking",
  "--disable-breakpad",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-extensions",
  "--disable-features=Translate,MediaRouter,OptimizationHints,GlobalMediaControls",
  "--disable-sync",
  "--hide-crash-restore-bubble",
  "--no-default-browser-check",
  "--no-first-run",
  "--no-pings",
  "--noerrdialogs",
  "--password-store=basic",
  "--use-mock-keychain",
  // Otherwise a warning about the rule that leads to the page's server lies across the window.
  "--test-type",
  // A model goes on being computed while another window is in front.
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  "--disable-renderer-backgrounding",
  // The 3D view also works without a graphics card.
  "--enable-unsafe-swiftshader",
  // After a picture that was too much for the driver, the view gets its graphics back.
  "--disable-domain-blocking-for-3d-apis",
];
const ROOT_FLAGS = ["--no-sandbox"];

/** How much of what the browser said last is kept to explain why it ended. */
const KEPT_OUTPUT = 2000;
const LONGEST_CLOSING_MS = 5000;

export interface BrowserProcess {
  readonly pipe: DebuggingPipe;
  readonly id: number;
  /** Resolves with what ended it, such as "SIGKILL"; null when it was closed. */
  readonly ended: Promise<string | null>;
  readonly close: () => Promise<void>;
  /** The last of what the browser said, to explain a failure. */
  readonly lastWords: () => string;
}

export function startBrowser(program: string, flags: readonly string[]): BrowserProcess {
  const child = spawn(program, [...FLAGS, ...(process.getuid?.() === 0 ? ROOT_FLAGS : []), ...flags], {
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
    // Ctrl+C in a terminal is for the program, which asks the page first.
    detached: process.platform !== "win32",
  });
  const [, , , input, output] = child.stdio;
  if (!(input instanceof Duplex) || !(output instanceof Duplex)) throw new Error(`Could not start ${program}`);

  let said = "";
  child.stderr?.setEncoding("utf8").on("data", (text: string) => {
    said = (said + text).slice(-KEPT_OUTPUT);
  });
  const ended = new Promise<string | null>((resolve) => {
    child.once("close", (status, signal) => resolve(status === 0 ? null : (signal ?? `status ${status}`)));
    child.once("error", (error) => {
      said = error.message;
      resolve(error.message);
    });
  });
  const pipe = new DebuggingPipe(input, output);
  return {
    pipe,
    id: child.pid ?? 0,
    ended,
    async close() {
      const timer = setTimeout(() => child.kill("SIGKILL"), LONGEST_CLOSING_MS);
      // It has no time to answer.
      pipe.send("Browser.close", {}).catch(() => {});
      await ended;
      clearTimeout(timer);
    },
    lastWords: () => said,
  };
}
