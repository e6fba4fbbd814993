import { getHost } from "#interface/host/get-host.ts";

/** Whether this window can reach agents, or could once it is paired. */
export function hasAssistant(): boolean {
  const { assistant, assistantBridge } = getHost();
  return Boolean(assistant ?? assistantBridge);
}
