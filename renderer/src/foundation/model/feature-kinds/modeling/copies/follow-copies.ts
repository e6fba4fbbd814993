import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { BodyOrigin, RecountedBodies } from "../../../copied-faces/recounts/recounted-bodies.ts";
import type { BodyList } from "../../../document/body-list.ts";
import { getFeatureKind } from "../../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../../document/project-document.ts";
import { countAsWritten } from "../../../references/follow-references.ts";
import { isPattern, patternCopyId, patternPlaces, type GridPlace, type PatternFeature } from "../pattern.ts";

import { copyNumber } from "./copy-numbers.ts";
import { withSketchNumbers } from "./sketch-numbers.ts";

type Ids = readonly string[];

/** Those of a single body; the others have lists of bodies. */
const MOVING_KINDS: ReadonlySet<string> = new Set(["move"]);

/** A body with its copies before and after an edit: those of a pattern, or what later steps copied from them. */
interface ChangedCopies {
  readonly source: string;
  readonly former: Ids;
  readonly present: Ids;
}

interface FollowedCopies {
  readonly steps: readonly FeatureRecord[];
  /** All bodies that have other copies now. */
  readonly recounted: readonly RecountedBodies[];
  readonly originOf: (bodyId: string) => BodyOrigin;
}

/**
 * Where a step uses a body and all its copies, it goes on doing so when the pattern gets another count. Otherwise the
 * copies that are new would lie loose in the part, and those that are gone would be missed.
 */
export function withAllCopies(edited: readonly FeatureRecord[], former: readonly FeatureRecord[]): FollowedCopies {
  let changes: readonly ChangedCopies[] = [];
  const all = new Set<ChangedCopies>();
  let hasFollowed = false;
  const steps = edited.map((step) => {
    const followed = changes.length > 0 ? followCopies(step, changes, former) : { step, changes };
    const pattern = isPattern(followed.step) ? followed.step : undefined;
    const before = pattern && patternBefore(pattern, former);
    const present = before ? withSketchNumbers(pattern, before) : followed.step;
    hasFollowed ||= present !== step;
    changes = before ? [...followed.changes, ...changedCopies(pattern, before)] : followed.changes;
    for (const change of changes) all.add(change);
    return present;
  });
  const originOf = all.size > 0 ? findOrigins(former, steps) : (source: string) => ({ source, copies: [] });
  const copiesTo = (id: string): Ids => originOf(id).copies;
  const recounted = [...all].map((change) => ({
    source: copiesTo(change.source),
    former: change.former.map(copiesTo),
    present: change.present.map(copiesTo),
  }));
  return { steps: hasFollowed ? steps : edited, recounted, originOf };
}

/** Says for each body of what it is a copy, and of which copies. */
function findOrigins(...histories: readonly (readonly FeatureRecord[])[]): (bodyId: string) => BodyOrigin {
  const madeFrom = new Map<string, { readonly from: string; readonly isPiece: boolean }>();
  for (const list of histories.flat().flatMap((step) => bodyListOf(step) ?? [])) {
    const isPiece = list.pieceIds !== undefined;
    for (const from of list.ids) for (const id of madeOf(list, from)) madeFrom.set(id, { from, isPiece });
  }
  const originOf = (id: string): BodyOrigin => {
    const made = madeFrom.get(id);
    if (!made) return { source: id, copies: [] };
    const { source, copies } = originOf(made.from);
    return { source, copies: made.isPiece ? copies : [...copies, id] };
  };
  return originOf;
}

/** Nothing unless its copies have changed. */
function patternBefore({ id, pattern }: PatternFeature, steps: readonly FeatureRecord[]): PatternFeature | undefined {
  const former = steps.find((step) => step.id === id);
  if (!former || !isPattern(former) || former.pattern === pattern) return undefined;
  const [before, after] = [patternPlaces(former.pattern), patternPlaces(pattern)];
  // With such counts the pattern fails, and says so.
  return before.length === 0 || after.length === 0 || sameContent(before, after) ? undefined : former;
}

function changedCopies(pattern: PatternFeature, former: PatternFeature): readonly ChangedCopies[] {
  if (!sameContent(former.bodyIds, pattern.bodyIds)) return [];
  const [before, after] = [patternPlaces(former.pattern), patternPlaces(pattern.pattern)];
  return pattern.bodyIds.map((source, position) => {
    const idOf = (place: GridPlace): string => patternCopyId(pattern.id, copyNumber(pattern, source, position), place);
    return { source, former: before.map(idOf), present: after.map(idOf) };
  });
}

const bodyListOf = (step: FeatureRecord): BodyList | undefined => getFeatureKind(step.kind)?.bodyList?.(step);

interface Followed {
  readonly step: FeatureRecord;
  /** For the steps behind it. */
  readonly changes: readonly ChangedCopies[];
}

function followCopies(
  step: FeatureRecord,
  changes: readonly ChangedCopies[],
  stepsBefore: readonly FeatureRecord[],
): Followed {
  const list = bodyListOf(step);
  const used = new Set(list?.ids);
  const isUsed = (change: ChangedCopies): boolean =>
    [change.source, ...change.former].every((id) => used.has(id)) && !isShared(step, change, stepsBefore);
  // Behind one that moves only some copies nothing follows: new ones would be in the wrong place.
  const isMoving = list ? !list.copyIds : MOVING_KINDS.has(step.kind);
  const untouched = changes.filter(
    (change) => !isUsed(change) && !(isMoving && mentionsAny(step, new Set(change.former))),
  );
  const followed = changes.filter(isUsed);
  if (!list || followed.length === 0) return { step, changes: untouched };
  const present = list.withIds(followed.reduce(withPresent, list.ids));
  const copied = followed.flatMap((change) => copiesOfCopies(change, list, bodyListOf(present)));
  countAsWritten(present, step);
  return { step: present, changes: [...untouched, ...followed, ...copied] };
}

/** Whether another step of its kind waits for copies that are new: then this one was on all that were left, but not on all. */
const isShared = (
  { id, kind }: FeatureRecord,
  { source, former, present }: ChangedCopies,
  steps: readonly FeatureRecord[],
) =>
  steps.some((other) => {
    const ids = other.kind === kind && other.id !== id ? bodyListOf(other)?.ids : undefined;
    return (
      ids !== undefined && !ids.includes(source) && ids.some((each) => present.includes(each) && !former.includes(each))
    );
  });

function withPresent(ids: Ids, { former, present }: ChangedCopies): Ids {
  const gone = new Set(former.filter((id) => !present.includes(id)));
  return [...ids.filter((id) => !gone.has(id)), ...present.filter((id) => !ids.includes(id))];
}

const copiesOfCopies = ({ source, former, present }: ChangedCopies, before: BodyList, after?: BodyList) =>
  madeOf(before, source).map((copy, index) => ({
    source: copy,
    former: former.flatMap((id) => madeOf(before, id)[index] ?? []),
    present: present.flatMap((id) => madeOf(after, id)[index] ?? []),
  }));

const madeOf = (list: BodyList | undefined, id: string): Ids =>
  (list?.copyIds ?? list?.pieceIds)?.(id, list?.ids.indexOf(id) ?? -1) ?? [];

function mentionsAny(value: unknown, ids: ReadonlySet<string>): boolean {
  if (isString(value)) return ids.has(value);
  if (Array.isArray(value)) return value.some((item) => mentionsAny(item, ids));
  return isRecord(value) && Object.values(value).some((member) => mentionsAny(member, ids));
}
