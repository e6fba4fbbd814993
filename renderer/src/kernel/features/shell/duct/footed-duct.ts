import { vecAdd, vecDot, vecMix, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { curveEnds, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices, faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { Hollowing } from "../read-shell.ts";

import {
  ductAround,
  fromEndToEnd,
  placesOfSurface,
  type Duct,
  type DuctEnd,
  type DuctSide,
  type Places,
  type SidePlace,
} from "./duct.ts";

/** A duct as it was before the edges round its closed end were rounded. */
export interface FootedDuct {
  readonly duct: Duct;
  /** By the side that it runs along, the position of each rounding. */
  readonly roundings: ReadonlyMap<number, number>;
  readonly radius: number;
}

/** As a share of it. In steep corners the library draws the border of a rounding that far from where it should be. */
const SAME_RADIUS = 0.02;
const PLACES_ON_BORDER = 5;

/** Null for a body of any other shape. */
export function footedDuctOf(context: KernelContext, { solid, openFaces }: Hollowing): FootedDuct | null {
  const { oc } = context;
  const topology = context.topologyOf(solid.shape);
  const [open = -1, another] = openFaces;
  const beside = adjacentFaceIndices(topology, open);
  const others = [...solid.faces.keys()].filter((index) => index !== open && !beside.includes(index));
  const [start, end, third] = [open, ...others].flatMap((face): DuctEnd[] => {
    const { normal, centroid: point } = solid.faces[face] ?? {};
    return normal && point ? [{ face, normal, point }] : [];
  });
  if (another !== undefined || !start || !end || third || others.length !== beside.length + 1) return null;

  const roundings = new Map<number, number>();
  for (const rounding of adjacentFaceIndices(topology, end.face)) {
    const along = adjacentFaceIndices(topology, rounding).filter((side) => beside.includes(side));
    for (const side of along) roundings.set(side, rounding);
    if (along.length !== 1) return null;
  }
  if (roundings.size !== beside.length) return null;
  const radii = [...roundings].flatMap(([side, rounding]) => {
    const [face, edges = []] = [topology.faces[side], topology.faceEdges[side]];
    const border = edges.filter((edge) => faceBeyond(topology, edge, side) === rounding);
    if (!face || border.some((edge) => convexityOfEdge(context, solid, edge) !== "smooth")) return Infinity;
    const curves = border.flatMap((edge) => topology.edges[edge] ?? []);
    return sampleEdges(oc, curves, PLACES_ON_BORDER).map((place) =>
      radiusBelow(place, faceNormalAt(oc, face, place), end),
    );
  });
  const radius = Math.min(...radii);
  if (!radii.every((other) => other < (1 + SAME_RADIUS) * radius)) return null;

  const sides = beside.flatMap((index): DuctSide[] => {
    const face = topology.faces[index];
    const borders = (topology.faceEdges[index] ?? [])
      .filter((edge) => beside.includes(faceBeyond(topology, edge, index)))
      .flatMap((edge) => topology.edges[edge] ?? []);
    const places = face && placesBeyond(oc, face, borders, [start, end]);
    const at = places && fromEndToEnd(places, start, end);
    return at ? [{ face: index, at }] : [];
  });
  const duct = sides.length === beside.length ? ductAround([start, end], sides) : null;
  return duct && { duct, roundings, radius };
}

/** Of the ball that touches the end, and the side at that place. */
const radiusBelow = (place: Vec3, normal: Vec3 | null, end: SidePlace): number =>
  normal ? vecDot(vecSub(end.point, place), end.normal) / (1 - vecDot(normal, end.normal)) : Infinity;

/** On the side as it was before the rounding cut its end off. */
function placesBeyond(
  oc: Oc,
  face: TopoDS_Face,
  /** To its neighbours. */
  borders: readonly TopoDS_Edge[],
  ends: Duct["ends"],
): Places | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const at = placesOfSurface(oc, face, surface);
  const type = surface.GetType();
  if (type === "GeomAbs_Plane") {
    const { normal } = at(0.5, 0.5);
    const [first, second] = borders.map((edge) => betweenEnds(curveEnds(oc, edge), ends));
    return first && second ? (round, along) => ({ point: vecMix(first(along), second(along), round), normal }) : null;
  }
  if (type !== "GeomAbs_Cylinder" && type !== "GeomAbs_Cone") {
    return placesOfSurface(oc, face, new oc.BRepAdaptor_Surface(face, false));
  }
  return (round, along) => {
    const [from, to] = [at(round, 0), at(round, 1)];
    return { point: betweenEnds([from.point, to.point], ends)(along), normal: from.normal };
  };
}

/** At shares of the way from end to end along the line through two places. */
function betweenEnds([from, to]: readonly [Vec3, Vec3], ends: Duct["ends"]): (along: number) => Vec3 {
  const way = vecSub(to, from);
  const [first, last] = ends.map(({ point, normal }) =>
    vecAdd(from, vecScale(way, vecDot(vecSub(point, from), normal) / vecDot(way, normal))),
  );
  return (along) => vecMix(first ?? from, last ?? to, along);
}
