/*
 * Draws the section of a set of walls in a plane. Each plane face gives a line and each cylinder
 * face one or two arcs, directed so that material lies on the left; the traces are then chained
 * into closed loops. One wall that can't be traced makes the whole result null, so callers never
 * get a partial outline.
 */
import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { planeCoordinates, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { isParallel } from "../geometry/axes.ts";
import { largestBy } from "../geometry/numbers.ts";
import {
  NEARLY_FULL_TURN,
  samplePoints,
  type Edge,
  type Face,
  type FaceOn,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";

import { chainLoops } from "./loops.ts";
import type { Loop, Segment2D } from "./segment.ts";

export function toFrame2D(frame: PlaneFrame, point: Vec3): Vec2 {
  const { u, v } = planeCoordinates(frame, point);
  return [u, v];
}

/**
 * Straight edges along the frame's normal show up as points in the section, which makes them the
 * ends of a wall's trace. Edges with fewer than two faces don't separate two walls and are passed
 * over.
 */
const uprightEdges = (index: RecognitionIndex, face: Face, { normal }: PlaneFrame): readonly Edge[] =>
  index.edgesOf(face).filter(({ dir, faces }) => dir && isParallel(dir, normal) && faces.length >= 2);

function planeTrace(index: RecognitionIndex, face: FaceOn<"plane">, frame: PlaneFrame): Segment2D[] | null {
  const out: Vec2 = [vecDot(face.normal, frame.u), vecDot(face.normal, frame.v)];
  const endsOf = (all: readonly Vec3[]): (Vec2 | undefined)[] => {
    const points = all.map((point) => toFrame2D(frame, point));
    // The cross product with the outward normal measures the position along the wall. For a normal
    // of (1, 0) it is the v coordinate, so the trace runs from the lowest point to the highest,
    // with material on its left.
    return [-1, 1].map((sense) => largestBy(points, (point) => sense * cross2(out, point)));
  };
  // At an inside corner, a bevel along the neighbour's rim draws the wall out beyond the corner.
  const corners = endsOf(uprightEdges(index, face, frame).map(({ start }) => start));
  // With fewer than two distinct upright edges, the extremes of the face's sample points stand in
  // for the corners.
  const isBetweenCorners = corners[0] && corners[1] && dist2(corners[0], corners[1]) > index.looseTol;
  const [a, b] = isBetweenCorners ? corners : endsOf(samplePoints(index, face));
  if (!a || !b) return null;
  // Both ends are moved to their mean distance along the normal, so the line is exactly square to
  // it: ends at u = 5.0 and 5.2 both go to 5.1.
  const level = (dot2(a, out) + dot2(b, out)) / 2;
  const levelled = (point: Vec2): Vec2 => sub2(point, scale2(out, dot2(point, out) - level));
  return [{ kind: "line", a: levelled(a), b: levelled(b), faces: [face.index] }];
}

function cylinderTrace(index: RecognitionIndex, face: FaceOn<"cylinder">, frame: PlaneFrame): Segment2D[] | null {
  // An outer cylinder has its material inside and runs counter-clockwise; an inward one, such as a
  // bore, runs clockwise.
  const [c, r, ccw] = [toFrame2D(frame, face.axis.origin), face.radius, !face.inward];
  const arc = (a: Vec2, b: Vec2): Segment2D => ({ kind: "arc", a, b, c, r, ccw, faces: [face.index] });
  const sides = uprightEdges(index, face, frame).map(({ start }) => toFrame2D(frame, start));
  const corners = groupAlike(sides, (first, other) => dist2(first, other) <= index.tol);
  // A full cylinder has no corners to start from. Two half arcs give it distinct ends, which
  // chainLoops needs because it doesn't close a loop on one segment.
  if (corners.length === 0 && face.uSpan >= NEARLY_FULL_TURN) {
    const [right, left] = [add2(c, [r, 0]), sub2(c, [r, 0])];
    return [arc(right, left), arc(left, right)];
  }
  // Corners are pushed radially onto the circle, so that the arc's ends agree with its radius.
  const [a, b] = corners.map(([corner]) => add2(c, scale2(normalize2(sub2(corner, c)), r)));
  if (!a || !b || corners.length > 2) return null;
  // The sweep can't tell the two arcs of a half cylinder apart; the side of the chord that the face is on can.
  const liesRight = cross2(sub2(b, a), sub2(toFrame2D(frame, face.centroid), a)) < 0;
  // A counter-clockwise arc bulges to the right of the chord from its start to its end, a
  // clockwise one to the left. If side and sense disagree, the arc must run from b to a.
  return [liesRight === ccw ? arc(a, b) : arc(b, a)];
}

function faceSection(index: RecognitionIndex, face: Face, frame: PlaneFrame): Segment2D[] | null {
  if (face.surface === "plane") return planeTrace(index, face, frame);
  return face.surface === "cylinder" ? cylinderTrace(index, face, frame) : null;
}

/** The outlines that walls draw in the frame's plane: counter-clockwise around material. */
export function sectionLoops(index: RecognitionIndex, walls: readonly Face[], frame: PlaneFrame): Loop[] | null {
  const traces = walls.map((face) => faceSection(index, face, frame));
  return traces.every((trace) => trace !== null) ? chainLoops(traces.flat(), index.looseTol) : null;
}
