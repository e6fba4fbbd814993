import { dist2, dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import type { Sketch } from "../../../sketch/sketch.ts";
import { regionKeyEntities } from "../../region-keys.ts";
import { readySketchProfiles } from "../../sketch-profiles.ts";

import { changedRegion, changedRegions, openOutlines, takesPlaceOf, type ChangedRegion } from "./changed-regions.ts";
import { directedCurves, linesAgainst, withFormerIds } from "./former-ids.ts";
import { keepRetracedIds } from "./keep-retraced-ids.ts";
import { placesInGaps, type PlaceInGap } from "./places-in-gaps.ts";

/** Curves of a region that run this much alike, by the cosine between them, can stand for each other. */
const ALIKE = 0.9;
/** The same for curves that also follow the same neighbours. */
const ALIKE_IN_ORDER = 0.8;
const PARALLEL = 0.9999;
/** As near as two curves lie that are meant to be in one place. */
const SAME_PLACE = 1e-3;

interface Redrawn {
  readonly from: string;
  readonly to: string;
  readonly certainty: number;
  readonly distance: number;
  /** One of several curves in the gap that a single one has left, and not parallel to that. */
  readonly isLeaningPart: boolean;
}

/**
 * Gives curves that were drawn in place of deleted ones the ids of those, so that steps find the faces and edges along
 * them again. What was drawn elsewhere, or runs another way, is something new, unless nothing else closes the gap.
 */
export function keepRedrawnIds<Edited extends Sketch>(drawn: Edited, previous: Sketch): Edited {
  const sketch = keepRetracedIds(drawn, previous);
  const [ids, oldIds] = [sketch, previous].map(({ entities }) => new Set(entities.map(({ id }) => id)));
  const [now, before] = [readySketchProfiles(sketch), readySketchProfiles(previous)];
  if (!ids || !oldIds || !now || !before) return sketch;
  // Copies that a pattern gets back have their former ids already.
  const patterns = new Set(previous.patterns?.map(({ id }) => id));
  const copies = new Set(sketch.patterns?.flatMap(({ id, created }) => (patterns.has(id) ? created : [])));
  // The outlines of texts are no entities of their own.
  const isFresh = (id: string): boolean => ids.has(id) && !oldIds.has(id) && !copies.has(id);
  const open = openOutlines(previous);
  const openIds = new Set(open.flatMap(({ key }) => regionKeyEntities(key)));
  const isGone = (id: string): boolean => (oldIds.has(id) || openIds.has(id)) && !ids.has(id);
  const gone = [...changedRegions(before, isGone), ...open.map((region) => changedRegion(region, isGone))];
  if (gone.length === 0) return sketch;
  const found = changedRegions(now, isFresh).flatMap((region) => {
    const places = placesInGaps(idsAround(region), isFresh);
    return gone
      .filter((old) => takesPlaceOf(region, old))
      .flatMap((old) => withoutDoubt(redrawnEdges(region, places, old, placesInGaps(idsAround(old), isGone))));
  });

  const former = {
    entities: [...previous.entities, ...(previous.regionMemory ?? []).flatMap(({ outline = [] }) => outline)],
  };
  const directed = directedCurves(sketch);
  const isAgainst = linesAgainst(sketch, former);
  const wouldSwapSides = (from: string, to: string): boolean =>
    directed.has(from) && isAgainst(from, to) && before.some(({ key }) => isToldBySide(key, to));
  const names = new Map<string, string>();
  const taken = new Set<string>();
  for (const { from, to } of found.toSorted((a, b) => b.certainty - a.certainty || a.distance - b.distance)) {
    if (names.has(from) || taken.has(to) || wouldSwapSides(from, to)) continue;
    names.set(from, to);
    taken.add(to);
  }
  return withFormerIds(sketch, former, names);
}

const idsAround = ({ region }: ChangedRegion): readonly string[] => region.outer.pieces.map(({ entityId }) => entityId);

const isToldBySide = (key: string, lineId: string): boolean =>
  key.includes("@") && regionKeyEntities(key).includes(lineId);

type Places = ReadonlyMap<string, PlaceInGap>;

const redrawnEdges = (region: ChangedRegion, places: Places, old: ChangedRegion, oldPlaces: Places) =>
  region.edges.flatMap(({ entityId: from, curve }) =>
    old.edges.flatMap(({ entityId: to, curve: oldCurve }): readonly Redrawn[] => {
      const [middle, oldMiddle] = [middleOf(curve), middleOf(oldCurve)];
      const [place, oldPlace] = [places.get(from), oldPlaces.get(to)];
      const likeness = dot2(middle.along, oldMiddle.along);
      const certainty = certaintyOf(place, oldPlace, {
        isSameKind: curve.kind === oldCurve.kind,
        likeness,
        isInPlace: () => isOn(middle.at, oldCurve) || isOn(oldMiddle.at, curve),
      });
      const isPart = place?.between === oldPlace?.between && oldPlace?.count === 1 && place?.count !== 1;
      const isLeaningPart = isPart && certainty === 1 && likeness < PARALLEL;
      const distance = dist2(middle.at, oldMiddle.at);
      return certainty > 0 ? [{ from, to, certainty, distance, isLeaningPart }] : [];
    }),
  );

/** A side that became several leaning ones is none of them. */
function withoutDoubt(found: readonly Redrawn[]): readonly Redrawn[] {
  const leaning = groupBy(
    found.filter(({ isLeaningPart }) => isLeaningPart),
    ({ to }) => to,
  );
  return found.filter(({ to, isLeaningPart }) => !isLeaningPart || leaning.get(to)?.length === 1);
}

interface Likeness {
  readonly isSameKind: boolean;
  /** The cosine between them. */
  readonly likeness: number;
  readonly isInPlace: () => boolean;
}

/** 0 for curves that have nothing to do with each other. */
function certaintyOf(
  place: PlaceInGap | undefined,
  old: PlaceInGap | undefined,
  { isSameKind, likeness, isInPlace }: Likeness,
): number {
  const isSameGap = place?.between === old?.between && place?.count === old?.count;
  if (isSameGap && place?.count === 1) return 3;
  // Of a whole outline nothing tells which curve is the first.
  const isOrdered = isSameGap && place !== undefined && place.between !== "";
  if (!isSameKind || likeness <= (isOrdered ? ALIKE_IN_ORDER : ALIKE)) return 0;
  if (isOrdered && place.place !== old?.place) return 0;
  return isInPlace() ? 2 : 1;
}

const isOn = (point: Vec2, curve: Curve2D): boolean => closestPointOnCurve(curve, point).distance < SAME_PLACE;

const middleOf = (curve: Curve2D) => ({ at: curvePoint(curve, 0.5), along: curveTangent(curve, 0.5) });
