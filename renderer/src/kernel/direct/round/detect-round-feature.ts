import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { nameOfPieces } from "../name-of-pieces.ts";

import { roundWallAt, type Rim, type RoundWall } from "./round-wall.ts";

/** A place in the feature's section: along the axis, and away from it. */
export interface ProfilePoint {
  readonly t: number;
  readonly radius: number;
}

/** A wall, a disc or the floor of a counterbore, on the way from the low end to the high one. */
export interface RoundSegment {
  readonly faces: readonly number[];
  readonly name: FaceName;
  readonly surface: "cylinder" | "cone" | "plane";
  readonly from: ProfilePoint;
  readonly to: ProfilePoint;
}

/** Where a hole comes out of the body, or a boss stands on it. */
export interface Opening {
  /** Null in anything but one planar face. */
  readonly plane: { readonly point: Vec3; readonly normal: Vec3 } | null;
  readonly isCircle: boolean;
}

/** A hole or a boss: round faces on one axis, and the discs that close them. */
export interface RoundFeature {
  readonly axis: AxisLine;
  readonly convex: boolean;
  readonly segments: readonly RoundSegment[];
  /** Null at an end that is closed. */
  readonly openings: readonly [low: Opening | null, high: Opening | null];
}

/** The feature that the cylinder or cone at this position is part of; null when it can't move as a whole. */
export function detectRoundFeature(edit: BodyEdit, index: number): RoundFeature | null {
  const wall = roundWallAt(edit, index);
  const low = wall && followToEnd(edit, wall, 0);
  const high = wall && followToEnd(edit, wall, 1);
  if (!wall || !low || !high) return null;
  return {
    axis: wall.axis,
    convex: wall.convex,
    segments: [...low.segments.toReversed(), segmentOf(edit, wall), ...high.segments],
    openings: [low.opening, high.opening],
  };
}

const segmentOf = (edit: BodyEdit, { faces, surface, rims: [from, to] }: RoundWall): RoundSegment => ({
  faces,
  name: nameOfPieces(edit, faces),
  surface,
  from,
  to,
});

type Side = 0 | 1;

interface End {
  /** Outwards from the wall. */
  readonly segments: readonly RoundSegment[];
  readonly opening: Opening | null;
}

function followToEnd(edit: BodyEdit, wall: RoundWall, side: Side): End | null {
  const rim = wall.rims[side];
  const [beyond] = rim.across;
  if (beyond === undefined) return { segments: [], opening: null };
  const goOn = (next: RoundWall, passed: readonly RoundSegment[] = []): End | null => {
    const end = followToEnd(edit, next, side);
    return end && { ...end, segments: [...passed, segmentOf(edit, next), ...end.segments] };
  };
  const next = wallGoingOn(edit, wall, side, beyond);
  if (next) return goOn(next);

  const { normal, centroid, area } = edit.faceAt(beyond).geom;
  const plane = normal && rim.across.length === 1 ? { point: centroid, normal } : null;
  const away = wall.convex ? "concave" : "convex";
  const opens = new Set(rim.edges.map((edge) => convexityOfEdge(edit.context, edit.body, edge) === away));
  if (!opens.has(false)) return { segments: [], opening: { plane, isCircle: rim.isCircle } };
  // A boss may stand out over the side of the body.
  if (opens.has(true)) return null;
  if (!plane || !rim.isCircle || !areParallel(plane.normal, wall.axis.dir)) return null;

  const floorTo = (radius: number): RoundSegment | null => {
    const ring = Math.PI * (rim.radius ** 2 - radius ** 2);
    if (Math.abs(area - ring) > 1e-3 * ring) return null;
    const inner = { t: rim.t, radius };
    const [from, to] = side === 0 ? [inner, rim] : [rim, inner];
    return { faces: [beyond], name: nameOfPieces(edit, [beyond]), surface: "plane", from, to };
  };
  const disc = floorTo(0);
  if (disc) return { segments: [disc], opening: null };
  // What stands in the floor goes along, as the hole does in its counterbore.
  for (const inside of adjacentFaceIndices(edit.topology, beyond)) {
    const narrower = wallGoingOn(edit, wall, side, inside);
    const floor = narrower && floorTo(facingRim(narrower, side).radius);
    if (floor) return goOn(narrower, [floor]);
  }
  return null;
}

const facingRim = ({ rims: [low, high] }: RoundWall, side: Side): Rim => (side === 0 ? high : low);

/** The wall at this position, if it starts where the given one ends and leads on the same way. */
function wallGoingOn(edit: BodyEdit, wall: RoundWall, side: Side, index: number): RoundWall | null {
  const next = wall.rims[side].isCircle ? roundWallAt(edit, index, wall.axis) : null;
  return next?.convex === wall.convex && Math.abs(facingRim(next, side).t - wall.rims[side].t) <= 1e-5 ? next : null;
}
