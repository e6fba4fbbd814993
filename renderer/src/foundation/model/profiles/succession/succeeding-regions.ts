import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";

import { awaitedRegion, DELETED_REGION, isDeletedRegion } from "../../feature-kinds/profile-ref.ts";
import type { SketchFeature } from "../../sketch/sketch.ts";
import { findRedrawnRegion } from "../following/region-memory/redrawn-region.ts";
import { regionKeyEntities, regionKeyText } from "../region-keys.ts";
import type { SketchProfile } from "../sketch-profile.ts";

import { newInstances } from "./new-instances.ts";
import { changesOfCopies, regionChanges, type Drawing, type RegionChanges } from "./region-changes.ts";
import { isAround, isInSamePlace, regionAround } from "./region-places.ts";
import { samePart } from "./same-part.ts";
import { successors } from "./successors.ts";

type Keys = readonly string[];

/**
 * Tells which regions a step names after an edit of its sketch, given those that it named before. What is in doubt keeps
 * its key, and the kernel tells the user. Undefined for a large drawing whose regions nobody has looked for yet.
 */
export function succeedingRegions(
  previous: SketchFeature,
  edited: SketchFeature,
): ((keys: Keys, isCut?: boolean) => Keys) | undefined {
  const ofEach = regionChanges(previous, edited);
  if (!ofEach) return undefined;
  const { drawnAnew } = ofEach;
  const ofCopies = changesOfCopies(ofEach);
  const isOnlyCopied = firstCopies(previous, edited);
  return (named, isCut = false) => {
    const keys = withCopiesBack(named, ofEach);
    const changes = ofCopies && isAlikeOnCopies(keys, ofCopies) ? ofCopies : ofEach;
    const isFailing = keys.every(isDeletedRegion);
    if (!isFailing) {
      const succeeding = withoutFilledHoles(keys, succeedingKeys(keys, changes, isCut), changes);
      return succeeding.filter((key, place) => place < keys.length || !isOnlyCopied(key));
    }
    return drawnAnew.length === 1 ? drawnAnew.map(({ key }) => key) : keys;
  };
}

/** Tells regions that are nothing but copies of a new pattern: whoever wants these, too, picks them. */
function firstCopies({ patterns = [] }: SketchFeature, edited: SketchFeature): (key: string) => boolean {
  const added = edited.patterns?.filter(({ id }) => !patterns.some((former) => former.id === id)) ?? [];
  const copies = new Set(added.flatMap(({ created }) => created));
  return (key) => copies.size > 0 && regionKeyEntities(key).every((id) => copies.has(id));
}

/** Whether a step treats all copies in a pattern alike, and these and what they cross tell all regions apart. */
function isAlikeOnCopies(keys: Keys, { before, outlinesAround }: RegionChanges): boolean {
  const regions = [...before.regions.values()];
  if (!regions.every(outlinesAround)) return false;
  const parts = groupBy(regions, (region) => outlinesAround(region)?.join(" "));
  return [...parts.values()].every((part) => new Set(part.map(({ key }) => keys.includes(key))).size === 1);
}

function succeedingKeys(keys: Keys, changes: RegionChanges, isCut: boolean): Keys {
  const { before, after, kept, fresh, outlinesAround } = changes;
  const isOfPart = (region: SketchProfile, old: SketchProfile): boolean =>
    sameContent(outlinesAround(region), outlinesAround(old));
  // In an empty sketch the outline may yet be drawn anew.
  if (after.regions.size === 0) return keys;
  const known = keys.map((key) => before.regions.get(key) ?? foundBefore(key, keys, before));
  const named = new Set(known.flatMap((region) => region?.key ?? []));
  const letters = newLetters(keys, changes);
  const splitOff = [...letters.further];
  const taken = new Set(letters.successors.values());
  /** Regions that were merged have one successor. */
  const take = (found: Keys): Keys => {
    const free = found.filter((key) => !taken.has(key));
    for (const key of free) taken.add(key);
    return free;
  };
  const succeeding = keys.map((key, place) => {
    if (letters.successors.has(key)) return letters.successors.get(key);
    const back = before.regions.has(key) ? undefined : regionBack(key, keys, changes);
    if (back || isDeletedRegion(key)) return back?.key ?? key;
    const old = known[place];
    const edge = regionKeyEntities(old?.key ?? key).filter((id) => after.curves.has(id));
    const isKept = old !== undefined && kept.has(old.key);
    const same = old && (!isKept || fresh.size > 0) ? samePart(old, named, changes) : [];
    if (same === "gone") return isKept ? key : deleted(key, changes);
    // Further pieces of a part may have come to the one that kept its key.
    const inPlace = isKept ? [old, ...same.filter((region) => isOfPart(region, old))] : same;
    const found = inPlace.length > 0 ? inPlace : successors(old, edge, named, changes, isCut);
    if (found.length === 0) return edge.length > 0 ? key : deleted(key, changes);
    const [first, ...others] = take(found.map((region) => region.key));
    splitOff.push(...others);
    return first;
  });
  // No other region's number depends on the last places.
  const last = succeeding.findLastIndex((key) => key !== undefined);
  const others = [...splitOff, ...newInstances(keys, changes)].filter((key) => !succeeding.includes(key));
  return [...succeeding.slice(0, last + 1).map((key) => key ?? DELETED_REGION), ...new Set(others)];
}

