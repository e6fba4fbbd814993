import { dot2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";

import { DELETED_REGION } from "../feature-kinds/profile-ref.ts";
import { sketchCurves } from "../sketch/entity-curves.ts";
import { entityMap, type SketchFeature } from "../sketch/sketch.ts";

import { lastingOutlines, type LastingOutlines } from "./lasting-outlines.ts";
import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import { findRedrawnRegion } from "./redrawn-region.ts";
import { regionKeyEntities, regionKeyText } from "./region-keys.ts";
import { boundaryIds, type SketchProfile } from "./sketch-profile.ts";
import { readySketchProfiles } from "./sketch-profiles.ts";
import { solidRegions } from "./solid-regions.ts";

interface Drawing {
  readonly sketch: SketchFeature;
  readonly curves: ReadonlyMap<string, Curve2D>;
  readonly regions: ReadonlyMap<string, SketchProfile>;
  readonly solid: ReadonlySet<SketchProfile>;
  readonly boxes: ReadonlyMap<SketchProfile, Box2>;
}

interface Edit {
  readonly before: Drawing;
  readonly after: Drawing;
  /** The keys that name the same region as before. */
  readonly kept: ReadonlySet<string>;
  /** The old regions without such a key. */
  readonly lost: readonly SketchProfile[];
  /** The other new regions, and the curves that bound them and their holes. */
  readonly fresh: ReadonlyMap<SketchProfile, ReadonlySet<string>>;
  /** Those of them that have none of the old curves. */
  readonly drawnAnew: readonly SketchProfile[];
  /** Looked for when they are first needed. */
  readonly outlines: LastingOutlines;
}

type Keys = readonly string[];

/**
 * Tells which regions a step names after an edit of its sketch, given those that it named before. What is in doubt keeps
 * its key, and the kernel tells the user. Undefined for a large drawing whose regions nobody has looked for yet.
 */
export function succeedingRegions(previous: SketchFeature, edited: SketchFeature): ((keys: Keys) => Keys) | undefined {
  const [before, after] = [drawingOf(previous), drawingOf(edited, previous)];
  if (!before || !after) return undefined;
  const kept = keptKeys(before, after);
  const fresh = new Map(
    [...after.regions.values()].flatMap((region) =>
      kept.has(region.key) ? [] : [[region, new Set(boundaryIds(region))]],
    ),
  );
  const drawnAnew = [...fresh.keys()].filter(({ key }) => !regionKeyEntities(key).some((id) => before.curves.has(id)));
  const lost = [...before.regions.values()].filter(({ key }) => !kept.has(key));
  let outlines: LastingOutlines | undefined;
  const edit: Edit = {
    before,
    after,
    kept,
    lost,
    fresh,
    drawnAnew,
    get outlines() {
      return (outlines ??= lastingOutlines({ ...before, changed: lost }, { ...after, changed: [...fresh.keys()] }));
    },
  };
  return (keys) => {
    const isFailing = keys.every((key) => key === DELETED_REGION);
    if (!isFailing) return withoutFilledHoles(keys, succeedingKeys(keys, edit), edit);
    return drawnAnew.length === 1 ? drawnAnew.map(({ key }) => key) : keys;
  };
}

/** Keys that count regions with the same curves, as "c1+c2#0", pass to their neighbours when one is added or goes. */
function keptKeys({ regions: before }: Drawing, { regions: after }: Drawing): ReadonlySet<string> {
  const [alikeBefore, alikeNow] = [before, after].map((regions) => groupBy(regions.keys(), withoutCount));
  const isKept = (key: string): boolean =>
    before.has(key) && alikeBefore?.get(withoutCount(key))?.length === alikeNow?.get(withoutCount(key))?.length;
  return new Set([...after.keys()].filter(isKept));
}

const withoutCount = (key: string): string => key.replace(/#.*/, "");

/** Lines that were turned round since the previous sketch count in their old direction. */
function drawingOf(sketch: SketchFeature, previous = sketch): Drawing | undefined {
  const profiles = readySketchProfiles(sketch);
  if (!profiles) return undefined;
  const regions = new Map(profiles.map((region) => [region.key, region]));
  const boxes = new Map(profiles.map((region) => [region, polygonBox(regionPolygon(region.outer))]));
  const [now, earlier] = [entityMap(sketch), entityMap(previous)];
  const isTurned = (id: string): boolean => {
    const [line, old] = [now.get(id), earlier.get(id)];
    return line?.kind === "line" && old?.kind === "line" && (line.a === old.b || line.b === old.a);
  };
  const curves = new Map(sketchCurves(sketch).map(({ id, curve }) => [id, isTurned(id) ? reverseCurve(curve) : curve]));
  return { sketch, curves, regions, solid: new Set(solidRegions(profiles)), boxes };
}

function succeedingKeys(keys: Keys, edit: Edit): Keys {
  const { before, after, kept } = edit;
  // In an empty sketch the outline may yet be drawn anew.
  if (after.regions.size === 0) return keys;
  const known = keys.map((key) => before.regions.get(key) ?? foundBefore(key, keys, before));
  const named = new Set(known.flatMap((region) => region?.key ?? []));
  const letters = newLetters(keys, edit);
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
    const back = before.regions.has(key) ? undefined : regionBack(key, keys, edit);
    if (back || key === DELETED_REGION) return back?.key ?? key;
    const old = known[place];
    const edge = regionKeyEntities(old?.key ?? key).filter((id) => after.curves.has(id));
    const found = old && kept.has(old.key) ? [old] : successors(old, edge, named, edit);
    if (found.length === 0) return edge.length > 0 ? key : DELETED_REGION;
    const [first, ...others] = take(found.map((region) => region.key));
    splitOff.push(...others);
    return first;
  });
  // No other region's number depends on the last places.
  const last = succeeding.findLastIndex((key) => key !== undefined);
  const others = splitOff.filter((key) => !succeeding.includes(key));
  return [...succeeding.slice(0, last + 1).map((key) => key ?? DELETED_REGION), ...new Set(others)];
}

