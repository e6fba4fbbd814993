/*
 * Turns the results of discovery and the sign-in states into rows for display. The rows follow
 * PROVIDER_ORDER, not the order of the discoveries. For each agent its discovery is found, and the
 * row's tone, status and hint come from the sign-in state if the program is available, or from the
 * reason why it isn't.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { HarnessDiscovery, SignInState } from "../runtime/assistant-state.ts";

import { shortVersion } from "./model-labels.ts";
import { PROVIDER_ORDER, providerProductName, SIGN_IN_HINTS } from "./provider-names.ts";

/** How an agent stands: whether it is there, and what is left to do. */
export interface ProviderStatusRow {
  readonly provider: AgentProvider;
  readonly name: string;
  readonly available: boolean;
  /**
   * Shortened for display; null if the host gave none.
   */
  readonly version: string | null;
  readonly tone: "ok" | "warn" | "off";
  readonly status: string;
  /**
   * What the user can do next, or the host's detail; null when nothing is left to do.
   */
  readonly hint: string | null;
}

type Standing = Pick<ProviderStatusRow, "tone" | "status" | "hint">;

/** Without those that nobody has looked for. */
export const harnessStatusRows = (
  discoveries: readonly HarnessDiscovery[],
  auth: ReadonlyMap<AgentProvider, SignInState>,
): readonly ProviderStatusRow[] =>
  PROVIDER_ORDER.flatMap((provider) => {
    const discovery = discoveries.find((found) => discoveredProvider(found) === provider);
    return discovery ? [statusRow(provider, discovery, auth.get(provider))] : [];
  });

/**
 * An available discovery carries its provider inside the identity, the others carry it directly.
 */
const discoveredProvider = (discovery: HarnessDiscovery): AgentProvider =>
  discovery.state === "available" ? discovery.identity.provider : discovery.provider;

function statusRow(
  provider: AgentProvider,
  discovery: HarnessDiscovery,
  signIn: SignInState | undefined,
): ProviderStatusRow {
  const name = providerProductName(provider);
  const isAvailable = discovery.state === "available";
  const version = shortVersion(isAvailable ? discovery.identity.version : discovery.version);
  const standing = isAvailable ? signInStanding(provider, signIn) : missingStanding(name, discovery);
  return { provider, name, available: isAvailable, version, ...standing };
}

function signInStanding(provider: AgentProvider, signIn: SignInState | undefined): Standing {
  // Only an explicit false warns. While the sign-in state is unknown, the row just says "found",
  // so nobody is told to sign in without need.
  if (signIn?.signedIn === false) {
    return { tone: "warn", status: "installed, not signed in", hint: SIGN_IN_HINTS[provider] };
  }
  if (!signIn?.signedIn) return { tone: "ok", status: "found", hint: null };
  return { tone: "ok", status: signIn.method ? `signed in (${signIn.method})` : "signed in", hint: null };
}

function missingStanding(
  name: string,
  { state, detail }: Exclude<HarnessDiscovery, { readonly state: "available" }>,
): Standing {
  if (state === "missing") {
    const hint = `Install ${name} and sign in with your own account, then look again.`;
    return { tone: "off", status: "not installed", hint };
  }
  // Two states are left here, "incompatible" and "notConfigured", and both show the detail that
  // discovery gave.
  return { tone: "warn", status: state === "incompatible" ? "not usable" : "not set up", hint: detail };
}