function deleted(key: string, { after }: RegionChanges): string {
  const awaited = new Set(after.sketch.patterns?.flatMap(({ earlier = {} }) => Object.values(earlier)));
  return regionKeyEntities(key).some((id) => awaited.has(id)) ? awaitedRegion(key) : DELETED_REGION;
}

const withCopiesBack = (keys: Keys, { after }: RegionChanges): Keys => {
  const back = new Map([...after.regions.keys()].map((key) => [awaitedRegion(key), key]));
  return keys.map((key) => back.get(key) ?? key);
};

interface NewLetters {
  /** Undefined for those that have none in their place. */
  readonly successors: ReadonlyMap<string, string | undefined>;
  readonly further: Keys;
}

/** A step on all letters of a text is one on all that is written there now, whatever contours that has. */
function newLetters(keys: Keys, { before, after }: RegionChanges): NewLetters {
  const succeeding = new Map<string, string | undefined>();
  const further: string[] = [];
  const now = lettersOf(after);
  for (const [text, old] of lettersOf(before)) {
    const written = now.get(text);
    if (!written || !old.every((key) => keys.includes(key))) continue;
    const added = written.filter((key) => !old.includes(key));
    for (const key of old) succeeding.set(key, written.includes(key) ? key : added.shift());
    further.push(...added);
  }
  return { successors: succeeding, further };
}

/** For each text the keys of its regions. */
const lettersOf = ({ regions }: Drawing): ReadonlyMap<string | undefined, Keys> =>
  groupBy(
    [...regions.keys()].filter((key) => regionKeyText(key) !== undefined),
    regionKeyText,
  );

/**
 * A region that was gone before this edit, and looks as it did. Where the step has lost a single one without its key, that
 * is the one in or around the others.
 */
function regionBack(key: string, keys: Keys, { before, after, fresh }: RegionChanges): SketchProfile | undefined {
  const { regionMemory = [], entities } = before.sketch;
  const free = [...fresh.keys()].filter((region) => !keys.includes(region.key));
  const lookFor = (lost: string): SketchProfile | undefined => {
    const found = findRedrawnRegion(lost, free, { entities, regionMemory });
    return found?.evidence === "geometry" ? found.region : undefined;
  };
  if (key !== DELETED_REGION) return after.regions.get(key) ?? lookFor(key);
  if (keys.indexOf(key) !== keys.lastIndexOf(key)) return undefined;
  const others = keys.flatMap((other) => after.regions.get(other) ?? []);
  const isNested = (region: SketchProfile): boolean =>
    others.some((other) => isAround(other, region.sample) || isAround(region, other.sample));
  const gone = regionMemory.flatMap((entry) => (before.regions.has(entry.key) ? [] : (lookFor(entry.key) ?? [])));
  const [region, another] = new Set(gone.filter((found) => after.solid.has(found) && isNested(found)));
  return another ? undefined : region;
}

/** What the kernel took for a region that was redrawn earlier. */
function foundBefore(key: string, keys: Keys, { sketch, regions }: Drawing): SketchProfile | undefined {
  const free = [...regions.values()].filter((region) => !keys.includes(region.key));
  const found = isDeletedRegion(key) ? undefined : findRedrawnRegion(key, free, sketch);
  return found?.evidence !== "only" || regions.size === 1 ? found?.region : undefined;
}

/**
 * A new hole can get the ids, and so the key, of what was deleted; then the step would fill it. What is still in its place
 * is no new hole, even if the one around it is gone.
 */
function withoutFilledHoles(keys: Keys, succeeding: Keys, { before, after }: RegionChanges): Keys {
  return succeeding.map((key, place) => {
    const [old, region] = [before.regions.get(key), after.regions.get(key)];
    const isHoleNow = key === keys[place] && old && region && before.solid.has(old) && !after.solid.has(region);
    const around =
      isHoleNow && !isInSamePlace(before.boxes.get(old), after.boxes.get(region))
        ? regionAround(region, after)
        : undefined;
    return around && succeeding.includes(around.key) ? DELETED_REGION : key;
  });
}
