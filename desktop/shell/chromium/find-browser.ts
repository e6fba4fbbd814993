import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";

import { findChromium } from "../../../scripts/find-chromium.mjs";

const PROGRAM_NAMES = new Set(["chrome", "chromium", "chrome.exe", "msedge.exe"]);

/** The browser that the build brings along in that folder, else an installed one. */
export function findBrowser(ownFolder: string): string | undefined {
  const own = existsSync(ownFolder) ? readdirSync(ownFolder).find((name) => PROGRAM_NAMES.has(name)) : undefined;
  return own === undefined ? findChromium() : join(ownFolder, own);
}
