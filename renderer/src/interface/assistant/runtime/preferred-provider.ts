/*
 * Keeps the user's preferred agent in the storage of the device. "auto" is expressed by having no
 * entry, so a missing value and one that is no known provider both read as "auto".
 */
import { isAgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { deviceStorage } from "#store/device-storage.ts";

import type { PreferredProvider } from "./assistant-state.ts";

const PREFERRED_PROVIDER_KEY = "orvk.assistant.preferredProvider";

/** The agent that the user wants on this device whenever it is there. */
export function readPreferredProvider(): PreferredProvider {
  const stored = deviceStorage.read(PREFERRED_PROVIDER_KEY);
  return isAgentProvider(stored) ? stored : "auto";
}

export function writePreferredProvider(provider: PreferredProvider): void {
  if (provider === "auto") deviceStorage.remove(PREFERRED_PROVIDER_KEY);
  else deviceStorage.write(PREFERRED_PROVIDER_KEY, provider);
}
