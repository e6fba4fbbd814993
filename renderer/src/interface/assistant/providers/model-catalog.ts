/*
 * Turns a host's list of models into a catalogue that the interface can rely on, and answers
 * questions about a chosen model. parseModelCatalog passes each entry through readModel, drops
 * what is invalid and falls back on the built-in lists. The lookups accept a null catalogue and an
 * unknown model, so callers can ask before anything has been read.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { isValidEffortId, isValidModelId, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { AssistantSession } from "#foundation/model/assistant/assistant-session.ts";

import type { AgentModel, ModelCatalog, ModelChoice } from "../runtime/assistant-state.ts";

const MAX_MODELS = 200;
const MAX_LABEL = 80;
const MAX_CONTEXT_WINDOW = 1e8;

/** Until the agent's own list has been read, and whenever that fails. */
export const BUILTIN_MODEL_CATALOGS: Readonly<Record<AgentProvider, ModelCatalog>> = {
  claude: {
    provider: "claude",
    models: [
      { id: "fable", label: "Fable (latest)" },
      { id: "opus", label: "Opus (latest)" },
      { id: "sonnet", label: "Sonnet (latest)" },
      { id: "haiku", label: "Haiku (latest)" },
    ],
    efforts: ["low", "medium", "high", "xhigh", "max"],
    source: "builtin",
  },
  codex: { provider: "codex", models: [], efforts: ["low", "medium", "high", "xhigh"], source: "builtin" },
  opencode: { provider: "opencode", models: [], efforts: [], source: "builtin" },
};

/** Reads a host's answer. What is missing or wrong in it comes from the built-in catalogue. */
export function parseModelCatalog(provider: AgentProvider, answer: unknown): ModelCatalog {
  const builtIn = BUILTIN_MODEL_CATALOGS[provider];
  if (!isRecord(answer) || answer.kind !== "models") return builtIn;
  // The limit counts entries as they came, before the broken ones are dropped: of 250 entries only
  // the first 200 are read, and if 60 of those are invalid, 140 remain.
  const models = Array.isArray(answer.models) ? answer.models.slice(0, MAX_MODELS).flatMap(readModel) : [];
  const efforts = readEfforts(answer.efforts);
  // Models and efforts fall back separately, so a host's models can stand beside the built-in
  // efforts. The source is "cli" only if the host says so and at least one model or effort of its
  // own was usable.
  return {
    provider,
    models: models.length > 0 ? models : builtIn.models,
    efforts: efforts.length > 0 ? efforts : builtIn.efforts,
    source: answer.source === "cli" && models.length + efforts.length > 0 ? "cli" : "builtin",
  };
}

const readEfforts = (value: unknown): readonly string[] => (Array.isArray(value) ? value.filter(isValidEffortId) : []);

const isContextWindow = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) > 0 && Number(value) <= MAX_CONTEXT_WINDOW;

/**
 * Gives a list of one or none, so that flatMap drops an entry without a valid id. Other bad fields
 * don't cost the entry: a blank label becomes the id, and the optional ones are left out.
 */
function readModel(entry: unknown): readonly AgentModel[] {
  if (!isRecord(entry) || !isValidModelId(entry.id)) return [];
  const { id, label, defaultEffort, contextWindow } = entry;
  const efforts = readEfforts(entry.efforts);
  const model: AgentModel = {
    id,
    label: isString(label) && label.trim() !== "" ? label.slice(0, MAX_LABEL) : id,
    ...(efforts.length > 0 && { efforts }),
    ...(isValidEffortId(defaultEffort) && { defaultEffort }),
    ...(isContextWindow(contextWindow) && { contextWindow }),
  };
  return [model];
}

const findModel = (catalog: ModelCatalog | null, model: string | null): AgentModel | undefined =>
  catalog?.models.find(({ id }) => id === model);

/**
 * A model's own efforts come first, then those of the whole catalogue. readModel leaves out an
 * empty list, which is what lets the second step take over.
 */
export const effortsForModel = (catalog: ModelCatalog | null, model: string | null): readonly string[] =>
  findModel(catalog, model)?.efforts ?? catalog?.efforts ?? [];

export const modelContextWindow = (catalog: ModelCatalog | null, model: string | null): number | undefined =>
  findModel(catalog, model)?.contextWindow;

/** What a conversation was last led with. */
export const sanitizeModelChoice = (session: AssistantSession | null | undefined): ModelChoice => ({
  model: isValidModelId(session?.model) ? session.model : null,
  effort: isValidEffortId(session?.effort) ? session.effort : null,
});
