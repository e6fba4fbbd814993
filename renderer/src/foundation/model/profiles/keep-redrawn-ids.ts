/*
 * Matches new curves with deleted ones and renames them to the old ids. Regions with new curves on
 * their outline are paired with regions that lost some, if they overlap and one holds the other's
 * sample point. Within these pairs curves are matched by the gap they close or by how they run,
 * and the matches collect in `names`, which `withFormerIds` applies at the end. While regions
 * aren't ready, only the retraced ids are kept.
 */
import { dist2, dot2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { Sketch } from "../sketch/sketch.ts";

import { directedCurves, linesAgainst, withFormerIds } from "./former-ids.ts";
import { keepRetracedIds } from "./keep-retraced-ids.ts";
import { loneCurves } from "./lone-curves.ts";
import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import { regionKeyEntities } from "./region-keys.ts";
import type { ProfilePiece, SketchProfile } from "./sketch-profile.ts";
import { readySketchProfiles, sketchProfiles } from "./sketch-profiles.ts";
import { solidRegions } from "./solid-regions.ts";

/** Curves of a region that run this much alike, by the cosine between them, can stand for each other. */
const ALIKE = 0.9;
/** As near as two curves lie that are meant to be in one place. */
const SAME_PLACE = 1e-3;

interface Redrawn {
  readonly from: string;
  readonly to: string;
  /** Beyond doubt; the others only run alike. */
  readonly isInPlace: boolean;
  /**
   * Between the middles of two edges, or between the sample points of the regions where a curve
   * closes a gap.
   */
  readonly distance: number;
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
  // The outlines of texts are no entities of their own.
  const isFresh = (id: string): boolean => ids.has(id) && !oldIds.has(id);
  const open = openOutlines(previous);
  const openIds = new Set(open.flatMap(({ key }) => regionKeyEntities(key)));
  // A curve may also have gone in an earlier edit, and is then known only from the outline of a
  // region still open.
  const isGone = (id: string): boolean => (oldIds.has(id) || openIds.has(id)) && !ids.has(id);
  const gone = [...changedRegions(before, isGone), ...open.map((region) => changedRegion(region, isGone))];
  const pairs = changedRegions(now, isFresh).flatMap((region) =>
    gone.flatMap((old) => (takesPlaceOf(region, old) ? [{ region, old }] : [])),
  );
  const names = new Map<string, string>();
  const taken = new Set<string>();
  // A curve matched in an earlier pass goes by its old id here, so it is no longer fresh and can
  // serve as a known neighbour of the next gap.
  const nameOf = (id: string): string => names.get(id) ?? id;
  const closingGaps = ({ region, old }: Replacement): readonly Redrawn[] => {
    const closing = loneCurves(idsAround(region).map(nameOf), isFresh);
    const missing = loneCurves(idsAround(old), (id) => isGone(id) && !taken.has(id));
    return [...closing].flatMap(([gap, from]) => {
      const to = missing.get(gap);
      const distance = dist2(region.region.sample, old.region.sample);
      return to === undefined ? [] : [{ from, to, isInPlace: true, distance }];
    });
  };
  const former = {
    entities: [...previous.entities, ...(previous.regionMemory ?? []).flatMap(({ outline = [] }) => outline)],
  };
  const directed = directedCurves(sketch);
  const isAgainst = linesAgainst(sketch, former);
  // A key with "@" tells regions apart by the side of a line. If a new line runs against the old
  // one, the old id would turn such a key to the region on the other side.
  const wouldSwapSides = (from: string, to: string): boolean =>
    directed.has(from) && isAgainst(from, to) && before.some(({ key }) => isToldBySide(key, to));
  // Gaps come first, as their neighbours settle the match. Edges that run alike come next, and
  // what they name may leave a single curve open in an outline, which the last pass then closes.
  for (const find of [closingGaps, redrawnEdges, closingGaps]) {
    for (const { from, to } of pairs.flatMap(find).toSorted(surestFirst)) {
      // The surest match wins: each new curve gets at most one old id, and each old id goes to one
      // curve.
      if (names.has(from) || taken.has(to) || wouldSwapSides(from, to)) continue;
      names.set(from, to);
      taken.add(to);
    }
  }
  return withFormerIds(sketch, former, names);
}

const isToldBySide = (key: string, lineId: string): boolean =>
  key.includes("@") && regionKeyEntities(key).includes(lineId);

/**
 * In place beats near: a match in place at distance 5 comes before one that only runs alike at
 * 0.2.
 */
const surestFirst = (a: Redrawn, b: Redrawn): number =>
  Number(b.isInPlace) - Number(a.isInPlace) || a.distance - b.distance;

interface Replacement {
  readonly region: ChangedRegion;
  readonly old: ChangedRegion;
}

const idsAround = ({ region }: ChangedRegion): readonly string[] => region.outer.pieces.map(({ entityId }) => entityId);

interface ChangedRegion {
  readonly region: SketchProfile;
  readonly box: Box2;
  /** The curves in question, with the region to their left. */
  readonly edges: readonly ProfilePiece[];
  /** Of a region that was lost earlier nobody knows. */
  readonly isSolid: boolean | undefined;
}

type IdTest = (id: string) => boolean;

/**
 * Only the outer loop decides; a region with a changed hole alone is left out. Which ones are
 * solid is worked out from all regions, not just the changed ones.
 */
function changedRegions(regions: readonly SketchProfile[], isWanted: IdTest): readonly ChangedRegion[] {
  const changed = regions.filter(({ outer }) => outer.pieces.some(({ entityId }) => isWanted(entityId)));
  const solid = new Set(changed.length > 0 ? solidRegions(regions) : []);
  return changed.map((region) => changedRegion(region, isWanted, solid.has(region)));
}

const changedRegion = (region: SketchProfile, isWanted: IdTest, isSolid?: boolean): ChangedRegion => ({
  region,
  box: polygonBox(regionPolygon(region.outer)),
  edges: region.outer.pieces.filter(({ entityId }) => isWanted(entityId)),
  isSolid,
});

/** The regions that earlier edits have left open, as they were. */
const openOutlines = ({ regionMemory = [] }: Sketch): readonly SketchProfile[] =>
  regionMemory.flatMap(({ key, outline }) => {
    // The stored outline has to give exactly the one region with the remembered key, otherwise it
    // is passed over.
    const regions = outline ? sketchProfiles({ entities: outline }) : [];
    return regions.length === 1 && regions[0]?.key === key ? regions : [];
  });

/**
 * A region lost earlier passes the first test either way, as its solidity is unknown. One sample
 * point inside the other outline is enough, so the region may have grown or shrunk.
 */
const takesPlaceOf = (region: ChangedRegion, old: ChangedRegion): boolean =>
  (old.isSolid ?? region.isSolid) === region.isSolid &&
  boxesOverlap(region.box, old.box, 0) &&
  (isAround(region.region, old.region) || isAround(old.region, region.region));

const isAround = ({ outer }: SketchProfile, { sample }: SketchProfile): boolean =>
  pointInPolygon(sample, regionPolygon(outer));

/**
 * Edges have the region to their left, so one that runs the opposite way has it on its other side
 * and fails the test of direction.
 */
const redrawnEdges = ({ region, old }: Replacement): readonly Redrawn[] =>
  region.edges.flatMap(({ entityId: from, curve }) =>
    old.edges
      .filter(
        (edge) => edge.curve.kind === curve.kind && dot2(middleOf(edge.curve).along, middleOf(curve).along) > ALIKE,
      )
      .map((edge) => {
        const [{ at }, { at: oldAt }] = [middleOf(curve), middleOf(edge.curve)];
        // Either middle will do, so that a shorter or longer curve still counts: a line from 0 to
        // 4 has its middle at 2, on an old one from 0 to 10, though the middles are 3 apart.
        const isInPlace = Math.min(distanceTo(edge.curve, at), distanceTo(curve, oldAt)) < SAME_PLACE;
        return { from, to: edge.entityId, isInPlace, distance: dist2(at, oldAt) };
      }),
  );

const distanceTo = (curve: Curve2D, point: Vec2): number => closestPointOnCurve(curve, point).distance;

const middleOf = (curve: Curve2D) => ({ at: curvePoint(curve, 0.5), along: curveTangent(curve, 0.5) });
