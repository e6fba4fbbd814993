import type { gp_Dir, gp_Pnt } from "replicad-opencascadejs";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { isClosedCurve, type ArcCurve, type EllipseCurve } from "#foundation/geometry/curves/curve.ts";
import type { ProfilePiece } from "#foundation/model/profiles/sketch-profile.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { cubicKnots } from "#kernel/library/geometry/cubic-knots.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";

import { asCubic, evenSpeedKnots, smoothRuns } from "./smooth-runs.ts";

/** The library takes points closer than this for one. */
const SAME_POINT = 1e-7;

/** The edges along a piece of a profile, in its direction; their ends may miss the vertices by a hair. */
export function pieceEdges(oc: Oc, frame: PlaneFrame, { curve, start, end }: ProfilePiece): readonly TopoDS_Edge[] {
  if (curve.kind === "line") return straightEdge(oc, frame, start ?? curve.a, end ?? curve.b);
  if (curve.kind === "bezier") return splineEdges(oc, frame, withEnds(curve.segs, start, end));
  // A closed curve with a vertex on it becomes two edges: so files name the faces on it.
  const parts = start && isClosedCurve(curve) ? 2 : 1;
  return Array.from({ length: parts }, (_, part) =>
    roundEdge(oc, frame, {
      ...curve,
      a0: curve.a0 + (curve.sweep * part) / parts,
      sweep: curve.sweep / parts,
    }),
  );
}

const pointAt = (oc: Oc, frame: PlaneFrame, point: Vec2): gp_Pnt => new oc.gp_Pnt(...planePoint(frame, ...point));
const direction = (oc: Oc, vector: Vec3): gp_Dir => new oc.gp_Dir(...vector);

function straightEdge(oc: Oc, frame: PlaneFrame, start: Vec2, end: Vec2): readonly TopoDS_Edge[] {
  if (dist2(start, end) <= SAME_POINT) return [];
  return [new oc.BRepBuilderAPI_MakeEdge(pointAt(oc, frame, start), pointAt(oc, frame, end)).Edge()];
}

function roundEdge(oc: Oc, frame: PlaneFrame, curve: ArcCurve | EllipseCurve): TopoDS_Edge {
  const { u, v } = frame;
  const ellipse = curve.kind === "ellipse" ? curve : { rx: curve.r, ry: curve.r, rot: 0 };
  // The library measures angles from the longer axis, and counter-clockwise about the normal that it is given.
  const shift = ellipse.rx < ellipse.ry ? Math.PI / 2 : 0;
  const side = curve.sweep < 0 ? -1 : 1;
  const [x, y] = directionAt(ellipse.rot + shift);
  const axes = new oc.gp_Ax2(
    pointAt(oc, frame, curve.c),
    direction(oc, vecScale(vecCross(u, v), side)),
    direction(oc, vecAdd(vecScale(u, x), vecScale(v, y))),
  );
  const first = side * (curve.a0 - shift);
  const last = first + Math.abs(curve.sweep);
  if (curve.kind === "arc") return new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, curve.r), first, last).Edge();
  const shape = new oc.gp_Elips(axes, Math.max(curve.rx, curve.ry), Math.min(curve.rx, curve.ry));
  return new oc.BRepBuilderAPI_MakeEdge(shape, first, last).Edge();
}

/** The chain from vertex to vertex; a closed one without any ends exactly where it starts. */
function withEnds(pieces: readonly BezierSegment[], start = pieces[0]?.[0], end = start): readonly BezierSegment[] {
  const last = pieces.length - 1;
  return pieces.map((piece, i) => {
    if (!start || !end || (i > 0 && i < last)) return piece;
    const inner = piece.slice(1, -1);
    return [i === 0 ? start : (piece[0] ?? start), ...inner, i === last ? end : (piece.at(-1) ?? end)];
  });
}

function splineEdges(oc: Oc, frame: PlaneFrame, pieces: readonly BezierSegment[]): readonly TopoDS_Edge[] {
  const extended = pieces.filter(
    ([first, ...others]) => first && others.some((point) => dist2(point, first) > SAME_POINT),
  );
  return smoothRuns(extended).flatMap((run) => {
    const [first] = run;
    const [start, end, ...more] = first ?? [];
    return start && end && more.length === 0 ? straightEdge(oc, frame, start, end) : [curvedEdge(oc, frame, run)];
  });
}

function curvedEdge(oc: Oc, frame: PlaneFrame, run: readonly BezierSegment[]): TopoDS_Edge {
  const cubics = run.map(asCubic);
  const points = cubics.flatMap((piece, i) => (i === 0 ? piece : piece.slice(1)));
  const poles = new oc.NCollection_Array1_gp_Pnt(1, points.length);
  for (const [i, point] of points.entries()) poles.SetValue(i + 1, pointAt(oc, frame, point));
  const { knots, multiplicities, count } = cubicKnots(oc, evenSpeedKnots(run));
  const curve = new oc.Geom_BSplineCurve(poles, knots, multiplicities, 3, false);
  // Where the joint is smooth, the curve says so from now on.
  for (let i = count - 1; i > 1; i--) {
    if (!curve.RemoveKnot(i, 1, SAME_POINT)) curve.RemoveKnot(i, 2, SAME_POINT);
  }
  return new oc.BRepBuilderAPI_MakeEdge(curve).Edge();
}
