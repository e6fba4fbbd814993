import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { regionKeyEntities } from "../region-keys.ts";
import type { SketchProfile } from "../sketch-profile.ts";

import { joinsOutlines } from "./joins-outlines.ts";
import type { RegionChanges } from "./region-changes.ts";
import { contains, isAround, isOnSameSide, reachesInto } from "./region-places.ts";

type Keys = readonly string[];
type Regions = readonly SketchProfile[];

/**
 * The new regions that the old one has become; none when that is in doubt. What was all that an outline holds still is,
 * wherever that was moved. `edge` is what is left of the old one's curves.
 */
export function successors(
  old: SketchProfile | undefined,
  edge: Keys,
  named: ReadonlySet<string>,
  changes: RegionChanges,
  isCut: boolean,
): Regions {
  if (!old) return onlyOneAt(edge, named, changes);
  const found = successorsOf(old, edge, named, changes);
  // What is drawn across a pocket's edge widens the pocket.
  if (isCut) return found;
  // A slot that is drawn across its edge stays open, as a hole does. What takes in a whole side divides it, though, and
  // beside ears that the step joins to their plate, another outline is one more of them.
  const open = found.filter((region) => !changes.outlines.enclosed.has(region));
  const isSlot = open.length < found.length && coverEdge(open, edge, changes) && !joinsOutlines(named, changes.before);
  return isSlot ? open : found;
}

function successorsOf(old: SketchProfile, edge: Keys, named: ReadonlySet<string>, changes: RegionChanges): Regions {
  const { lost, fresh, outlines } = changes;
  const outline = outlines.around.get(old);
  // A hole that crosses the edge of its plate stays open, and its own edge comes and goes with it.
  const candidates = [...fresh.keys()].filter((region) => outlines.around.get(region) === outline);
  const ownEdge = edge.filter((id) => (outlines.curves.get(id) ?? outline) === outline);
  const inPlace = (): readonly SketchProfile[] =>
    inPlaceOf(old, ownEdge.length > 0 ? ownEdge : edge, named, candidates, changes);
  const isMeant = (region: SketchProfile): boolean => named.has(region.key) || !wasOnlyInSlot(region, old, changes);
  const alike = lost.filter((region) => outlines.around.get(region) === outline && isMeant(region));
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

/** What a step leaves out of a slot goes with the slot's outline. */
const wasOnlyInSlot = (region: SketchProfile, old: SketchProfile, { outlines }: RegionChanges): boolean =>
  outlines.enclosed.has(region) ||
  outlines.gone.some((inside) => pointInPolygon(region.sample, inside) && !pointInPolygon(old.sample, inside));

/** Where nothing tells how the old region looked: the only new one at what is left of its edge. */
function onlyOneAt(edge: Keys, named: ReadonlySet<string>, changes: RegionChanges): Regions {
  const { before, lost, fresh } = changes;
  const { beside, isCertain } = besideEdge(edge, [...fresh.keys()], changes);
  if (!isCertain || !coverEdge(beside, edge, changes)) return [];
  const others = lost.filter((other) => !named.has(other.key) && before.solid.has(other));
  return others.some((other) => takePlaceOf(beside, other, changes)) ? [] : beside;
}

/** The new regions that lie where the old one was. */
function inPlaceOf(
  old: SketchProfile,
  edge: Keys,
  named: ReadonlySet<string>,
  candidates: Regions,
  changes: RegionChanges,
): Regions {
  const { before, after, lost, outlines } = changes;
  const box = before.boxes.get(old);
  /** Alike and near the old one. */
  const around = candidates.filter((region) => {
    const itsBox = after.boxes.get(region);
    if (!box || !itsBox || !boxesOverlap(box, itsBox, 0)) return false;
    return isOnSameSide(old, before, region, after) ?? before.solid.has(old) === after.solid.has(region);
  });
  const { beside, isCertain } = besideEdge(edge, candidates, changes);
  const parts = isCertain
    ? beside
    : around.filter(
        (region) => beside.includes(region) && (isAround(old, region.sample) || isAround(region, old.sample)),
      );
  if (!coverEdge(parts, edge, changes)) return [];
  const isContested = around.some((region) => !parts.includes(region) && reachesInto(region, old));
  const others = lost.filter(
    (other) =>
      !named.has(other.key) &&
      !wasOnlyInSlot(other, old, changes) &&
      outlines.around.get(other) === outlines.around.get(old) &&
      (before.solid.has(other) || !before.solid.has(old)),
  );
  return isContested || others.some((other) => takePlaceOf(parts, other, changes)) ? [] : parts;
}

/** The new regions at what is left of an old one's edge, and whether that can only have become the one that is there. */
function besideEdge(
  edge: Keys,
  candidates: Regions,
  { after, fresh, drawnAnew }: RegionChanges,
): { readonly beside: Regions; readonly isCertain: boolean } {
  if (edge.length === 0) return { beside: drawnAnew, isCertain: drawnAnew.length === 1 && after.regions.size === 1 };
  const beside = candidates.filter((region) => edge.some((id) => fresh.get(region)?.has(id)));
  return { beside, isCertain: beside.length === 1 };
}

/** Whether there are any, and no curve of the edge is without one. */
const coverEdge = (regions: Regions, edge: Keys, { fresh }: RegionChanges): boolean =>
  regions.length > 0 && edge.every((id) => regions.some((region) => fresh.get(region)?.has(id)));

const takePlaceOf = (regions: Regions, old: SketchProfile, { before, after }: RegionChanges): boolean =>
  regions.some((region) => contains(region, old.sample) && isOnSameSide(old, before, region, after) !== false);
