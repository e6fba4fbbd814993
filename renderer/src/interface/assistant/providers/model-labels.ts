/*
 * Makes the short texts with which the interface names models, efforts, context sizes and
 * versions. Each function has an answer for what is unknown: the raw id, a capitalised level, an
 * empty string or null.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { ModelCatalog, ModelChoice } from "../runtime/assistant-state.ts";

import { modelContextWindow } from "./model-catalog.ts";
import { PROVIDER_SHORT_NAMES } from "./provider-names.ts";

const EFFORT_LABELS: ReadonlyMap<string, string> = new Map([
  ["minimal", "Minimal"],
  ["low", "Low"],
  ["medium", "Medium"],
  ["high", "High"],
  ["xhigh", "Extra high"],
  ["max", "Max"],
]);

const LATEST = / \(latest\)$/;
/**
 * Two or three numbers with an optional suffix: "tool 1.2.3-beta.1 (x)" gives "1.2.3-beta.1".
 * Where nothing matches, shortVersion takes the first 24 characters of the trimmed text.
 */
const VERSION = /\d+\.\d+(?:\.\d+)?(?:[-+][A-Za-z0-9.-]+)?/;
const MAX_VERSION = 24;

/**
 * For example, "opus" is found as "Opus (latest)" and shown as "Opus". An id that the catalogue
 * lacks is shown as it is.
 */
export function modelLabel(catalog: ModelCatalog | null, model: string | null): string {
  if (model === null) return "Default";
  const label = catalog?.models.find(({ id }) => id === model)?.label ?? model;
  return label.replace(LATEST, "").trimEnd();
}

/** The agent with its model, as the button that chooses them says it. */
export const pickerLabel = (
  provider: AgentProvider | null,
  catalog: ModelCatalog | null,
  { model }: ModelChoice,
): string => (provider === null ? "No agent CLI" : `${PROVIDER_SHORT_NAMES[provider]} · ${modelLabel(catalog, model)}`);

export const effortLabel = (level: string): string =>
  EFFORT_LABELS.get(level) ?? level.charAt(0).toUpperCase() + level.slice(1);

/** "200k", "1M", "1.5M"; nothing for an unknown size. */
export function contextWindowLabel(tokens: number | undefined): string {
  if (tokens === undefined || !Number.isFinite(tokens) || tokens <= 0) return "";
  // 200000 tokens give "200k", and 1500000 pass on to the next step and give "1.5M".
  if (tokens < 1e6) return `${Math.round(tokens / 1000)}k`;
  const millions = tokens / 1e6;
  return `${Number.isInteger(millions) ? millions : millions.toFixed(1)}M`;
}

/**
 * An unknown size is an empty text and is filtered out, so no separator is left hanging: "High ·
 * 200k" or just "High".
 */
export function effortButtonLabel(catalog: ModelCatalog | null, { model, effort }: ModelChoice): string {
  const size = contextWindowLabel(modelContextWindow(catalog, model));
  return [effort === null ? "Effort" : effortLabel(effort), size].filter((part) => part !== "").join(" · ");
}

/** The number in what a program says of its version. */
export const shortVersion = (text: string | undefined): string | null =>
  (text ? (VERSION.exec(text)?.[0] ?? text.trim().slice(0, MAX_VERSION)) : "") || null;
