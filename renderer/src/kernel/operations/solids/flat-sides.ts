import type { gp_Pln } from "replicad-opencascadejs";

import { vecAcross, vecDot, vecLength, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { chainEdges, edgeEnds } from "#kernel/library/geometry/chain-edges.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, edgesOf, explore, facesOf, straightEdge } from "#kernel/library/shapes.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { ProfileShapeHistory } from "../pieces/key-profile-solid.ts";

import { closeSolid, sewShell, type JoinedFaces } from "./sew-faces.ts";

/** A solid with what its maker knows of its faces. */
export interface ProfileSolid {
  readonly shape: TopoDS_Shape;
  readonly history: ProfileShapeHistory;
}

/** In millimetres. */
const FLAT = 1e-6;
const SEWING_TOLERANCE = 1e-5;
const NOT_REBUILT = "the flat sides could not be joined";

type Services = Pick<KernelContext, "oc" | "isSolidValid">;
/** A better face of the same shape, or null. */
type Replacement = (oc: Oc, face: TopoDS_Face) => TopoDS_Face | null;

/**
 * Lofts, sweeps and unequal scaling leave spline surfaces even where a side is flat, and sketches, holes and drafts
 * refuse those. This puts planes in their place, and lines for their straight edges. Null when there are none, when the
 * shape has several shells, or when it would be spoilt. `other` may replace the faces that aren't flat.
 */
export function replaceFlatSplines(
  { oc, isSolidValid }: Services,
  solid: TopoDS_Shape,
  other?: Replacement,
): JoinedFaces | null {
  if ([...explore(oc, solid, "TopAbs_SHELL")].length !== 1) return null;
  const before = facesOf(oc, solid);
  const better = before.map((face) => asPlane(oc, face) ?? other?.(oc, face));
  if (better.every((face) => !face)) return null;
  // Of two edges that are sewn, the first stays.
  const order = [...before.keys()].toSorted((a, b) => Number(!better[a]) - Number(!better[b]));
  const faces = order.flatMap((index) => better[index] ?? before[index] ?? []);
  const sewn = sewShell(oc, faces, SEWING_TOLERANCE, NOT_REBUILT);
  const shape = closeSolid(oc, [sewn.shape], NOT_REBUILT);
  return isSolidValid(shape) ? { shape, origins: sewn.origins.map((origin) => order[origin] ?? -1) } : null;
}

/** Likewise, with the history carried over. */
export function withFlatSides(context: Services, solid: ProfileSolid, other?: Replacement): ProfileSolid {
  const replaced = replaceFlatSplines(context, solid.shape, other);
  if (!replaced) return solid;
  const { shape, origins } = replaced;
  const [before, after] = [facesOf(context.oc, solid.shape), facesOf(context.oc, shape)];
  const imageOf = (face: TopoDS_Shape | undefined): TopoDS_Shape | undefined => {
    const index = before.findIndex((known) => face && known.IsSame(face));
    return index < 0 ? undefined : after[origins.indexOf(index)];
  };
  const { generated, first, last } = solid.history;
  return {
    shape,
    history: {
      generated: (edge) => generated(edge).flatMap((face) => imageOf(face) ?? []),
      first: imageOf(first),
      last: imageOf(last),
    },
  };
}

/** Null for a face that is no flat spline surface, nor a plane with splines for straight edges. */
function asPlane(oc: Oc, face: TopoDS_Face): TopoDS_Face | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  if (surface.GetType() === "GeomAbs_Plane") {
    return edgesOf(oc, face).some((edge) => isStraightSpline(oc, edge)) ? onPlane(oc, face, surface.Plane()) : null;
  }
  if (surface.GetType() !== "GeomAbs_BSplineSurface" || surface.IsUClosed() || surface.IsVClosed()) return null;
  const { point, normal } = faceMidNormal(oc, face);
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [width, height] = [surface.LastUParameter() - u, surface.LastVParameter() - v];
  const steps = Array.from({ length: 8 }, (_, index) => index / 7);
  const isOnPlane = (a: number, b: number) =>
    Math.abs(vecDot(vecSub(toVec3(surface.Value(u + a * width, v + b * height)), point), normal)) < FLAT;
  if (vecLength(normal) === 0 || !steps.every((a) => steps.every((b) => isOnPlane(a, b)))) return null;

  return onPlane(oc, face, new oc.gp_Pln(new oc.gp_Pnt(...point), new oc.gp_Dir(...normal)));
}

function onPlane(oc: Oc, face: TopoDS_Face, plane: gp_Pln): TopoDS_Face {
  const outer = oc.BRepTools.OuterWire(face);
  const maker = new oc.BRepBuilderAPI_MakeFace(faceInside(oc, plane, outer));
  for (const wire of explore(oc, face, "TopAbs_WIRE")) {
    if (!wire.IsSame(outer)) maker.Add(oc.TopoDS.Wire(oc.BRepTools.OuterWire(faceInside(oc, plane, wire)).Reversed()));
  }
  return maker.Face();
}

function faceInside(oc: Oc, plane: gp_Pln, wire: TopoDS_Shape): TopoDS_Face {
  const borders = edgesOf(oc, wire).filter((edge) => !oc.BRep_Tool.Degenerated(edge));
  const edges = chainEdges(
    oc,
    borders.map((edge) => ownEdge(oc, edge)),
    NOT_REBUILT,
  );
  connectEdges(oc, edges, true);
  return new oc.BRepBuilderAPI_MakeFace(plane, wireOf(oc, edges, true), true).Face();
}

function ownEdge(oc: Oc, edge: TopoDS_Edge): TopoDS_Edge {
  const { start, end } = edgeEnds(oc, edge);
  return isOnLine(oc, edge) ? straightEdge(oc, start, end) : oc.TopoDS.Edge(copyOf(oc, edge));
}

const isStraightSpline = (oc: Oc, edge: TopoDS_Edge): boolean =>
  new oc.BRepAdaptor_Curve(edge).GetType() === "GeomAbs_BSplineCurve" && isOnLine(oc, edge);

function isOnLine(oc: Oc, edge: TopoDS_Edge): boolean {
  const { start, end } = edgeEnds(oc, edge);
  const along = vecNormalize(vecSub(end, start));
  return sampleEdges(oc, [edge]).every((point) => vecLength(vecAcross(vecSub(point, start), along)) < FLAT);
}
