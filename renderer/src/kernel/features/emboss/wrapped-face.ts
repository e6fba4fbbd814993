/*
 * Builds a trimmed face on a cylinder or cone from a flat sketch region. Every loop is split into
 * runs, each run is mapped into the surface's parameters and made into an edge there, and the
 * edges are chained into wires. Since the outline is drawn in parameters, its edges lie on the
 * surface by construction; their curves in space are derived afterwards. The wires must run the
 * right way round before the face is made, as the face takes them as they come.
 */
import type { Geom_Surface } from "replicad-opencascadejs";

import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { withoutBridges } from "#foundation/model/profiles/following/whole-sides/without-bridges.ts";
import type { ProfileLoop, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { cubicKnots } from "#kernel/library/geometry/cubic-knots.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Wire } from "#kernel/library/oc.ts";
import { asCubic, evenSpeedKnots } from "#kernel/sketches/smooth-runs.ts";

import { bentRun, mappedRun, pieceRuns, type Run } from "./wrapped-outline.ts";

/** A surface, and where the points of a sketch come to lie in its parameters. */
export interface Wrapping {
  readonly surface: Geom_Surface;
  /**
   * Takes sketch coordinates to the surface's own pair of parameters, the angle and the distance
   * along it.
   */
  readonly native: (point: Vec2) => Vec2;
  /** Whether straight lines stay straight in the parameters. */
  readonly affine: boolean;
}

const KNOT_TOLERANCE = 1e-8;

/** The region as a face on the surface, which looks the way the surface does. */
export function wrappedFace(oc: Oc, region: SketchProfile, { surface, native, affine }: Wrapping): TopoDS_Face {
  const [x, y] = region.sample;
  const stepOf = (point: Vec2): Vec2 => sub2(native(point), native(region.sample));
  // Two small steps from a sample point of the region, along x and y, show whether the mapping
  // keeps their sense of turning. A negative cross product means that it flips loops over.
  const mirrored = cross2(stepOf([x + 1e-3, y]), stepOf([x, y + 1e-3])) < 0;
  const wireOf = ({ pieces, area }: ProfileLoop, isHole: boolean): TopoDS_Wire => {
    const maker = new oc.BRepBuilderAPI_MakeWire();
    for (const run of pieces.flatMap(pieceRuns))
      maker.Add(edgeOn(oc, surface, (affine ? mappedRun : bentRun)(run, native)));
    const wire = maker.Wire();
    // An outer loop should have a positive area and a hole a negative one. The wire is reversed if
    // either the loop runs the wrong way or the mapping mirrors it; if both hold they cancel out.
    // An outer loop of area 96 is thus reversed only under a mirroring map.
    if ((area < 0 !== isHole) !== mirrored) wire.Reverse();
    return wire;
  };
  const { outer, holes } = withoutBridges(region);
  // The last argument turns off the library's own check of which side is inside, so the direction
  // of the wire decides.
  const maker = new oc.BRepBuilderAPI_MakeFace(surface, wireOf(outer, false), false);
  for (const hole of holes) maker.Add(wireOf(hole, true));
  return maker.Face();
}

function edgeOn(oc: Oc, surface: Geom_Surface, run: Run): TopoDS_Edge {
  // A run that starts with a segment of just two points is a straight line. Bent runs consist of
  // cubics, so they become splines here.
  const [start, end, third] = run[0] ?? [];
  const curve =
    start && end && !third
      ? new oc.GC_MakeSegment2d(new oc.gp_Pnt2d(...start), new oc.gp_Pnt2d(...end)).Value()
      : splineOf(oc, run);
  const edge = new oc.BRepBuilderAPI_MakeEdge(curve, surface).Edge();
  // The edge has so far a curve in the surface's parameters alone. This adds the matching curve in
  // space, to 1e-7.
  oc.BRepLib.BuildCurve3d(edge, 1e-7, "GeomAbs_C1", 14, 200);
  return edge;
}

function splineOf(oc: Oc, run: Run) {
  // Neighbouring cubics share an end point, which must appear once among the poles: two cubics
  // give 7 poles, not 8.
  const points = run.map(asCubic).flatMap((cubic, index) => (index === 0 ? cubic : cubic.slice(1)));
  const poles = new oc.NCollection_Array1_gp_Pnt2d(1, points.length);
  for (const [index, point] of points.entries()) poles.SetValue(index + 1, new oc.gp_Pnt2d(...point));
  const { knots, multiplicities, count } = cubicKnots(oc, evenSpeedKnots(run));
  const curve = new oc.Geom2d_BSplineCurve(poles, knots, multiplicities, 3, false);
  // Where two cubics meet, the knot is threefold, which promises no smoothness. Lowering it to
  // twofold makes the joint smooth in its first derivative, and the library refuses that if the
  // curve would move by more than the tolerance. The end knots stay as they are.
  for (let knot = count - 1; knot > 1; knot--) curve.RemoveKnot(knot, 2, KNOT_TOLERANCE);
  return curve;
}
