import type { Command } from "#store/commands/command.ts";

import { getHost } from "../../host/get-host.ts";

import { automationEndpointStore } from "./endpoint-store.ts";

/** Lets other programs on this computer use the window's agent API, or no longer. */
export const agentAccessCommands: readonly Command[] = [
  {
    id: "file.agentAccess",
    label: "Agent Access (Local)",
    group: "file",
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
    run() {
      const endpoint = automationEndpointStore.getState();
      void endpoint.setEnabled(!endpoint.enabled);
    },
  },
];
