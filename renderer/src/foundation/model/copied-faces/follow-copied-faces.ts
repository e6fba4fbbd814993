import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { recountedPatterns } from "../profiles/succession/succeeding-copies.ts";
import type { FaceRef } from "../references/face-and-edge-refs.ts";
import { countAsWritten, mapMembers } from "../references/follow-references.ts";
import { compareText, stripDuplicateSuffix } from "../references/topology-keys.ts";
import { isSketchFeature } from "../sketch/is-sketch-feature.ts";
import { entityMap } from "../sketch/sketch.ts";

import { isOfPart, partsByNumber, withNumbers, withParts, type NumberedParts } from "./part-names.ts";
import type { LastingName, Recount } from "./recount.ts";
import { recountedBodies, type RecountedBodies } from "./recounted-bodies.ts";
import { recountedSketch } from "./recounted-sketch.ts";

interface Changes {
  readonly recounts: readonly Recount[];
  readonly steps: ReadonlyMap<string, NumberedParts>;
}

/** Agents' edits come here twice: for a trial, and to be committed. */
const followedFrom = new WeakMap<FeatureRecord, FeatureRecord>();

/**
 * A step on the edges or faces of a shape and all its copies in a pattern is one on all the copies that another count
 * makes. On some of them it stays on these, and waits for those that are gone.
 */
export function withCopiedFaces(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
  bodies: readonly RecountedBodies[],
): readonly FeatureRecord[] {
  const recounts = bodies.map(recountedBodies);
  const sketches = new Set<string>();
  const steps = new Map<string, NumberedParts>();
  const before = new Map(former.map((step) => [step.id, step]));
  const stepAfter = new Map(edited.map((step) => [step.id, step]));
  return mapChanged(edited, (step) => {
    const previous = before.get(step.id);
    if (!previous) return step;
    if (step !== previous && isSketchFeature(step) && isSketchFeature(previous)) {
      for (const pattern of recountedPatterns(previous, step)) {
        recounts.push(recountedSketch(step.id, previous, step, pattern, steps));
        sketches.add(step.id);
      }
    }
    if (recounts.length === 0) return step;
    const isDone = followedFrom.get(step) === previous;
    const present = isDone ? step : mapMembers(step, (value) => follow(value, { recounts, steps }));
    if (present !== step) {
      countAsWritten(present, step);
      followedFrom.set(present, previous);
    }
    for (const sketchId of sketches) {
      const [then, now] = [before.get(sketchId), stepAfter.get(sketchId)];
      if (!then || !now || !isSketchFeature(then) || !isSketchFeature(now)) continue;
      const [formerParts, presentParts] = [partsByNumber(previous, then), partsByNumber(present, now)];
      if (!formerParts || !presentParts) continue;
      const left = entityMap(now);
      const gone = new Set(then.entities.flatMap(({ id }) => (left.has(id) ? [] : id)));
      steps.set(step.id, { sketchId, former: formerParts, present: presentParts, gone });
    }
    return present;
  });
}

function follow(value: unknown, changes: Changes): unknown {
  if (Array.isArray(value)) return followList(value, changes);
  if (!isRecord(value)) return value;
  const entry = isReference(value) ? entryOf(value, changes) : undefined;
  return entry ? atPresent(entry, changes) : mapMembers(value, (member) => follow(member, changes));
}

/** What references to faces and to edges share. */
interface Reference extends Pick<FaceRef, "bodyId" | "key"> {
  readonly signature: Pick<FaceRef["signature"], "neighbours" | "copies" | "awaited" | "copied">;
}

const isReference = (value: unknown): value is Reference =>
  isRecord(value) && isString(value["key"]) && isRecord(value["signature"]);

/** An entry of a list on faces or edges: the reference itself, or what is to become of its face. */
interface Entry {
  readonly item: unknown;
  readonly reference: Reference;
  readonly name: LastingName;
}

