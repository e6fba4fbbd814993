import { vecDistance, vecDot, vecLength } from "#foundation/basics/math/vec3.ts";
import { roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

type Range = readonly [from: number, to: number];

const FULL_TURN: Range = [0, 2 * Math.PI];
/** How far, in millimetres, a cone stops short of its tip. */
const TIP_GAP = 0.001;
/** About 30°. */
const MOST_BEND = 0.5;

/** A face on the same surface that goes all the way round, or else on by the margin; the face itself when that fails. */
export function extendedSurfaceFace(
  { oc, isFailure }: Pick<KernelContext, "oc" | "isFailure">,
  face: TopoDS_Face,
  margin: number,
): TopoDS_Face {
  try {
    const ranges = wholeRanges(oc, face, margin);
    if (!ranges) return extendFreeformFace(oc, face, margin);
    const maker = new oc.BRepBuilderAPI_MakeFace(oc.BRep_Tool.Surface(face), ...ranges[0], ...ranges[1], 1e-7);
    return maker.IsDone() ? facingAs(oc, maker.Face(), face) : face;
  } catch (error) {
    if (isFailure(error)) throw error;
    return face;
  }
}

const facingAs = (oc: Oc, face: TopoDS_Face, model: TopoDS_Face): TopoDS_Face =>
  oc.TopoDS.Face(face.Oriented(model.Orientation()));

function wholeRanges(oc: Oc, face: TopoDS_Face, margin: number): readonly [u: Range, v: Range] | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [vFrom, vTo] = [v - margin, surface.LastVParameter() + margin];
  const type = surface.GetType();
  if (type === "GeomAbs_Plane") {
    return [
      [u - margin, surface.LastUParameter() + margin],
      [vFrom, vTo],
    ];
  }
  if (type === "GeomAbs_Cylinder") return [FULL_TURN, [vFrom, vTo]];
  if (type === "GeomAbs_Sphere") return [FULL_TURN, [-Math.PI / 2, Math.PI / 2]];
  if (type === "GeomAbs_Torus") return [FULL_TURN, FULL_TURN];
  if (type === "GeomAbs_SurfaceOfExtrusion" || type === "GeomAbs_SurfaceOfRevolution") {
    // The library extends neither: they reach as far as their curve does.
    const { U1, U2, V1, V2 } = oc.BRep_Tool.Surface(face).Bounds(0, 0, 0, 0);
    return [[U1, U2], type === "GeomAbs_SurfaceOfExtrusion" ? [vFrom, vTo] : [V1, V2]];
  }
  if (type !== "GeomAbs_Cone") return null;

  // The speed round a cone is its radius, which falls evenly to nothing at the tip.
  const middle = (vFrom + vTo) / 2;
  const around = (at: number) => toVec3(surface.DN(u, at, 1, 0));
  const radius = vecLength(around(middle));
  const tip = middle - radius / (vecDot(around(middle + 1), around(middle)) / radius - radius);
  const range: Range = tip < middle ? [Math.max(vFrom, tip + TIP_GAP), vTo] : [vFrom, Math.min(vTo, tip - TIP_GAP)];
  return [FULL_TURN, range];
}

/** Carried on too far, a bent surface curls up or runs off to infinity, and the library never ends cutting it. */
function extendFreeformFace(oc: Oc, face: TopoDS_Face, margin: number): TopoDS_Face {
  const sizeOf = (shape: TopoDS_Face) => vecDistance(...roughBoxOf(oc, shape));
  const size = sizeOf(face);
  const isBent = bendOf(oc, face) > MOST_BEND;
  const longest = Math.min(margin, isBent ? size / 10 : size);
  for (const length of [longest, longest / 4, longest / 16]) {
    const extended = new oc.TopoDS_Face();
    oc.BRepLib.ExtendFace(face, length, true, true, true, true, extended);
    if (!extended.IsNull() && sizeOf(extended) < size + 4 * length) return facingAs(oc, extended, face);
  }
  return face;
}

/** How far the normals at the face's borders stray from that in its middle, as the distance of their tips. */
function bendOf(oc: Oc, face: TopoDS_Face): number {
  const { normal } = faceMidNormal(oc, face);
  const normals = sampleEdges(oc, edgesOf(oc, face), 3).map((point) => faceNormalAt(oc, face, point) ?? normal);
  return Math.max(...normals.map((other) => vecDistance(normal, other)));
}
