import { curveAreaTerm, curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";

import { polygonBox, polygonRoughness, regionPolygon, shareReversedPolygon } from "../loop-polygon.ts";
import type { ProfileLoop, SketchProfile } from "../sketch-profile.ts";

import type { Boundaries, BoundaryCurve } from "./boundary-curves.ts";
import { interiorSample } from "./interior-sample.ts";
import type { WalkedLoop } from "./walk-faces.ts";

/** A region that has no name yet. */
export type Region = Omit<SketchProfile, "key">;

/** Between two pauses. */
const LOOPS_IN_A_ROW = 500;

/** A closed curve that meets nothing is the edge of its inside and, travelled the other way, of its outside. */
export function lonelyLoops(boundary: BoundaryCurve): readonly [inside: WalkedLoop, outside: WalkedLoop] {
  const { id, curve } = boundary;
  const area = curveAreaTerm(curve);
  const along = [{ entityId: id, curve }];
  const against = [{ entityId: id, curve: reverseCurve(curve) }];
  shareReversedPolygon(along, against);
  return [
    { pieces: along, area, group: boundary },
    { pieces: against, area: -area, group: boundary },
  ];
}

/** In square millimetres; anything smaller is no detail of a part. */
const SMALLEST_DETAIL = 0.01;

/**
 * Curves that almost coincide leave slivers between them, the larger the further away they are drawn. On a large sheet,
 * or far from the origin, a screw hole is no larger than these, but wider.
 */
function isRegion({ area, pieces }: WalkedLoop, { tolerance, extent }: Boundaries): boolean {
  const size = Math.abs(area);
  if (size > tolerance * extent) return true;
  if (size <= SMALLEST_DETAIL) return false;
  return size > 10 * tolerance * pieces.reduce((length, { curve }) => length + curveLength(curve), 0);
}

/** Counter-clockwise loops bound regions; a clockwise one is a hole in the smallest region of another group around it. */
export function* nestLoops(loops: readonly WalkedLoop[], boundaries: Boundaries): Generator<void, Region[]> {
  const whole = loops.filter((loop) => isRegion(loop, boundaries));
  const outers = whole.filter(({ area }) => area > 0);
  const outsides = whole.filter(({ area }) => area < 0);
  const holesOf = new Map<WalkedLoop, ProfileLoop[]>(outers.map((outer) => [outer, []]));
  const around = yield* regionsAround(outsides, outers);
  for (const hole of outsides) {
    const outer = around.get(hole);
    if (outer) holesOf.get(outer)?.push(withoutGroup(hole));
  }
  const regions: Region[] = [];
  for (const [outer, holes] of holesOf) {
    if (regions.length % LOOPS_IN_A_ROW === 0 || holes.length > LOOPS_IN_A_ROW) yield;
    regions.push({
      outer: withoutGroup(outer),
      holes,
      area: holes.reduce((area, hole) => area + hole.area, outer.area),
      sample: interiorSample(regionPolygon(outer), holes.map(regionPolygon), polygonRoughness([outer, ...holes])),
    });
  }
  return regions;
}

const withoutGroup = ({ pieces, area }: WalkedLoop): ProfileLoop => ({ pieces, area });

/** The smallest outer loop around each of the outsides, found in one sweep from left to right. */
function* regionsAround(
  outsides: readonly WalkedLoop[],
  outers: readonly WalkedLoop[],
): Generator<void, Map<WalkedLoop, WalkedLoop>> {
  const waiting = outers
    .map((loop) => ({ loop, polygon: regionPolygon(loop), box: polygonBox(regionPolygon(loop)) }))
    .toSorted((a, b) => b.box[0] - a.box[0]);
  yield;
  const places = outsides
    .flatMap((loop) => loop.pieces.slice(0, 1).map(({ curve }) => ({ loop, point: curvePoint(curve, 0) })))
    .toSorted((a, b) => a.point[0] - b.point[0]);
  let open: typeof waiting = [];
  const around = new Map<WalkedLoop, WalkedLoop>();
  for (const [count, { loop, point }] of places.entries()) {
    if (count % LOOPS_IN_A_ROW === 0) yield;
    const [x, y] = point;
    open = open.filter(({ box }) => box[2] >= x);
    for (let next = waiting.at(-1); next && next.box[0] <= x; next = waiting.at(-1)) open.push(...waiting.splice(-1));
    for (const { loop: outer, polygon, box } of open) {
      const smallest = around.get(loop);
      if (outer.group === loop.group || y < box[1] || y > box[3] || (smallest && smallest.area <= outer.area)) continue;
      if (pointInPolygon(point, polygon)) around.set(loop, outer);
    }
  }
  return around;
}
