import { getHost } from "#interface/host/get-host.ts";
import type { Command } from "#store/commands/command.ts";
import { notify } from "#store/notices.ts";

import { automationEndpointStore } from "./endpoint-store.ts";

async function switchAccess(): Promise<void> {
  const endpoint = automationEndpointStore.getState();
  await endpoint.setEnabled(!endpoint.enabled);
  const { enabled, error } = automationEndpointStore.getState();
  if (error !== null) notify(`Agent access is still ${enabled ? "on" : "off"}: ${error}`, "warning");
}

/** Lets other programs on this computer use the window's agent API, or no longer. */
export const agentAccessCommands: readonly Command[] = [
  {
    id: "file.agentAccess",
    label: "Agent Access (Local)",
    group: "file",
    separatorBefore: true,
    // The user can also turn it off while an agent is editing the document.
    effect: "view",
    keywords: ["agent", "automation", "python", "api", "ai", "script", "endpoint"],
    checked: () => automationEndpointStore.getState().enabled,
    availability() {
      const { available, enabled } = automationEndpointStore.getState();
      return available
        ? { enabled: true, recommended: enabled }
        : { enabled: false, reason: getHost().unavailableReason("automation") };
    },
    run: () => void switchAccess(),
  },
];
