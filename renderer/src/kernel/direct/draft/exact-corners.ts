import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { coverEnds, withReplacements } from "#kernel/operations/join-corners.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** The library draws all others through points, and only nearly where they should run. */
const EXACT_CURVES: ReadonlySet<string> = new Set([
  "GeomAbs_Line",
  "GeomAbs_Circle",
  "GeomAbs_Ellipse",
  "GeomAbs_Hyperbola",
  "GeomAbs_Parabola",
]);
/** In millimetres. */
const SAME_POINT = 1e-9;
/** The square of the sine between borders that touch more than they cross. */
const TANGENT = 1e-6;
const ROUNDS = 5;

/**
 * The result of a draft with its corners where their exact borders meet. The library may put one where a border ends that
 * is only nearly right. It allows for that, but a STEP file doesn't, and the others cross beside the corner there.
 */
export function withExactCorners(oc: Oc, result: OperationResult): OperationResult {
  const edges = edgesOf(oc, result.shape).filter((edge) => !oc.BRep_Tool.Degenerated(edge));
  const near = new Set(edges.filter((edge) => !EXACT_CURVES.has(new oc.BRepAdaptor_Curve(edge).GetType())));
  if (near.size === 0) return result;
  const corners = numberedShapes(
    oc,
    [...near].flatMap((edge) => Array.from(explore(oc, edge, "TopAbs_VERTEX"))),
  );
  const borders = corners.items.map((): TopoDS_Edge[] => []);
  for (const edge of edges) {
    if (near.has(edge)) continue;
    for (const corner of explore(oc, edge, "TopAbs_VERTEX")) borders[corners.indexOf(corner)]?.push(edge);
  }
  const moved = corners.items.flatMap((corner, index) => {
    const place = meetingOf(oc, corner, borders[index] ?? []);
    return place ? [[new oc.BRepBuilderAPI_MakeVertex(new oc.gp_Pnt(...place)).Vertex(), corner] as const] : [];
  });
  if (moved.length === 0) return result;
  const mended = withReplacements(oc, result, moved);
  coverEnds(
    oc,
    mended.shape,
    moved.map(([corner]) => corner),
  );
  return mended;
}

/** Where two borders cross, unless the corner lies there already or is not meant to. */
function meetingOf(oc: Oc, corner: TopoDS_Shape, [one, other]: readonly TopoDS_Edge[]): Vec3 | undefined {
  if (!one || !other) return undefined;
  const place = toVec3(oc.BRep_Tool.Pnt(oc.TopoDS.Vertex(corner)));
  const [a, b] = [curveFrom(oc, one, place), curveFrom(oc, other, place)];
  for (let round = 0; round < ROUNDS; round++) {
    const gap = vecSub(b.point, a.point);
    const [aa, ab, bb] = [vecDot(a.way, a.way), vecDot(a.way, b.way), vecDot(b.way, b.way)];
    const [alongA, alongB] = [vecDot(gap, a.way), vecDot(gap, b.way)];
    const square = aa * bb - ab ** 2;
    if (square < TANGENT * aa * bb) return undefined;
    a.go((bb * alongA - ab * alongB) / square);
    b.go((ab * alongA - aa * alongB) / square);
  }
  const off = vecDistance(a.point, place);
  const isMeant =
    vecDistance(a.point, b.point) < SAME_POINT && off <= oc.BRep_Tool.MaxTolerance(corner, "TopAbs_VERTEX");
  return isMeant && off > SAME_POINT ? a.point : undefined;
}

/** A point that walks along the curve of an edge, from the end that is nearest to the place. */
function curveFrom(oc: Oc, edge: TopoDS_Edge, place: Vec3) {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const [point, way] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  const [first, last] = [curve.FirstParameter(), curve.LastParameter()];
  const distanceAt = (at: number) => vecDistance(toVec3(curve.Value(at)), place);
  let at = distanceAt(first) < distanceAt(last) ? first : last;
  const walker = {
    point: place,
    way: place,
    go(step: number): void {
      at += step;
      curve.D1(at, point, way);
      walker.point = toVec3(point);
      walker.way = toVec3(way);
    },
  };
  walker.go(0);
  return walker;
}
