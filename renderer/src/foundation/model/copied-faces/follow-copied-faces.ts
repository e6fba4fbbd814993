/*
 * Rewrites the references that steps hold to faces and edges of copied shapes, after an edit has
 * changed how many copies there are. The steps are gone through in order, while the recounts and
 * the numbered parts gathered from earlier steps pile up and serve the later ones. Within a step,
 * `follow` walks its values, `followList` adds or drops entries of whole lists, and `atPresent`
 * renames a single reference or sets it waiting. What hasn't changed keeps its identity, and that
 * is how a change is told. At the end, labels are made for further copies that lack what all
 * former ones had.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { mapMembers } from "#foundation/basics/values/map-members.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { copiedParts } from "../profiles/succession/copied-parts.ts";
import { recountedCopies, repeatedCopies } from "../profiles/succession/recounted-patterns.ts";
import { countAsWritten } from "../references/follow-references.ts";
import { compareText } from "../references/topology-keys.ts";
import { isSketchFeature } from "../sketch/is-sketch-feature.ts";

import { edgesAwaitedByOthers } from "./awaited-edges.ts";
import { entryOf, isReference, onAllCopies, withReference, type Entry, type Reference } from "./entries.ts";
import { lackingEdges } from "./lacking-edges.ts";
import { inStepAgain } from "./pairs/in-step-again.ts";
import { pairedCopies, type PairedBodies } from "./pairs/paired-copies.ts";
import { pairedSketches, type SketchPair } from "./pairs/paired-sketches.ts";
import { sketchesInStepAgain, withEdgesInStep } from "./pairs/sketches-in-step-again.ts";
import { isOfPart, withNumbers, withNumbersLeft, type NumberedParts } from "./part-names.ts";
import { partsOfEdges, partsOfSketch, partsOfSplit } from "./parts-of-step.ts";
import { addedHoles } from "./recounts/added-holes.ts";
import type { Recount } from "./recounts/recount.ts";
import { recountedBodies, type BodyOrigin, type RecountedBodies } from "./recounts/recounted-bodies.ts";
import { recountedBodyRows } from "./recounts/recounted-body-rows.ts";
import { recountedRows } from "./recounts/recounted-rows.ts";
import { recountedSketch } from "./recounts/recounted-sketch.ts";
import { labelOf, singleEntries } from "./single-entries.ts";

/**
 * What `follow` needs for one step. The recounts and `steps` are the growing collections of
 * `withCopiedFaces`, so at each step they hold what has been gathered up to there.
 */
interface Changes {
  readonly recounts: readonly Recount[];
  readonly pairs: readonly PairedBodies[];
  readonly sketchPairs: readonly SketchPair[];
  readonly steps: ReadonlyMap<string, NumberedParts>;
  readonly awaitedByOthers: ReadonlySet<string>;
}

/** Agents' edits come here twice: for a trial, and to be committed. */
const followedFrom = new WeakMap<FeatureRecord, FeatureRecord>();

/** Whether the step's references to copies have followed this very edit already. */
export const hasFollowedCopies = (step: FeatureRecord, former: FeatureRecord | undefined): boolean =>
  former !== undefined && followedFrom.get(step) === former;

interface FollowedFaces {
  readonly steps: readonly FeatureRecord[];
  /** What further copies are without, though all former ones have it: a label for each. */
  readonly lacking: readonly string[];
}

/**
 * A step on the edges or faces of a shape and all its copies in a pattern is one on all the copies that another count
 * makes. On some of them it stays on these, and waits for those that are gone.
 */
