/*
 * Holds the names, sign-in hints and order of the agents for the interface. Records keyed by
 * AgentProvider make the type checker ask for an entry when an agent is added, but PROVIDER_ORDER
 * is a plain list that gets no such check.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

export const PROVIDER_PRODUCT_NAMES: Readonly<Record<AgentProvider, string>> = {
  claude: "Claude Code",
  codex: "Codex",
  opencode: "OpenCode",
};

export const PROVIDER_SHORT_NAMES: Readonly<Record<AgentProvider, string>> = {
  claude: "Claude",
  codex: "Codex",
  opencode: "OpenCode",
};

export const SIGN_IN_HINTS: Readonly<Record<AgentProvider, string>> = {
  claude: "Run “claude auth login” in a terminal (or set ANTHROPIC_API_KEY).",
  codex: "Run “codex login” in a terminal (or “codex login --with-api-key”).",
  opencode: "Run “opencode auth login” in a terminal.",
};

/** In which the user interface lists them. */
export const PROVIDER_ORDER: readonly AgentProvider[] = ["claude", "codex", "opencode"];

export const providerProductName = (provider: AgentProvider): string => PROVIDER_PRODUCT_NAMES[provider];
