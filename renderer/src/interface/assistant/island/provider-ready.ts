import type { AssistantState } from "../runtime/assistant-state.ts";

/** Whether a message can be sent: the chosen agent is on this computer. */
export const isProviderReady = ({ provider, discoveries }: AssistantState): boolean =>
  discoveries.some((discovery) => discovery.state === "available" && discovery.identity.provider === provider);
