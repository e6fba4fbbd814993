import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { countAsWritten } from "../../references/follow-references.ts";
import type { BooleanFeature } from "../document/boolean-and-move.ts";

import { patternCopyId, type GridPlace, type PatternFeature } from "./pattern.ts";

/** More than any pattern makes. */
const MOST_INSTANCES = 1000;

/** A patterned body with its copies before and after an edit. */
interface ChangedCopies {
  readonly sourceId: string;
  readonly former: readonly string[];
  readonly present: readonly string[];
}

const isPattern = (step: FeatureRecord): step is PatternFeature => step.kind === "pattern";
const isBoolean = (step: FeatureRecord): step is BooleanFeature => step.kind === "boolean";

/**
 * Where a boolean uses a body and all its copies, it goes on doing so when the pattern gets another count. Otherwise
 * the copies that are new would lie loose in the part, and those that are gone would be missed.
 */
export function withAllCopies(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
): readonly FeatureRecord[] {
  const changes = edited.filter(isPattern).flatMap((pattern) => changedCopies(pattern, former));
  return changes.reduce(followCopies, edited);
}

function changedCopies(pattern: PatternFeature, steps: readonly FeatureRecord[]): readonly ChangedCopies[] {
  const former = steps.find(({ id }) => id === pattern.id);
  if (!former || !isPattern(former) || former.pattern === pattern.pattern) return [];
  if (!sameContent(former.bodyIds, pattern.bodyIds)) return [];
  const [before, after] = [copyPlaces(former), copyPlaces(pattern)];
  // With such counts the pattern fails, and says so.
  if (before.length === 0 || after.length === 0) return [];
  return pattern.bodyIds.map((sourceId, position) => {
    const idOf = (place: GridPlace): string => patternCopyId(pattern.id, position, place);
    return { sourceId, former: before.map(idOf), present: after.map(idOf) };
  });
}

function copyPlaces({ pattern }: PatternFeature): readonly GridPlace[] {
  const { second, third } = pattern.kind === "linear" ? pattern : {};
  const counts = [pattern.count, second?.count ?? 1, third?.count ?? 1] as const;
  const total = counts[0] * counts[1] * counts[2];
  if (!counts.every((count) => Number.isInteger(count) && count > 0) || total > MOST_INSTANCES) return [];
  return Array.from({ length: total - 1 }, (_, index): GridPlace => {
    const row = Math.floor((index + 1) / counts[0]);
    return [(index + 1) % counts[0], row % counts[1], Math.floor(row / counts[1])];
  });
}

/** Up to a step that does something else with copies: new ones would lack that, such as a move. */
function followCopies(steps: readonly FeatureRecord[], change: ChangedCopies): readonly FeatureRecord[] {
  const copies = new Set(change.former);
  const end = steps.findIndex((step) => !usesAll(step, change) && mentionsAny(step, copies));
  return mapChanged(steps, (step, index) =>
    (end < 0 || index < end) && usesAll(step, change) ? withPresentTools(step, change) : step,
  );
}

function usesAll(step: FeatureRecord, { sourceId, former }: ChangedCopies): step is BooleanFeature {
  if (!isBoolean(step)) return false;
  const used = new Set([step.targetBodyId, ...step.toolBodyIds]);
  return used.has(sourceId) && former.every((id) => used.has(id));
}

function mentionsAny(value: unknown, ids: ReadonlySet<string>): boolean {
  if (isString(value)) return ids.has(value);
  if (Array.isArray(value)) return value.some((item) => mentionsAny(item, ids));
  return isRecord(value) && Object.values(value).some((member) => mentionsAny(member, ids));
}

function withPresentTools(step: BooleanFeature, { former, present }: ChangedCopies): BooleanFeature {
  const gone = new Set(former.filter((id) => !present.includes(id)));
  const added = present.filter((id) => id !== step.targetBodyId && !step.toolBodyIds.includes(id));
  if (gone.size + added.length === 0 || gone.has(step.targetBodyId)) return step;
  const changed = { ...step, toolBodyIds: [...step.toolBodyIds.filter((id) => !gone.has(id)), ...added] };
  countAsWritten(changed, step);
  return changed;
}
