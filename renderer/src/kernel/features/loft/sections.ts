/*
 * Builds the closed wires that a loft runs through, either by cutting a profile's own edges or by
 * interpolating points between profiles. Both ways hand their edge maker to one shared routine,
 * which connects the edges, makes the wire and words the failures. The order of the pieces is
 * kept, so edges at the same index in two sections belong to the same side.
 */
import { vecAngle, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { endsMeet } from "#kernel/library/geometry/chain-edges.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge, TopoDS_Wire } from "#kernel/library/oc.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";
import { curveOfSpline, splineOfEdge } from "#kernel/operations/solids/spline.ts";

import type { LoftProfile } from "./loft-profile.ts";
import { NOT_CUT, type LegRange } from "./piece-marks.ts";

/** An outline as the library gets it; all of one loft have matching edges. */
export interface LoftSection {
  readonly wire: TopoDS_Wire;
  readonly edges: readonly TopoDS_Edge[];
}

export const cutOutline = (context: KernelContext, profile: LoftProfile, ranges: readonly LegRange[]): LoftSection =>
  sectionOf(context, "a profile could not be cut into matching pieces", () =>
    ranges.map((range) => cutEdge(context.oc, profile, range)),
  );

/** Through the points of each piece. */
export const blendedSection = (context: KernelContext, pieces: readonly (readonly Vec3[])[]): LoftSection =>
  sectionOf(context, "a section between the profiles could not be built", () =>
    pieces.map((points) => edgeThrough(context.oc, points)),
  );

function sectionOf(
  { oc, isFailure, describeError }: KernelContext,
  problem: string,
  makeEdges: () => readonly TopoDS_Edge[],
): LoftSection {
  try {
    const edges = makeEdges();
    connectEdges(oc, edges, true);
    return { wire: wireOf(oc, edges, true), edges };
  } catch (error) {
    // Errors that isFailure accepts keep their own message; others are wrapped with the name of
    // the problem.
    if (isFailure(error)) throw error;
    throw new FeatureError(`Loft: ${problem} (${describeError(error)})`);
  }
}

function cutEdge(oc: Oc, { edges }: LoftProfile, { leg, from, to }: LegRange): TopoDS_Edge {
  const edge = edges[leg];
  // Negating the comparison also refuses NaN, besides empty and backward ranges.
  if (!edge || !(to > from)) throw new FeatureError(NOT_CUT);
  const curve = curveOfSpline(oc, splineOfEdge(oc, edge));
  // Fractions count in the sense of the outline. Without the turn, 0 to 0.25 on a reversed edge
  // would cut out the wrong end.
  if (edge.Orientation() === "TopAbs_REVERSED") curve.Reverse();
  const [first, last] = [curve.FirstParameter(), curve.LastParameter()];
  // For parameters from 2 to 6, the range 0.25 to 0.5 keeps 3 to 4.
  curve.Segment(first + (last - first) * from, first + (last - first) * to);
  return new oc.BRepBuilderAPI_MakeEdge(curve).Edge();
}

function edgeThrough(oc: Oc, points: readonly Vec3[]): TopoDS_Edge {
  const speed = speedAtSeam(points);
  // One unit of parameter for each point, which is also the step that speedAtSeam reckons with.
  const positions = points.map((_, index) => index);
  const curve = interpolatedCurve(oc, points, positions, speed && [speed, speed]);
  if (!curve) throw new FeatureError("Loft: a section curve could not be interpolated");
  return new oc.BRepBuilderAPI_MakeEdge(curve).Edge();
}

/**
 * The angle by which the way turns at b; 0 means straight on.
 */
const turnAt = (a: Vec3, b: Vec3, c: Vec3) => vecAngle(vecSub(b, a), vecSub(c, b));

/** For points that close smoothly: each end left to itself would make a crease there. */
function speedAtSeam(points: readonly Vec3[]): Vec3 | undefined {
  // On a closed row the first and last points coincide, so the neighbours across the seam are next
  // and before.
  const [start, next, second] = points;
  const [last, before, secondLast] = points.toReversed();
  if (!start || !next || !second || !last || !before || !secondLast || !endsMeet(start, last)) return undefined;
  const beside = Math.max(turnAt(start, next, second), turnAt(secondLast, before, last));
  // A real corner must stay one. On a circle of 12 equal steps each turn is 30 degrees and passes,
  // while a right angle between straight runs does not.
  if (turnAt(before, start, next) > 2 * beside) return undefined;
  // The central difference over five points at unit spacing. Points one unit apart on a line give
  // 2 * 2/3 - 4 * 1/12 = 1.
  return vecSub(vecScale(vecSub(next, before), 2 / 3), vecScale(vecSub(second, secondLast), 1 / 12));
}
