import {
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { isPlainFillet } from "../blend-options.ts";
import { isPlausible, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;
/** The cosine between the edge of two bevels and a wall below them: less, and it is no corner that leans inwards. */
const LEAST_LEAN = 0.05;
/** What a volume may be off by, as a share. */
const VOLUME_NOISE = 1e-4;

interface Corner {
  readonly start: Vec3;
  readonly end: Vec3;
  /** Of the two walls. */
  readonly normals: readonly [Vec3, Vec3];
}

/** A straight edge between two walls, and where the bevels behind its ends end. */
interface BevelledEdge extends Omit<Corner, "end"> {
  readonly along: Vec3;
  readonly length: number;
  readonly behind: number;
  readonly ahead: number;
}

/**
 * Rounds the upright edges of a box whose top is bevelled, where the library gives up at the corner of two bevels: the
 * round goes on through them. Null where no edge ends so, or something else stands or is missing there.
 */
export function roundPastBevels(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if (feature.kind !== "fillet" || !isPlainFillet(feature)) return null;
  const { oc, topologyOf, volumeOf, isSolidValid } = context;
  const { id, radius } = feature;
  const { body, topology, edges, listed } = selected;
  return unlessItFails(context, () => {
    const upright = edges.flatMap((edge) => outerCorner(context, selected, edge) ?? []);
    if (upright.length < edges.length) return null;
    const ends = topology.edges.map((edge) => curveEnds(oc, edge));
    const found = upright.flatMap((corner) => bevelledEdge(corner, ends) ?? []);
    if (found.length < edges.length || !found.some(({ behind, ahead }) => behind + ahead > 0)) return null;
    const cut = namedBoolean(context, featureOrder, id);
    let result: NamedShape = body;
    for (const [place, each] of found.entries()) {
      const key = `${id}:round:${listed.indexOf(edges[place] ?? -1)}`;
      const [block, rod] = outsideRound(oc, each, radius).map((shape) => keyNewShapeBy(context, shape, () => key));
      if (!block || !rod) return null;
      const rounded = cut("cut", result, cut("cut", block, rod));
      const removed = volumeOf(result.shape) - volumeOf(rounded.shape);
      const { length, behind, ahead, normals } = each;
      const turn = Math.acos(vecDot(...normals));
      const section = radius ** 2 * (Math.tan(turn / 2) - turn / 2);
      const isAlone =
        removed > section * length * (1 - VOLUME_NOISE) &&
        removed < section * (length + behind + ahead) * (1 + VOLUME_NOISE);
      if (!isAlone) return null;
      result = rounded;
    }
    // Where two rounds meet before they reach the walls, they would leave a sharp edge between them.
    const surface = compoundOf(oc, topologyOf(result.shape).faces);
    const reachesWalls = found
      .flatMap((each) => touchingPoints(each, radius))
      .every((point) => pointToShapeDistance(oc, point, surface) < SAME_POINT);
    if (!reachesWalls || !isSolidValid(result.shape)) return null;
    return isPlausible(feature, context, selected, result) ? result : null;
  });
}

/** Null for an edge that is not straight, or not between two flat walls that meet in an outer corner. */
function outerCorner(context: KernelContext, { body, topology }: SelectedEdges, edge: number): Corner | null {
  const raw = topology.edges[edge];
  const [first, second] = (topology.edgeFaces[edge] ?? []).map((face) => body.faces[face]?.normal);
  const isStraight = topology.edgeGeoms[edge]?.curve === "line";
  if (!raw || !first || !second || !isStraight || convexityOfEdge(context, body, edge) !== "convex") return null;
  const [start, end] = curveEnds(context.oc, raw);
  return { start, end, normals: [first, second] };
}

/** Null where anything but the edge of two bevels goes on from one of its ends. */
function bevelledEdge(
  { start, end, normals }: Corner,
  edgeEnds: readonly (readonly [Vec3, Vec3])[],
): BevelledEdge | null {
  const along = vecNormalize(vecSub(end, start));
  const reachFrom = (point: Vec3, onwards: Vec3): number | null => {
    const [bevel, another] = edgeEnds
      .flatMap(([from, to]) => [
        { near: from, far: to },
        { near: to, far: from },
      ])
      .filter(({ near }) => vecDistance(near, point) < SAME_POINT)
      .map(({ far }) => vecSub(far, point))
      .filter((way) => vecDot(way, onwards) > SAME_POINT);
    if (!bevel) return 0;
    const leansIn = normals.every((normal) => vecDot(bevel, normal) < -LEAST_LEAN * vecLength(bevel));
    return another || !leansIn ? null : vecDot(bevel, onwards);
  };
  const [behind, ahead] = [reachFrom(start, vecNegate(along)), reachFrom(end, along)];
  if (behind === null || ahead === null) return null;
  return { start, along, length: vecDistance(start, end), behind, ahead, normals };
}

/** Where the round passes into the two walls, in the middle of the edge. */
function touchingPoints({ start, along, length, normals }: BevelledEdge, radius: number): readonly Vec3[] {
  const middle = vecAdd(start, vecScale(along, length / 2));
  const centre = vecSub(middle, vecScale(betweenWalls(normals), radius));
  return normals.map((normal) => vecAdd(centre, vecScale(normal, radius)));
}

/** From the line at a distance of 1 below both walls to their edge. */
const betweenWalls = ([first, second]: BevelledEdge["normals"]): Vec3 =>
  vecScale(vecAdd(first, second), 1 / (1 + vecDot(first, second)));

/** A block round the corner, with a little of the air outside, and the rod that the round leaves of it. */
function outsideRound(
  oc: Oc,
  { start, along, length, behind, ahead, normals }: BevelledEdge,
  radius: number,
): readonly TopoDS_Shape[] {
  const [first, second] = normals;
  const from = vecSub(start, vecScale(along, behind));
  const total = behind + length + ahead;
  const air = radius / 4;
  const middle = betweenWalls(normals);
  const centre = vecSub(from, vecScale(middle, radius));
  const corners = [
    centre,
    vecAdd(centre, vecScale(first, radius + air)),
    vecAdd(from, vecScale(middle, air)),
    vecAdd(centre, vecScale(second, radius + air)),
  ];
  const block = prismOf(oc, polygonFace(oc, corners), vecScale(along, total));
  return [block, rodOf(oc, vecSub(centre, vecScale(along, radius)), along, radius, total + 2 * radius)];
}