export function withCopiedFaces(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
  bodies: readonly RecountedBodies[],
  originOf: (bodyId: string) => BodyOrigin,
): FollowedFaces {
  const singles: Entry[] = [];
  // Set at the end of each step's turn, so that references in later steps can be matched and
  // renumbered by the parts of earlier ones.
  const steps = new Map<string, NumberedParts>();
  const before = new Map(former.map((step) => [step.id, step]));
  const together = pairedSketches(edited, before, steps);
  // Starts with the paired sketches and gains each recounted one. Their old and new drawings are
  // what `partsOfSketch` is given.
  const sketches = new Set(together.sketchIds);
  const pairs = bodies.length > 0 ? pairedCopies(edited, before, originOf) : [];
  const rows = bodies.length > 0 ? recountedBodyRows(edited, before, originOf) : [];
  const recounts = [
    ...[...bodies, ...rows].map((copies) => recountedBodies(copies, steps)),
    // One of a pair may be there without the other.
    ...pairs.map((copies) => {
      // Only these two are passed on, so a pair never makes `atPresent` see a face as gone or new
      // through `isGone` or `isNew`.
      const { copiesBefore, copiesNow } = recountedBodies(copies, steps);
      return { copiesBefore, copiesNow };
    }),
    ...together.recounts,
  ];
  const lacking: string[] = [];
  /** Who adds a hole by hand may well leave it without a screw. */
  const further = new Set<Recount>();
  const stepAfter = new Map(edited.map((step) => [step.id, step]));
  // The order matters: a step is followed with the recounts of the steps before it and its own,
  // never with those of later ones.
  const followed = mapChanged(edited, (step) => {
    const previous = before.get(step.id);
    // A step that the edit has added has no former state to follow from.
    if (!previous) return step;
    // Steps are compared by identity: one that the edit left alone is still the same object.
    if (step !== previous && isSketchFeature(step) && isSketchFeature(previous)) {
      const recounted = recountedCopies(previous, step, copiedParts);
      for (const copies of [...recounted, ...repeatedCopies(recounted, previous, step, copiedParts)]) {
        recounts.push(recountedSketch(step.id, previous, step, copies, steps));
        recounts.push(...recountedRows(step.id, copies, steps));
        sketches.add(step.id);
      }
    }
    const holes = step === previous ? undefined : addedHoles(previous, step);
    if (holes) {
      recounts.push(holes);
      // Remembered so that the labels at the end leave added holes out, while references do follow
      // them.
      further.add(holes);
    }
    // Until something has been recounted, there is nothing to follow.
    if (recounts.length === 0) return step;
    // On a second pass over the same edit, the step's references are already rewritten. The former
    // step then supplies the old names, and the step itself is kept, since following it twice
    // would apply the recount twice.
    const isDone = hasFollowedCopies(step, previous);
    singles.push(...singleEntries(isDone ? previous : step, steps));
    const awaitedByOthers = edgesAwaitedByOthers(step, former, steps);
    const changes = { recounts, pairs, sketchPairs: together.pairs, steps, awaitedByOthers };
    const inStep = isDone ? step : withEdgesInStep(step, previous, together.pairs, steps);
    const present = isDone ? step : mapMembers(inStep, (value) => follow(value, changes));
    if (present !== step) {
      countAsWritten(present, step);
      // Keyed by the new object and pointing to the former step, so `hasFollowedCopies` holds for
      // just this pair. An unchanged step is not recorded.
      followedFrom.set(present, previous);
    }
    lacking.push(...lackingEdges(present, bodies, pairs));
    const drawings = [...sketches].flatMap((id) => {
      // Takes only sketches that are there both before and after the edit.
      const [drawn, redrawn] = [before.get(id), stepAfter.get(id)];
      const isSketch = drawn && redrawn && isSketchFeature(drawn) && isSketchFeature(redrawn);
      return isSketch ? { former: drawn, present: redrawn } : [];
    });
    // The first of the three that has an answer wins. For edges, the names from before the rewrite
    // are needed, and these are in the former step if this one was already done.
    const parts =
      partsOfSketch(previous, present, drawings) ??
      partsOfSplit(previous, step, originOf) ??
      partsOfEdges(isDone ? previous : step, present, steps);
    // Set only after the step's own references were followed, so its parts count for later steps.
    if (parts) steps.set(step.id, parts);
    return present;
  });
  // `onAllCopies` keeps the entries it was given as the same objects and makes new ones for
  // further copies, so whatever is not in this set was added. If both of two copies have an entry
  // and the count becomes four, two are added and give two labels. If only one of the two had it,
  // none are.
  const known = new Set(singles);
  const patterns = recounts.filter((recount) => !further.has(recount));
  const withCopies = patterns.reduce<readonly Entry[]>((entries, recount) => onAllCopies(entries, recount), singles);
  lacking.push(...withCopies.filter((entry) => !known.has(entry)).map(labelOf));
  return { steps: followed, lacking };
}

