import { existsSync } from "node:fs";
import { rm } from "node:fs/promises";
import { setTimeout as delay } from "node:timers/promises";

/** Programs that were ended, browsers and agents among them, go on writing for some seconds. */
export async function removeFolder(folder: string): Promise<void> {
  while (existsSync(folder)) {
    // oxlint-disable-next-line no-await-in-loop -- until nobody writes there any more
    await rm(folder, { recursive: true, force: true }).catch(() => delay(100));
  }
}
