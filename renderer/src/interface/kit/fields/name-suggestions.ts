import type { Parameter } from "#foundation/model/parameters/parameter.ts";

import { withUnit } from "./number-text.ts";

export interface NameSuggestion {
  readonly name: string;
  readonly detail?: string;
}

export type SuggestedParameter = Pick<Parameter, "name" | "value" | "unit">;

interface SuggestedDimension {
  readonly name: string;
  readonly value: number;
  readonly kind: string;
  readonly driven?: boolean;
}

/** Names that start with the prefix, then those that contain it; none when the name is complete. */
export function rankNameSuggestions(
  prefix: string,
  candidates: readonly NameSuggestion[],
  limit = 8,
): NameSuggestion[] {
  const wanted = prefix.toLowerCase();
  const matches = candidates
    .filter(({ name }) => name.toLowerCase().includes(wanted))
    .filter(({ name }, index, all) => all.findIndex((other) => other.name === name) === index)
    .toSorted((a, b) => a.name.localeCompare(b.name));
  const starting = matches.filter(({ name }) => name.toLowerCase().startsWith(wanted));
  if (starting.length === 1 && starting[0]?.name === prefix) return [];
  return [...new Set([...starting, ...matches])].slice(0, limit);
}

const NUMBER_BEFORE = /(?:^|[^\w.,])[\d.,]+\s+$/u;

/** The name that is being typed: its part before the caret, and the whole run of name characters. */
export function nameAtCaret(text: string, caret: number): { prefix: string; start: number; end: number } | undefined {
  const prefix = /[\w.]*$/u.exec(text.slice(0, caret))?.[0] ?? "";
  const rest = /^[\w.]*/u.exec(text.slice(caret))?.[0] ?? "";
  const start = caret - prefix.length;
  // What follows a number is its unit: "3 in" must not become "3 pin".
  if (!/^[A-Za-z_]/u.test(prefix) || NUMBER_BEFORE.test(text.slice(0, start))) return undefined;
  return { prefix, start, end: caret + rest.length };
}

export const parameterSuggestions = (
  parameters: readonly SuggestedParameter[],
  excludedName?: string,
): NameSuggestion[] =>
  parameters
    .filter(({ name }) => name !== excludedName)
    .map(({ name, value, unit }) => ({ name, detail: withUnit(value, unit === "deg" ? "°" : unit) }));

/** For a dimension of a sketch: its other driving dimensions, then the parameters that none of them hides. */
export const dimensionSuggestions = (
  dimensions: readonly SuggestedDimension[],
  parameters: readonly SuggestedParameter[],
  excludedName: string | undefined,
): NameSuggestion[] => [
  ...dimensions
    .filter(({ name, driven }) => name !== excludedName && !driven)
    .map(({ name, value, kind }) => ({
      name,
      detail: `${withUnit(value, kind === "angle" ? "°" : "mm")} · dimension`,
    })),
  ...parameterSuggestions(parameters.filter(({ name }) => !dimensions.some((dimension) => dimension.name === name))),
];
