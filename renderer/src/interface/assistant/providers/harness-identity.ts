/*
 * Reads, checks and freezes what a host says about an agent's executable, and chooses how that
 * agent is run. An unknown value goes through readHarnessIdentity, which checks only the form,
 * then through checkHarnessIdentity, which compares it with the wanted provider and the adapter
 * version. harnessMode comes last and turns an identity into the way of talking to the program.
 * Codex has two ways, an app server or its exec JSON output; the other agents have one each. The
 * check and the choice share hasAppServer, so they agree on when the app server counts.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { ADAPTER_VERSION, isAgentProvider, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { HarnessIdentity } from "#interface/host/assistant-bridge.ts";

import { PROVIDER_SHORT_NAMES } from "./provider-names.ts";

/** What the host must be able to read of each agent; also how it is told to run it. */
const HARNESS_CAPABILITIES = {
  codex: "codexExecJson",
  claude: "claudeJson",
  opencode: "openCodeJson",
} as const satisfies Readonly<Record<AgentProvider, string>>;

export type HarnessMode = (typeof HARNESS_CAPABILITIES)[AgentProvider] | "codexAppServer";

const SHA256 = /^[0-9a-f]{64}$/i;

/** A copy that nobody can change: what is started later is what was checked. */
export function freezeHarnessIdentity(identity: HarnessIdentity): HarnessIdentity {
  // Object.freeze reaches only the outer object, so the list and the schema are copied and frozen
  // separately.
  const { capabilities, appServerSchema } = identity;
  return Object.freeze({
    ...identity,
    capabilities: Object.freeze([...capabilities]),
    ...(appServerSchema && { appServerSchema: Object.freeze({ ...appServerSchema }) }),
  });
}

/** Null for what isn't of the right form. */
export function readHarnessIdentity(value: unknown): HarnessIdentity | null {
  if (!isRecord(value)) return null;
  const { provider, executableId, canonicalExecutableHash, version, adapterVersion, capabilities } = value;
  if (!isAgentProvider(provider) || !isString(executableId) || !isString(canonicalExecutableHash)) return null;
  if (!isString(version) || !isString(adapterVersion) || !Array.isArray(capabilities)) return null;
  // A missing or malformed schema doesn't reject the identity: it is left out, and Codex can still
  // qualify through its exec JSON capability.
  const schema = isRecord(value.appServerSchema) ? value.appServerSchema : {};
  return freezeHarnessIdentity({
    provider,
    executableId,
    canonicalExecutableHash,
    version,
    adapterVersion,
    capabilities: capabilities.filter(isString),
    ...(isString(schema.version) &&
      isString(schema.hash) && { appServerSchema: { version: schema.version, hash: schema.hash } }),
  });
}

/** Why the program can't be used. */
export function checkHarnessIdentity(identity: HarnessIdentity | null, provider: AgentProvider): string | undefined {
  // A null identity also ends here, because its provider reads as undefined and so differs from
  // the wanted one.
  if (
    identity?.provider !== provider ||
    identity.adapterVersion !== ADAPTER_VERSION ||
    identity.executableId === "" ||
    identity.version === "" ||
    !SHA256.test(identity.canonicalExecutableHash)
  ) {
    return "Host returned an invalid or mismatched executable identity.";
  }
  const capability = HARNESS_CAPABILITIES[provider];
  if (identity.capabilities.includes(capability) || hasAppServer(identity)) return undefined;
  return provider === "codex"
    ? "Codex has no compatible app-server schema or exec-json fallback."
    : `${PROVIDER_SHORT_NAMES[provider]} does not expose ${capability}.`;
}

/**
 * The app server wins where Codex offers both ways. For the other agents the capability is
 * returned without looking for it in the list, so checkHarnessIdentity must have passed before.
 */
export function harnessMode(identity: HarnessIdentity): HarnessMode {
  if (hasAppServer(identity)) return "codexAppServer";
  const capability = HARNESS_CAPABILITIES[identity.provider];
  if (identity.provider === "codex" && !identity.capabilities.includes(capability)) {
    throw new Error("Codex supports neither a bound app-server schema nor codex exec --json.");
  }
  return capability;
}

/**
 * The capability alone isn't enough: a schema with a version and a well-formed hash must come with
 * it.
 */
const hasAppServer = ({ provider, capabilities, appServerSchema }: HarnessIdentity): boolean =>
  provider === "codex" &&
  capabilities.includes("codexAppServer") &&
  appServerSchema !== undefined &&
  appServerSchema.version !== "" &&
  SHA256.test(appServerSchema.hash);
