import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { deviceStorage } from "#store/device-storage.ts";

import type { RecoveryCopy } from "./desktop-bridge.ts";
import type { Host } from "./host.ts";

const RECOVERY_KEY = "vovarovad-korvath:recovery";

/** Keeps the copy in the page's own storage. */
export const browserRecovery: Host["recovery"] = {
  read: async () => parseCopy(deviceStorage.read(RECOVERY_KEY)),
  async write(text) {
    const copy: RecoveryCopy = { text, when: new Date().toISOString() };
    deviceStorage.write(RECOVERY_KEY, JSON.stringify(copy));
  },
  async clear() {
    try {
      localStorage.removeItem(RECOVERY_KEY);
    } catch {
      // Where nothing can be stored there is nothing to remove.
    }
  },
};

function parseCopy(stored: string | null): RecoveryCopy | null {
  try {
    const copy: unknown = JSON.parse(stored ?? "null");
    if (!isRecord(copy)) return null;
    const { text, when } = copy;
    return isString(text) && isString(when) ? { text, when } : null;
  } catch {
    return null;
  }
}
