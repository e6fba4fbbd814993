import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { hashShape } from "#kernel/library/distinct-shapes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore, facesOf } from "#kernel/library/shapes.ts";

/** In millimetres. */
const ON_SURFACE = 1e-5;

/** On others the nearest point takes long to find. */
const PLAIN_ROUND: ReadonlySet<string> = new Set([
  "GeomAbs_Cylinder",
  "GeomAbs_Cone",
  "GeomAbs_Sphere",
  "GeomAbs_Torus",
]);

interface RoundFace {
  readonly face: TopoDS_Face;
  readonly type: string;
}

/** Two neighbouring faces on one round surface, which would be joined. */
interface SplitRoundFace {
  readonly faces: readonly [TopoDS_Face, TopoDS_Face];
  readonly type: string;
  /** The hash of the edge between them. */
  readonly between: number;
}

export function splitRoundFaces(oc: Oc, shape: TopoDS_Shape): readonly SplitRoundFace[] {
  const found: SplitRoundFace[] = [];
  const byEdge = new Map<number, RoundFace>();
  for (const face of facesOf(oc, shape)) {
    const type = new oc.BRepAdaptor_Surface(face, false).GetType();
    if (!PLAIN_ROUND.has(type)) continue;
    for (const edge of explore(oc, face, "TopAbs_EDGE")) {
      const between = hashShape(oc, edge);
      const other = byEdge.get(between);
      const isSplit = other?.type === type && other.face !== face && areOnOneSurface(oc, other.face, face);
      if (isSplit) found.push({ faces: [other.face, face], type, between });
      byEdge.set(between, { face, type });
    }
  }
  return found;
}

/** Whether any of the faces has edges of the sources besides the one between the two. */
export function haveEdgesOf(oc: Oc, splits: readonly SplitRoundFace[], sources: readonly TopoDS_Shape[]): boolean {
  if (splits.length === 0) return false;
  const hashesIn = (shape: TopoDS_Shape) => edgesOf(oc, shape).map((edge) => hashShape(oc, edge));
  const known = new Set(sources.flatMap(hashesIn));
  return splits.some(({ faces, between }) =>
    faces.flatMap(hashesIn).some((hash) => hash !== between && known.has(hash)),
  );
}

/**
 * Whether these are parts of a torus that also touch in a point by themselves. The border of the joined face would pass
 * there twice, and neither files nor later steps could bear it.
 */
export function isPinchedTorus(oc: Oc, { faces: [first, second], type }: SplitRoundFace): boolean {
  if (type !== "GeomAbs_Torus") return false;
  const hashesIn = (shape: TopoDS_Shape, kind: "TopAbs_EDGE" | "TopAbs_VERTEX") =>
    [...explore(oc, shape, kind)].map((part) => hashShape(oc, part));
  const shared = (kind: "TopAbs_EDGE" | "TopAbs_VERTEX") => {
    const known = new Set(hashesIn(second, kind));
    return [...explore(oc, first, kind)].filter((part) => known.has(hashShape(oc, part)));
  };
  const ends = new Set(shared("TopAbs_EDGE").flatMap((edge) => hashesIn(edge, "TopAbs_VERTEX")));
  return shared("TopAbs_VERTEX").some((corner) => !ends.has(hashShape(oc, corner)));
}

function areOnOneSurface(oc: Oc, a: TopoDS_Face, b: TopoDS_Face): boolean {
  const [surface, other] = [oc.BRep_Tool.Surface(a), new oc.BRepAdaptor_Surface(b, true)];
  const [u, v] = [other.FirstUParameter(), other.FirstVParameter()];
  const [width, height] = [other.LastUParameter() - u, other.LastVParameter() - v];
  return [
    [0.2, 0.3],
    [0.5, 0.6],
    [0.9, 0.8],
  ].every(([across = 0, up = 0]) => {
    const point = toVec3(other.Value(u + across * width, v + up * height));
    const nearest = nearestParameters(oc, surface, point);
    return nearest !== null && vecDistance(toVec3(surface.Value(...nearest)), point) < ON_SURFACE;
  });
}