interface NewLetters {
  /** Undefined for those that have none in their place. */
  readonly successors: ReadonlyMap<string, string | undefined>;
  readonly further: Keys;
}

/** A step on all letters of a text is one on all that is written there now, whatever contours that has. */
function newLetters(keys: Keys, { before, after }: Edit): NewLetters {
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
function regionBack(key: string, keys: Keys, { before, after, fresh }: Edit): SketchProfile | undefined {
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
  const found = key === DELETED_REGION ? undefined : findRedrawnRegion(key, free, sketch);
  return found?.evidence !== "only" || regions.size === 1 ? found?.region : undefined;
}

/**
 * The new regions that the old one has become; none when that is in doubt. What was all that an outline holds still is,
 * wherever that was moved. `edge` is what is left of the old one's curves.
 */
function successors(
  old: SketchProfile | undefined,
  edge: Keys,
  named: ReadonlySet<string>,
  edit: Edit,
): readonly SketchProfile[] {
  const { lost, fresh, outlines } = edit;
  if (!old) return inPlaceOf(old, edge, named, [...fresh.keys()], edit);
  const outline = outlines.around.get(old);
  // A hole that crosses the edge of its plate stays open, and its own edge comes and goes with it.
  const candidates = [...fresh.keys()].filter((region) => outlines.around.get(region) === outline);
  const ownEdge = edge.filter((id) => (outlines.curves.get(id) ?? outline) === outline);
  const inPlace = (): readonly SketchProfile[] =>
    inPlaceOf(old, ownEdge.length > 0 ? ownEdge : edge, named, candidates, edit);
  const alike = lost.filter((region) => outlines.around.get(region) === outline);
  if (outline === undefined || !alike.every(({ key }) => named.has(key))) return inPlace();
  const found = alike.length > 1 ? inPlace() : [];
  if (found.length > 0) return found;
  const outlineIds = regionKeyEntities(outline);
  const inside = candidates.filter(
    (region) => !outlines.enclosed.has(region) || outlineIds.some((id) => fresh.get(region)?.has(id)),
  );
  const place = alike.indexOf(old);
  const part = inside.slice(place, place === alike.length - 1 ? undefined : place + 1);
  return part.length > 0 ? part : inside;
}

/** The new regions that lie where the old one was. */
function inPlaceOf(
  old: SketchProfile | undefined,
  edge: Keys,
  named: ReadonlySet<string>,
  candidates: readonly SketchProfile[],
  { before, after, lost, fresh, drawnAnew, outlines }: Edit,
): readonly SketchProfile[] {
  const box = old && before.boxes.get(old);
  /** Alike and near the old one. */
  const around = candidates.filter((region) => {
    const itsBox = after.boxes.get(region);
    if (!box || !itsBox || !boxesOverlap(box, itsBox, 0)) return false;
    return isOnSameSide(old, before, region, after) ?? before.solid.has(old) === after.solid.has(region);
  });
  const isBeside = (region: SketchProfile, id: string): boolean => fresh.get(region)?.has(id) ?? false;
  const beside = edge.length > 0 ? candidates.filter((region) => edge.some((id) => isBeside(region, id))) : drawnAnew;
  const isOnlyOne = beside.length === 1 && (edge.length > 0 || after.regions.size === 1);
  const parts = isOnlyOne
    ? beside
    : around.filter(
        (region) => old && beside.includes(region) && (isAround(old, region.sample) || isAround(region, old.sample)),
      );
  if (parts.length === 0 || !edge.every((id) => parts.some((part) => isBeside(part, id)))) return [];
  const isContested = around.some((region) => old && !parts.includes(region) && reachesInto(region, old));
  const takesMore = lost.some(
    (other) =>
      !named.has(other.key) &&
      (!old || outlines.around.get(other) === outlines.around.get(old)) &&
      (before.solid.has(other) || (old && !before.solid.has(old))) &&
      parts.some((part) => contains(part, other.sample) && isOnSameSide(other, before, part, after) !== false),
  );
  return isContested || takesMore ? [] : parts;
}

/**
 * Undefined for regions without a common curve. Where a hole moves over the edge of its plate, what lies in the hole is
 * on the other side of its curve than the plate.
 */
function isOnSameSide(old: SketchProfile, before: Drawing, region: SketchProfile, after: Drawing): boolean | undefined {
  const oldSides = sidesOf(old, before);
  const common = [...sidesOf(region, after)].filter(([id]) => oldSides.has(id));
  return common.length === 0 ? undefined : common.every(([id, side]) => side * (oldSides.get(id) ?? 0) >= 0);
}

const knownSides = new WeakMap<SketchProfile, ReadonlyMap<string, number>>();

/** For each curve around the region and its holes 1 if the region lies to its left, -1 to its right, 0 on both sides. */
function sidesOf(region: SketchProfile, { curves }: Drawing): ReadonlyMap<string, number> {
  const known = knownSides.get(region);
  if (known) return known;
  const sides = new Map<string, number>();
  for (const { entityId, curve } of [region.outer, ...region.holes].flatMap(({ pieces }) => pieces)) {
    const whole = curves.get(entityId);
    if (!whole) continue;
    const along = curveTangent(whole, curveParameterOf(whole, curvePoint(curve, 0.5)));
    const side = Math.sign(dot2(along, curveTangent(curve, 0.5)));
    sides.set(entityId, (sides.get(entityId) ?? side) === side ? side : 0);
  }
  knownSides.set(region, sides);
  return sides;
}

/** Looks a little inside the region's edge, which may touch the other's. */
const reachesInto = ({ outer }: SketchProfile, other: SketchProfile): boolean =>
  regionPolygon(outer).some(([x, y], place, corners) => {
    const [u, v] = corners[(place + 1) % corners.length] ?? [x, y];
    return contains(other, [(x + u) / 2 - 0.05 * (v - y), (y + v) / 2 + 0.05 * (u - x)]);
  });

const contains = (region: SketchProfile, point: Vec2): boolean =>
  isAround(region, point) && !region.holes.some((hole) => pointInPolygon(point, regionPolygon(hole)));

/** Also where it has a hole, which may have moved there. */
const isAround = ({ outer }: SketchProfile, point: Vec2): boolean => pointInPolygon(point, regionPolygon(outer));

/**
 * A new hole can get the ids, and so the key, of what was deleted; then the step would fill it. What is still in its place
 * is no new hole, even if the one around it is gone.
 */
function withoutFilledHoles(keys: Keys, succeeding: Keys, { before, after }: Edit): Keys {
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

const isInSamePlace = (a: Box2 | undefined, b: Box2 | undefined): boolean =>
  a !== undefined && b !== undefined && a.every((value, i) => Math.abs(value - (b[i] ?? Number.NaN)) < 1e-6);

const regionAround = (region: SketchProfile, { regions }: Drawing): SketchProfile | undefined =>
  [...regions.values()]
    .filter((other) => other !== region && isAround(other, region.sample))
    .toSorted((a, b) => a.outer.area - b.outer.area)[0];
