/*
 * Checks the raw arguments of a user_pick call and brings them into a PickRequest whose limits
 * hold, so that the code behind it needn't test them again. What can be mended is cut or replaced
 * by a default; a missing prompt, no known kind or too few candidates throw an ApiError. The
 * outcome of a pick is typed here too.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import type { PickItem, PickKind } from "../assistant-state.ts";

const PICK_KINDS: readonly PickKind[] = ["body", "face", "edge", "sketchProfile", "feature"];
const MAX_PROMPT = 200;
const MAX_PICKED = 50;
const MIN_CANDIDATES = 2;
const MAX_CANDIDATES = 8;

/** A question of the agent that only the user can answer. */
export interface PickRequest {
  readonly prompt: string;
  readonly kinds: readonly PickKind[];
  readonly min: number;
  readonly max: number;
  /** References as the agent has them from the agent API, each perhaps with a note. */
  readonly candidateRefs?: readonly Readonly<Record<string, unknown>>[];
}

/**
 * `picked` tells the two shapes apart. `choice` is there only if the user took one of the labelled
 * candidates.
 */
export type PickResult =
  | { readonly picked: true; readonly choice?: string; readonly items: readonly PickItem[] }
  | { readonly picked: false; readonly reason: "skipped" | "expired" | "interrupted" };

export function normalizePickRequest(given: Readonly<Record<string, unknown>>): PickRequest {
  const prompt = isString(given.prompt) ? given.prompt.trim().slice(0, MAX_PROMPT) : "";
  if (prompt === "") throw new ApiError("invalidParams", "user_pick needs a prompt for the user");
  const asked: readonly unknown[] = Array.isArray(given.kinds) ? given.kinds : PICK_KINDS;
  // Filtering the known kinds, not the given ones, drops unknown entries and duplicates and fixes
  // the order. Without an array all five are allowed.
  const kinds = PICK_KINDS.filter((kind) => asked.includes(kind));
  if (kinds.length === 0) {
    throw new ApiError("invalidParams", `user_pick kinds must be some of ${PICK_KINDS.join(", ")}`);
  }
  const min = countOf(given.min) ?? 1;
  // Never below `min`: 3 and 2 give 3 to 3, a lone `max` of 5 gives 1 to 5, and a lone `min` of 4
  // gives 4 to 4.
  const max = Math.max(min, countOf(given.max) ?? min);
  const candidateRefs = Array.isArray(given.candidates)
    ? given.candidates.filter(isRecord).slice(0, MAX_CANDIDATES)
    : undefined;
  // Counted after entries that aren't records were dropped, so an empty list fails as well. No
  // list at all is fine and leaves the choice open.
  if (candidateRefs && candidateRefs.length < MIN_CANDIDATES) {
    throw new ApiError("invalidParams", "user_pick candidates: give 2 to 8 references", {
      hint: "With one candidate there is nothing to ask: use it.",
    });
  }
  return { prompt, kinds, min, max, ...(candidateRefs && { candidateRefs }) };
}

/**
 * Whole numbers are moved into 1 to 50, so 0 becomes 1 and 80 becomes 50. Anything else, such as
 * 2.5 or "3", counts as not given.
 */
const countOf = (value: unknown): number | undefined =>
  Number.isInteger(value) ? Math.min(MAX_PICKED, Math.max(1, Number(value))) : undefined;

/** By which the user and the agent call a candidate. */
export const pickLetter = (index: number): string => String.fromCodePoint(65 + (index % 26));
