/** The coding agents that the assistant can run, in the order in which they are looked for. */
export const AGENT_PROVIDERS = ["codex", "claude", "opencode"] as const;
export type AgentProvider = (typeof AGENT_PROVIDERS)[number];

/** Both processes hold to it: an identity made by another version of the program is refused. */
export const ADAPTER_VERSION = "vovarovad-agent-adapter-v1";

const MODEL_ID = /^[A-Za-z0-9][A-Za-z0-9._:/@-]{0,119}$/;
const EFFORT_ID = /^[a-z][a-z-]{0,23}$/;

export const isAgentProvider = (value: unknown): value is AgentProvider =>
  AGENT_PROVIDERS.some((provider) => provider === value);
export const isValidModelId = (value: unknown): value is string => typeof value === "string" && MODEL_ID.test(value);
export const isValidEffortId = (value: unknown): value is string => typeof value === "string" && EFFORT_ID.test(value);