function followList(list: readonly unknown[], changes: Changes): readonly unknown[] {
  const entries = list.flatMap((item) => entryOf(item, changes) ?? []);
  if (entries.length < list.length) return mapChanged(list, (item) => follow(item, changes));
  const followed = changes.recounts.reduce<readonly Entry[]>(withAllCopies, entries);
  const items = followed.map((entry) => withReference(entry.item, atPresent(entry, changes)));
  return items.length === list.length && items.every((item, place) => item === list[place]) ? list : items;
}

function entryOf(item: unknown, { steps }: Changes): Entry | undefined {
  const reference = isRecord(item) && isReference(item["face"]) ? item["face"] : item;
  if (!isReference(reference)) return undefined;
  const { neighbours, copies, awaited } = reference.signature;
  const key = awaited ?? withParts(reference.key, steps);
  return { item, reference, name: { key, neighbours: neighbours?.map((each) => withParts(each, steps)), copies } };
}

const withReference = (item: unknown, reference: Reference): unknown => {
  if (!isRecord(item) || isReference(item)) return reference;
  return item["face"] === reference ? item : { ...item, face: reference };
};

function withAllCopies(entries: readonly Entry[], { copiesBefore, copiesNow }: Recount): readonly Entry[] {
  const known = groupBy(entries, identityOf);
  const gone = new Set<string>();
  const added: Entry[] = [];
  for (const entry of entries) {
    const identityWith = (name: LastingName): string => identityOf({ ...entry, name });
    const former = copiesBefore(entry.name)?.map(identityWith);
    const least = known.get(identityOf(entry))?.length ?? 0;
    if (!former || !former.every((copy) => (known.get(copy)?.length ?? 0) >= least)) continue;
    const present = copiesNow(entry.name);
    const kept = new Set(present.map(identityWith));
    for (const copy of former) if (!kept.has(copy)) gone.add(copy);
    for (const name of present) if (!known.has(identityWith(name))) added.push({ ...entry, name });
  }
  const kept = entries.filter((entry) => !gone.has(identityOf(entry)));
  return [...kept, ...added.map((entry, index) => asCopy(entry, kept.length + index + 1))];
}

/** Copied bodies share the keys of their faces, and the counter is only to tell the references apart. */
function asCopy({ item, reference, name }: Entry, counter: number): Entry {
  const key = name.copies ? name.key.replaceAll(/#\d+(?=$|[|~])/gu, `#${counter}`) : name.key;
  return {
    item,
    reference: { ...reference, signature: { ...reference.signature, copied: true } },
    name: { ...name, key },
  };
}

/** Tells entries apart by what they are about and what is to become of it. */
function identityOf({ item, reference, name: { key, copies } }: Entry): string {
  const { face: _, ...rest } = isRecord(item) && !isReference(item) ? item : {};
  const faces = key.split("|").map((face) => (copies ? stripDuplicateSuffix(face) : face));
  return [reference.bodyId, ...faces.toSorted(), ...(copies ?? []), JSON.stringify(rest)].join(" ");
}

function atPresent({ reference, name }: Entry, { recounts, steps }: Changes): Reference {
  const { awaited, ...recorded } = reference.signature;
  const found = withNumbers(name.key, steps);
  const isGone = found === undefined || recounts.some((recount) => recount.isGone(name));
  if (isGone) {
    return awaited === undefined ? { ...reference, signature: { ...recorded, awaited: found ?? name.key } } : reference;
  }
  if (isOfPart(found) || (awaited !== undefined && !recounts.some((recount) => recount.isNew(name)))) return reference;
  const { neighbours, copies } = name;
  if (awaited === undefined && found === reference.key && copies === recorded.copies) return reference;
  const key = found.includes("~") ? found : found.split("|").toSorted(compareText).join("|");
  const signature = {
    ...recorded,
    ...(neighbours && { neighbours: neighbours.map((each) => withNumbers(each, steps) ?? each) }),
    ...(copies && { copies }),
  };
  return { ...reference, key, signature };
}
