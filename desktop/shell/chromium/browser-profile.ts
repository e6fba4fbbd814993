import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";

/** A browser ends about two seconds after the program that drove it. */
const LONGEST_WAIT_MS = 8000;
const RETRY_MS = 50;

const FIRST_PREFERENCES = {
  // The system's frame, which can be taken off.
  browser: { custom_chrome_frame: false },
  credentials_enable_service: false,
  translate: { enabled: false },
};

/** Only for the running copy of the program: makes sure that no other browser works in the folder. */
export async function prepareProfile(folder: string): Promise<void> {
  const preferences = join(folder, "Default", "Preferences");
  if (!existsSync(preferences)) {
    mkdirSync(join(folder, "Default"), { recursive: true });
    writeFileSync(preferences, JSON.stringify(FIRST_PREFERENCES));
  }
  await waitForFormerBrowser(folder);
  // What a killed browser leaves: a lock that was written under another host name would keep the next from starting.
  for (const name of ["SingletonLock", "SingletonSocket", "SingletonCookie", "DevToolsActivePort"])
    rmSync(join(folder, name), { force: true });
}

async function waitForFormerBrowser(folder: string): Promise<void> {
  const deadline = Date.now() + LONGEST_WAIT_MS;
  while (isInUse(folder) && Date.now() < deadline) await delay(RETRY_MS);
}

function isInUse(folder: string): boolean {
  try {
    const [, host, processId] = /^(.*)-(\d+)$/.exec(readlinkSync(join(folder, "SingletonLock"))) ?? [];
    if (host !== hostname() || processId === undefined) return false;
    // Another program may have got the number since.
    if (process.platform === "linux") return readFileSync(`/proc/${processId}/cmdline`, "utf8").includes(folder);
    return process.kill(Number(processId), 0);
  } catch {
    return false;
  }
}
