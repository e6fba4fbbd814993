import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { BodyList } from "../../document/body-list.ts";
import { getFeatureKind } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { countAsWritten } from "../../references/follow-references.ts";

import { patternCopyId, patternPlaces, type PatternFeature } from "./pattern.ts";

type Ids = readonly string[];

/** A body with its copies before and after an edit: those of a pattern, or what later steps copied from them. */
interface ChangedCopies {
  readonly source: string;
  readonly former: Ids;
  readonly present: Ids;
}

const isPattern = (step: FeatureRecord): step is PatternFeature => step.kind === "pattern";

/**
 * Where a step uses a body and all its copies, it goes on doing so when the pattern gets another count. Otherwise the
 * copies that are new would lie loose in the part, and those that are gone would be missed.
 */
export function withAllCopies(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
): readonly FeatureRecord[] {
  let changes: readonly ChangedCopies[] = [];
  let hasFollowed = false;
  const steps = edited.map((step) => {
    const followed = changes.length > 0 ? followCopies(step, changes) : { step, changes };
    hasFollowed ||= followed.step !== step;
    changes = isPattern(step) ? [...followed.changes, ...changedCopies(step, former)] : followed.changes;
    return followed.step;
  });
  return hasFollowed ? steps : edited;
}

function changedCopies(pattern: PatternFeature, steps: readonly FeatureRecord[]): readonly ChangedCopies[] {
  const former = steps.find(({ id }) => id === pattern.id);
  if (!former || !isPattern(former) || former.pattern === pattern.pattern) return [];
  if (!sameContent(former.bodyIds, pattern.bodyIds)) return [];
  const [before, after] = [patternPlaces(former.pattern), patternPlaces(pattern.pattern)];
  // With such counts the pattern fails, and says so.
  if (before.length === 0 || after.length === 0 || sameContent(before, after)) return [];
  return pattern.bodyIds.map((source, position) => ({
    source,
    former: before.map((place) => patternCopyId(pattern.id, position, place)),
    present: after.map((place) => patternCopyId(pattern.id, position, place)),
  }));
}

interface Followed {
  readonly step: FeatureRecord;
  /** For the steps behind it. */
  readonly changes: readonly ChangedCopies[];
}

function followCopies(step: FeatureRecord, changes: readonly ChangedCopies[]): Followed {
  const list = getFeatureKind(step.kind)?.bodyList?.(step);
  const used = new Set(list?.ids);
  const isUsed = ({ source, former }: ChangedCopies): boolean => [source, ...former].every((id) => used.has(id));
  // Behind a step that does something else with copies nothing follows: new ones would lack that, such as a move.
  const untouched = changes.filter((change) => !isUsed(change) && !mentionsAny(step, new Set(change.former)));
  const followed = changes.filter(isUsed);
  if (!list || followed.length === 0) return { step, changes: untouched };
  const ids = followed.reduce(withPresent, list.ids);
  const present = keepsNames(list, ids) ? list.withIds(ids) : undefined;
  if (!present) return { step, changes: untouched };
  countAsWritten(present, step);
  return {
    step: present,
    changes: [...untouched, ...followed, ...followed.flatMap((change) => copiesOfCopies(change, list, ids))],
  };
}

function withPresent(ids: Ids, { former, present }: ChangedCopies): Ids {
  const gone = new Set(former.filter((id) => !present.includes(id)));
  return [...ids.filter((id) => !gone.has(id)), ...present.filter((id) => !ids.includes(id))];
}

/** Copies are named by the places of their bodies. */
const keepsNames = ({ ids: before, copyIds }: BodyList, ids: Ids): boolean =>
  !copyIds || before.every((id, place) => ids[place] === id || !ids.includes(id));

const copiesOfCopies = ({ source, former, present }: ChangedCopies, { ids: before, copyIds }: BodyList, after: Ids) => {
  const copiesOf = (list: Ids, id: string): Ids => copyIds?.(list.indexOf(id)) ?? [];
  return copiesOf(before, source).map((copy, index) => ({
    source: copy,
    former: former.flatMap((id) => copiesOf(before, id)[index] ?? []),
    present: present.flatMap((id) => copiesOf(after, id)[index] ?? []),
  }));
};

function mentionsAny(value: unknown, ids: ReadonlySet<string>): boolean {
  if (isString(value)) return ids.has(value);
  if (Array.isArray(value)) return value.some((item) => mentionsAny(item, ids));
  return isRecord(value) && Object.values(value).some((member) => mentionsAny(member, ids));
}
