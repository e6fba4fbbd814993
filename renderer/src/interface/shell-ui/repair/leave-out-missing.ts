import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { FieldPath, MissingReference } from "./missing-references.ts";
import { setAtPath } from "./replacement-pick.ts";

/** A list of a step without the members that the model lacks. */
export interface WithoutMissing {
  readonly step: FeatureRecord;
  /** How many members went. */
  readonly count: number;
}

/** For the list that holds the first missing reference; null where it is in none, or nothing would be left. */
export function withoutMissing(step: FeatureRecord, all: readonly MissingReference[]): WithoutMissing | null {
  const place = all[0]?.path.at(-1);
  const listPath = all[0]?.path.slice(0, -1) ?? [];
  const list = valueAt(step, listPath);
  if (!isFiniteNumber(place) || !Array.isArray(list)) return null;
  const places = new Set(
    all.filter(({ path }) => path.slice(0, -1).join() === listPath.join()).map(({ path }) => path.at(-1)),
  );
  const left = list.filter((_, index) => !places.has(index));
  return left.length > 0 ? { step: setAtPath(step, listPath, left), count: places.size } : null;
}

function valueAt(holder: unknown, path: FieldPath): unknown {
  const [key, ...rest] = path;
  if (key === undefined) return holder;
  if (Array.isArray(holder)) return valueAt(holder[Number(key)], rest);
  return isRecord(holder) ? valueAt(holder[key], rest) : undefined;
}
