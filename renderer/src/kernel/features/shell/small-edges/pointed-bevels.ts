import {
  vecAcross,
  vecAdd,
  vecDistance,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import type { Hollowing } from "../read-shell.ts";

/** In millimetres. */
const SAME_PLACE = 1e-6;
/** In millimetres, by which the wall reaches out of the solid: two round faces that touch are hard to join. */
const EXCESS = 0.1;

/** The part of a bevel that leads round the end of a rounding, and narrows away from it. */
interface RoundBevel {
  readonly rounding: number;
  /** The face where it is narrowest; none where it ends in a point. */
  readonly beyond: number | undefined;
  /** On the axis, where the rounding ends. */
  readonly centre: Vec3;
  /** Away from the rounding, and from there to where the turn starts. */
  readonly axis: Vec3;
  readonly outwards: Vec3;
  readonly turn: Vec3;
  readonly radius: number;
  readonly height: number;
  /** Of the bevel, along the two directions. */
  readonly normal: readonly [outwards: number, up: number];
}

/**
 * The bevels behind which the walls meet in a point, each with the rounding that it leads round. From there on the walls
 * of the flat bevels beside it run into each other: the library refuses that, and may tilt them when they are cut out one
 * by one.
 */
export function pointedBevels(
  context: KernelContext,
  { solid, openFaces, thicknesses }: Hollowing,
  thickness: number,
): ReadonlyMap<number, number> {
  const found = new Map<number, number>();
  for (const index of solid.faces.keys()) {
    if (openFaces.has(index) || thicknesses.has(index)) continue;
    const bevel = roundBevelAt(context, solid, index);
    if (!bevel) continue;
    const { rounding, beyond = -1, radius, height, normal } = bevel;
    const [across, up] = normal;
    // The walls on both sides of a narrower one cover its own, unless they swallow its rounding.
    if (radius > thickness && height * up < thickness * across * (1 - across)) continue;
    const depth = openFaces.has(beyond) ? 0 : (thicknesses.get(beyond) ?? thickness);
    if (radiusAt(bevel, height - depth, -thickness) < 0) found.set(index, rounding);
  }
  return found;
}

/** Of the bevel moved outwards by so much. */
const radiusAt = ({ radius, normal: [across, up] }: RoundBevel, height: number, distance: number): number =>
  radius + (distance - height * up) / across;

/** The wall behind such a bevel up to its point. It reaches out of the solid a little. */
export function wallOfPointedBevel(
  context: KernelContext,
  solid: NamedShape,
  index: number,
  thickness: number,
): TopoDS_Shape | null {
  const { oc, topologyOf } = context;
  const [face, bevel] = [topologyOf(solid.shape).faces[index], roundBevelAt(context, solid, index)];
  if (!face || !bevel) return null;
  const { centre, axis, outwards, radius, height } = bevel;
  const [across, up] = bevel.normal;
  const at = (distance: number, along: number): Vec3 =>
    vecAdd(centre, vecAdd(vecScale(outwards, distance), vecScale(axis, along)));
  const section = polygonFace(oc, [
    at(radius - thickness * across, -thickness * up),
    at(0, (radius * across - thickness) / up),
    at(0, height),
    at(radiusAt(bevel, height, EXCESS), height),
    at(radius + EXCESS * across, EXCESS * up),
  ]);
  const surface = new oc.BRepAdaptor_Surface(face, true);
  return turnOf(oc, section, centre, bevel.turn, surface.LastUParameter() - surface.FirstUParameter());
}

function roundBevelAt(context: KernelContext, solid: NamedShape, index: number): RoundBevel | null {
  const { oc, topologyOf } = context;
  const { faces, faceEdges, edgeFaces, edgeGeoms } = topologyOf(solid.shape);
  const [face, edges = []] = [faces[index], faceEdges[index]];
  if (!face || solid.faces[index]?.surface !== "cone") return null;
  const leadsOn = (edge: number) => edgeFaces[edge]?.length === 2 && convexityOfEdge(context, solid, edge) === "smooth";
  if (!edges.some(leadsOn)) return null;

  const surface = new oc.BRepAdaptor_Surface(face, true);
  const cone = oc.BRep_Tool.Surface(face);
  if (!(cone instanceof oc.Geom_ConicalSurface)) return null;
  const position = cone.Position();
  const [origin, direction] = [toVec3(position.Location()), toVec3(position.Direction())];
  const ends = [surface.FirstVParameter(), surface.LastVParameter()].map((v) => {
    const place = toVec3(surface.Value(surface.FirstUParameter(), v));
    const arm = vecAcross(vecSub(place, origin), direction);
    const centre = vecSub(place, arm);
    const border = edges.find((edge) => vecDistance(edgeGeoms[edge]?.center ?? place, centre) < SAME_PLACE);
    const beyond = border === undefined ? undefined : edgeFaces[border]?.find((other) => other !== index);
    return { centre, arm, radius: vecLength(arm), beyond };
  });
  const [wide, narrow] = ends.toSorted((a, b) => b.radius - a.radius);
  if (wide?.beyond === undefined || !narrow) return null;
  const id = solid.faces[wide.beyond]?.id;
  if (id?.type !== "cylinder" || !id.convex) return null;
  const rise = vecSub(narrow.centre, wide.centre);
  const [height, run] = [vecLength(rise), wide.radius - narrow.radius];
  const slope = Math.hypot(height, run);
  const [axis, outwards] = [vecNormalize(rise), vecNormalize(wide.arm)];
  const turn = position.Direct() ? direction : vecNegate(direction);
  const normal = [height / slope, run / slope] as const;
  const { beyond: rounding, centre, radius } = wide;
  return { rounding, beyond: narrow.beyond, centre, axis, outwards, turn, radius, height, normal };
}