/**
 * A reference that stands alone can be renamed or set waiting, but not multiplied: only a list can
 * take in further copies. Other objects are searched member by member.
 */
function follow(value: unknown, changes: Changes): unknown {
  if (Array.isArray(value)) return followList(value, changes);
  if (!isRecord(value)) return value;
  const entry = isReference(value) ? entryOf(value, changes.steps) : undefined;
  return entry ? atPresent(entry, changes) : mapMembers(value, (member) => follow(member, changes));
}

function followList(list: readonly unknown[], changes: Changes): readonly unknown[] {
  const entries = list.flatMap((item) => entryOf(item, changes.steps) ?? []);
  // Only a list made up wholly of references, bare or under `face`, is treated as a set of copies.
  // With one other item among three, there are 2 entries for 3 items, and each item is followed by
  // itself.
  if (entries.length < list.length) return mapChanged(list, (item) => follow(item, changes));
  const { steps } = changes;
  const pairedBodies = changes.pairs.reduce<readonly Entry[]>(
    (known, pair) => inStepAgain(known, pair, steps),
    entries,
  );
  // The pairs come before the recounts, so that the recounts work on the list with its pairs
  // already in step.
  const paired = changes.sketchPairs.reduce((known, pair) => sketchesInStepAgain(known, pair, steps), pairedBodies);
  const followed = changes.recounts.reduce<readonly Entry[]>(
    (all, recount) => onAllCopies(all, recount, changes.awaitedByOthers),
    paired,
  );
  // Taken after the pairs, so what these added counts as known. Only bare references added by a
  // recount can be dropped as duplicates below.
  const known = new Set(paired);
  const found = new Set<string>();
  const items = followed.flatMap((entry) => {
    const reference = atPresent(entry, changes);
    const name = [reference.bodyId, reference.key, ...(reference.signature.copies ?? [])].join(" ");
    // What was awaited is back by itself.
    if (!known.has(entry) && isReference(entry.item) && found.has(name)) return [];
    // Added entries come after the kept ones, so a reference that is back is noted here before its
    // added twin is reached. One that still waits isn't noted, as its face isn't there.
    if (reference.signature.awaited === undefined) found.add(name);
    return [withReference(entry.item, reference)];
  });
  // Returns the very list if each item is unchanged and in its place, so that the step isn't taken
  // for changed.
  return items.length === list.length && items.every((item, place) => item === list[place]) ? list : items;
}

/**
 * Gives the reference as it should stand now: renamed, waiting under its last known name, or the
 * same object if nothing changes.
 */
function atPresent({ reference, name }: Entry, { recounts, steps }: Changes): Reference {
  const { awaited, ...recorded } = reference.signature;
  const found = withNumbers(name.key, steps);
  const isGone = found === undefined || recounts.some((recount) => recount.isGone?.(name));
  // The key stays as it was, and the name goes into `awaited`, which `entryOf` prefers to the key
  // at the next edit. A reference that already waits is left alone.
  if (isGone) {
    return awaited === undefined
      ? { ...reference, signature: { ...recorded, awaited: found ?? withNumbersLeft(name.key, steps) } }
      : reference;
  }
  if (isOfPart(found) || (awaited !== undefined && !recounts.some((recount) => recount.isNew?.(name))))
    return reference;
  const { neighbours, copies } = name;
  // `copies` is compared by identity, so a list made anew counts as a change even with equal
  // contents.
  if (awaited === undefined && found === reference.key && copies === recorded.copies) return reference;
  // New numbers may change the order of the faces in an edge's key, so they are sorted again:
  // "b|a" becomes "a|b". A key with "~" keeps its order.
  const key = found.includes("~") ? found : found.split("|").toSorted(compareText).join("|");
  // `recorded` has no `awaited`, so a face that is back stops waiting. A neighbour for which no
  // number is found keeps its name.
  const signature = {
    ...recorded,
    ...(neighbours && { neighbours: neighbours.map((each) => withNumbers(each, steps) ?? each) }),
    ...(copies && { copies }),
  };
  return { ...reference, key, signature };
}
