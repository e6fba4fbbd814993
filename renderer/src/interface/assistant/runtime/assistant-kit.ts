/*
 * Supplies the runtime with its ways to find agents, start them and redact their text, with one
 * fixed scope for every session.
 */
import type { SessionScope } from "#interface/host/assistant-bridge.ts";

import { redactLongText } from "../events/redact-text.ts";
import { discoverHarnesses, findHarnessProvider } from "../providers/harness-providers.ts";

import type { AssistantKit } from "./assistant-runtime.ts";

/** What the host may let an agent do. */
const SCOPE: SessionScope = {
  workspaceCapabilityId: "korvath-open-project",
  filesystem: "readOnly",
  network: "providerOnly",
  destructiveCommands: "productApprovalRequired",
};

export const ASSISTANT_KIT: AssistantKit = {
  discover: discoverHarnesses,
  // The identity's provider picks the implementation, so callers never name one and can't widen
  // the scope.
  create: (identity, transport) => findHarnessProvider(identity.provider).create({ identity, transport, scope: SCOPE }),
  redact: redactLongText,
};
