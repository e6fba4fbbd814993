/*
 * Finds the agents that the host offers, settles on one and keeps its models, efforts and sign-in
 * state in the assistant store. refresh discovers and chooses, then starts loading catalogs and
 * sign-in states without waiting for them, so their answers arrive in any order and each merges
 * into the state of that moment. A sign-in answer may still move the choice to another agent, as
 * long as `autoSwitchAllowed` holds. Any other choice passes through selectProvider, which ends
 * that permission.
 */
import { isBoolean, isString } from "#foundation/basics/values/value-tests.ts";
import { isValidEffortId, isValidModelId, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { HarnessIdentity } from "#interface/host/assistant-bridge.ts";

import { activeSession } from "../conversations/session-store.ts";
import { BUILTIN_MODEL_CATALOGS, effortsForModel, parseModelCatalog } from "../providers/model-catalog.ts";
import { PROVIDER_ORDER } from "../providers/provider-names.ts";

import { assistantRuntime } from "./assistant-runtime.ts";
import type { HarnessDiscovery, ModelCatalog, PreferredProvider } from "./assistant-state.ts";
import { assistantStore } from "./assistant-store.ts";
import { postError } from "./local-events.ts";
import { dropThread } from "./thread-binding.ts";

const MAX_METHOD = 32;

/** Whether the program chose the agent itself, and so may choose another that is signed in. */
let autoSwitchAllowed = false;

const identityOf = (provider: AgentProvider | null, discoveries: readonly HarnessDiscovery[]) =>
  discoveries
    .flatMap((discovery): readonly HarnessIdentity[] => (discovery.state === "available" ? [discovery.identity] : []))
    .find((identity) => identity.provider === provider);

/** Undefined for an agent that can't be used. */
const usable = (provider: AgentProvider | null): HarnessIdentity | undefined =>
  identityOf(provider, assistantStore.getState().discoveries);

export const isUsable = (provider: AgentProvider | null): provider is AgentProvider => usable(provider) !== undefined;

/** Looks for the agents on the user's computer, and chooses one. */
export async function refresh(): Promise<void> {
  const { kit, bridge } = assistantRuntime;
  if (!kit || !bridge) return;
  assistantStore.setState({ discovering: true });
  let discoveries: readonly HarnessDiscovery[];
  try {
    discoveries = await kit.discover(bridge.harness);
  } catch (error) {
    // Agents found earlier and the current choice stay as they were; only the search ends.
    assistantStore.setState({ discovering: false });
    postError("discoveryFailed", error);
    return;
  }
  // The answer of a host that was left meanwhile.
  if (assistantRuntime.bridge !== bridge) return;
  // Read after the wait, since the user may have chosen another agent during the search.
  const { provider: former, preferredProvider, catalog } = assistantStore.getState();
  const provider = chooseProvider(discoveries, former, preferredProvider);
  const isSame = provider === former;
  // The project may have been opened before any agent was found.
  const chosenFor = former ?? activeSession()?.provider ?? provider;
  // An agent that stays the same keeps the permission as it was, so a repeated search doesn't
  // override the user's choice.
  if (!isSame) autoSwitchAllowed = preferredProvider === "auto";
  // Sign-in states and catalogs start afresh, except the catalog of an agent that stays. Model and
  // effort are dropped only if the agent differs from the one they were chosen for: with no former
  // agent and a conversation that belongs to the agent now found, they survive.
  assistantStore.setState({
    discoveries,
    provider,
    discovering: false,
    auth: new Map(),
    catalogs: new Map(isSame && provider && catalog ? [[provider, catalog]] : []),
    ...(!isSame && { catalog: null }),
    ...(provider && provider !== chosenFor && { choice: { model: null, effort: null } }),
  });
  if (provider && !assistantStore.getState().catalog) void loadCatalog();
  for (const discovery of discoveries) {
    if (discovery.state !== "available") continue;
    if (discovery.identity.provider !== provider) void loadCatalog(discovery.identity.provider);
    void loadAuthStatus(discovery.identity);
  }
}

function chooseProvider(
  discoveries: readonly HarnessDiscovery[],
  current: AgentProvider | null,
  preferred: PreferredProvider,
): AgentProvider | null {
  // The current agent comes first, then the preferred one, then the first available. A preference
  // therefore doesn't displace an agent that is in use and still there.
  const wanted = [current, preferred === "auto" ? null : preferred];
  const found = wanted.find((provider) => identityOf(provider, discoveries));
  const first = discoveries.find((discovery) => discovery.state === "available");
  return found ?? (first?.state === "available" ? first.identity.provider : null);
}

async function loadAuthStatus(identity: HarnessIdentity): Promise<void> {
  const { bridge } = assistantRuntime;
  try {
    const answer = await bridge?.harness.request({ kind: "authStatus", identity });
    if (answer?.kind !== "auth") return;
    // Null means unknown and is kept apart from false, because only a definite false may lead to a
    // switch.
    const signedIn = isBoolean(answer.signedIn) ? answer.signedIn : null;
    const method = isString(answer.method) && answer.method.trim() !== "" ? answer.method.slice(0, MAX_METHOD) : null;
    assistantStore.setState(({ auth }) => ({ auth: new Map(auth).set(identity.provider, { signedIn, method }) }));
    // Tried after each answer, since the one that completes the picture may be that of the current
    // agent or of another.
    autoSwitchProvider();
  } catch {
    // Whether the user is signed in stays unknown.
  }
}

/** Leaves an agent that would only ask for a sign-in, while the user hasn't begun with it. */
function autoSwitchProvider(): void {
  const { busy, provider, live, auth } = assistantStore.getState();
  // Events in `live` mean that the conversation has begun, and then the agent stays even if it
  // isn't signed in.
  if (!autoSwitchAllowed || busy || !provider || live.length > 0 || auth.get(provider)?.signedIn !== false) return;
  const other = PROVIDER_ORDER.find(
    (candidate) => candidate !== provider && isUsable(candidate) && auth.get(candidate)?.signedIn === true,
  );
  if (!other) return;
  selectProvider(other);
  // selectProvider has just withdrawn the permission through keepProvider. This was the program's
  // choice again, so it is given back, and it must come after the call.
  autoSwitchAllowed = true;
}

export function selectProvider(provider: AgentProvider): void {
  const { busy, provider: former, catalogs } = assistantStore.getState();
  if (busy || provider === former) return;
  keepProvider();
  // The thread belongs to the former agent, so it can't carry on with the new one.
  void dropThread();
  assistantStore.setState({
    provider,
    catalog: catalogs.get(provider) ?? null,
    choice: { model: null, effort: null },
  });
  // A catalog that was loaded earlier has been put in place above; otherwise `catalog` is null
  // until this load ends.
  if (!catalogs.has(provider)) void loadCatalog();
}

/** The user, or a conversation, has chosen. */
export function keepProvider(): void {
  autoSwitchAllowed = false;
}

export function chooseModel(provider: AgentProvider, model: string | null): void {
  const state = assistantStore.getState();
  if (provider !== state.provider) {
    // selectProvider would return silently while busy, and the model would then be set for the
    // wrong agent. With the agent unchanged, the model may be set even while busy.
    if (state.busy || !isUsable(provider)) return;
    selectProvider(provider);
  }
  setModel(model);
}

export function setModel(wanted: string | null): void {
  const { catalog, choice } = assistantStore.getState();
  const id = wanted?.trim();
  const model = isValidModelId(id) ? id : null;
  const { effort } = choice;
  // An effort survives a change of model only if the new model offers it too; otherwise it falls
  // back to null.
  const keepsEffort = effort !== null && effortsForModel(catalog, model).includes(effort);
  assistantStore.setState({ choice: { model, effort: keepsEffort ? effort : null } });
}

export const setEffort = (effort: string | null): void =>
  assistantStore.setState(({ choice }) => ({
    choice: { ...choice, effort: isValidEffortId(effort) ? effort : null },
  }));

export async function loadCatalog(provider = assistantStore.getState().provider): Promise<void> {
  if (!provider) return;
  const catalog = await readCatalog(provider);
  // The answer is filed under its own agent, but becomes the shown catalog only if that agent is
  // still the chosen one when it arrives.
  assistantStore.setState((state) => ({
    catalogs: new Map(state.catalogs).set(provider, catalog),
    ...(state.provider === provider && { catalog }),
  }));
}

/**
 * Doesn't fail: without a bridge or a usable agent, or if the request or the parsing throws, the
 * built-in catalog takes its place.
 */
async function readCatalog(provider: AgentProvider): Promise<ModelCatalog> {
  const { bridge } = assistantRuntime;
  const identity = usable(provider);
  if (!bridge || !identity) return BUILTIN_MODEL_CATALOGS[provider];
  try {
    return parseModelCatalog(provider, await bridge.harness.request({ kind: "listModels", identity }));
  } catch {
    return BUILTIN_MODEL_CATALOGS[provider];
  }
}
