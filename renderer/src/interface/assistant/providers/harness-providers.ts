/*
 * Builds one provider object for each known agent, through which callers find its program on the
 * host and open sessions with it. Discovery sends one request to the host, then maps the answer to
 * a state: available with a frozen identity, or one of the failure states with a detail to show.
 * Wrong answers become states, while a rejected request rejects the promise. As discoverHarnesses
 * uses Promise.all, one such rejection fails the whole search.
 */
import { AGENT_PROVIDERS, ADAPTER_VERSION, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { HostTransport } from "#interface/host/assistant-bridge.ts";

import { redactText } from "../events/redact-text.ts";
import type { HarnessDiscovery } from "../runtime/assistant-state.ts";

import { AgentSessionAdapter, type AdapterOptions } from "./agent-session-adapter.ts";
import { checkHarnessIdentity, readHarnessIdentity } from "./harness-identity.ts";
import { PROVIDER_SHORT_NAMES } from "./provider-names.ts";
import { firstText } from "./provider-record.ts";

const DISCOVERY_TIMEOUT_MS = 2000;
const DISCOVERY_MAX_OUTPUT_BYTES = 64 * 1024;

export interface HarnessProvider {
  readonly provider: AgentProvider;
  readonly displayName: string;
  readonly adapterVersion: string;
  discover(transport: HostTransport): Promise<HarnessDiscovery>;
  create(options: AdapterOptions): AgentSessionAdapter;
}

/** The agents that the assistant can work with. */
export const HARNESS_PROVIDERS: readonly HarnessProvider[] = AGENT_PROVIDERS.map((provider) => ({
  provider,
  displayName: PROVIDER_SHORT_NAMES[provider],
  adapterVersion: ADAPTER_VERSION,
  discover: async (transport) => discoverHarness(provider, transport),
  create: (options) => new AgentSessionAdapter(provider, options),
}));

/**
 * Throws for an unknown agent, so callers needn't handle undefined.
 */
export function findHarnessProvider(provider: AgentProvider): HarnessProvider {
  const found = HARNESS_PROVIDERS.find((candidate) => candidate.provider === provider);
  if (!found) throw new Error(`Unknown agent "${provider}"`);
  return found;
}

/** Asks the host for all of them at once. */
export const discoverHarnesses = async (transport: HostTransport): Promise<readonly HarnessDiscovery[]> =>
  Promise.all(HARNESS_PROVIDERS.map(async (provider) => provider.discover(transport)));

async function discoverHarness(provider: AgentProvider, transport: HostTransport): Promise<HarnessDiscovery> {
  // The agent's id doubles as the name of its executable, so "codex" is looked for as codex.
  const answer = await transport.request({
    kind: "discover",
    provider,
    executableNames: [provider],
    versionArgs: ["--version"],
    timeoutMs: DISCOVERY_TIMEOUT_MS,
    maxOutputBytes: DISCOVERY_MAX_OUTPUT_BYTES,
  });
  if (answer.kind === "discovered") {
    const identity = readHarnessIdentity(answer.identity);
    const problem = checkHarnessIdentity(identity, provider);
    // An identity of the right form can still have a problem, such as another adapter version;
    // both must be in order. A null identity has a problem in each case, so the empty detail below
    // only satisfies the types.
    if (identity && problem === undefined) return { state: "available", identity };
    return { state: "incompatible", provider, detail: problem ?? "" };
  }
  if (answer.kind === "notConfigured" || answer.kind === "missing" || answer.kind === "incompatible") {
    // firstText makes an empty string of anything that isn't text, and an empty version is then
    // left out of the result.
    const version = firstText(answer.version);
    // The detail is the host's free text, so it is redacted before it enters the state.
    const detail = redactText(firstText(answer.detail));
    return { state: answer.kind, provider, detail, ...(version && { version }) };
  }
  return { state: "incompatible", provider, detail: "Unexpected discovery response." };
}
