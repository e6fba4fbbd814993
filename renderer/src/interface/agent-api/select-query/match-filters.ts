import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import { ApiError } from "../errors/api-error.ts";

import type { QueryFilters, Range } from "./query-spec.ts";

/** Rounding must not keep out what lies on an end of the range; nothing lies in a range without a value. */
export function isInRange(value: number | null, range: Range | undefined): boolean {
  if (!range) return true;
  if (value === null) return false;
  const slack = 1e-6 * Math.max(1, Math.abs(value));
  return value >= (range.min ?? -Infinity) - slack && value <= (range.max ?? Infinity) + slack;
}

export function isAtPlace(position: Vec3, { within, near }: Pick<QueryFilters, "within" | "near">): boolean {
  if (near && vecDistance(position, near.point) > near.distance + 1e-9) return false;
  return position.every(
    (value, axis) =>
      value >= (within?.min?.[axis] ?? -Infinity) - 1e-6 && value <= (within?.max?.[axis] ?? Infinity) + 1e-6,
  );
}

export const isCalled = (name: string, text: string | undefined): boolean =>
  text === undefined || name.toLowerCase().includes(text.toLowerCase());

/** Compares names and ids as people write them. */
export const isNamed = ({ id, name }: { readonly id: string; readonly name: string }, text: string): boolean => {
  const wanted = text.trim().toLowerCase();
  return id.toLowerCase() === wanted || name.trim().toLowerCase() === wanted;
};

const MAX_STEP_CANDIDATES = 24;

/** The steps that the text names. */
export function resolveCreatedBy(text: string, features: readonly FeatureRecord[]): ReadonlySet<string> {
  const ids = features.filter((feature) => isNamed(feature, text)).map(({ id }) => id);
  if (ids.length > 0) return new Set(ids);
  throw new ApiError("notFound", `No step "${text}"`, {
    hint: "createdBy takes a feature id or its History name (features.list).",
    details: { candidates: features.slice(-MAX_STEP_CANDIDATES).map(({ id, name }) => ({ id, name })) },
  });
}

/** Whether one of the steps made the face, or one that was merged into it. */
export const isMadeBy = (
  { key, aliases }: { readonly key: string; readonly aliases: readonly string[] },
  steps: ReadonlySet<string> | undefined,
): boolean => !steps || [key, ...aliases].some((name) => steps.has(creatingFeatureOf(name)));
