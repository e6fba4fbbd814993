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
import { curveEnds, pointOnEdgeAt } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { isPlainFillet } from "../blend-options.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;
/** The cosine between the edge of two bevels and a wall below them: less, and it is no corner that leans inwards. */
const LEAST_LEAN = 0.05;
/** A share of an edge, over which it hardly bends. */
const SHORT_WAY = 0.01;
/** The cosine between an edge and one that it runs on in. */
const STRAIGHT_ON = 0.99;
/** What a volume may be off by, as a share. */
const VOLUME_NOISE = 1e-4;

interface Corner {
  readonly start: Vec3;
  readonly end: Vec3;
  /** Of the two walls. */
  readonly normals: readonly [Vec3, Vec3];
}

/** Of an edge, with where it leads from there, and to, and which way it would go on behind that. */
interface EdgeEnd {
  readonly near: Vec3;
  readonly way: Vec3;
  readonly far: Vec3;
  readonly onwards: Vec3;
}

/** A straight edge between two walls, and where the bevels behind its ends end. */
interface BevelledEdge extends Omit<Corner, "end"> {
  readonly along: Vec3;
  readonly length: number;
  readonly behind: number;
  readonly ahead: number;
}

/**
 * Rounds or bevels the upright edges of a box whose top is bevelled or rounded, where the library gives up at the corner
 * there: the blend goes on through it. Null where no edge ends so, or something else stands or is missing there.
 */
export function blendPastBevels(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { id, kind } = feature;
  const isPlain = kind === "fillet" ? isPlainFillet(feature) : (feature.mode ?? "equal") === "equal";
  if (!isPlain) return null;
  const { oc, topologyOf, volumeOf, isSolidValid } = context;
  const { body, topology, edges, listed } = selected;
  return unlessItFails(context, () => {
    const ends = topology.edges.flatMap((edge) => endsOf(oc, edge));
    const found = edges.flatMap((edge) => {
      const corner = outerCorner(context, selected, edge);
      const bevelled = corner && bevelledEdge(corner, ends);
      return bevelled ? { ...bevelled, edge } : [];
    });
    if (!found.some(({ behind, ahead }) => behind + ahead > 0)) return null;
    const rest = edges.filter((edge) => !found.some((other) => other.edge === edge));
    const start = rest.length > 0 ? plainBlend(feature, featureOrder, context, { ...selected, edges: rest }) : body;
    if (typeof start === "string") return null;

    const cut = namedBoolean(context, featureOrder, id);
    let result: NamedShape = start;
    for (const each of found) {
      const key = `${id}:${kind === "fillet" ? "round" : "chamfer"}:${listed.indexOf(each.edge)}`;
      const named = (shape: TopoDS_Shape): NamedShape => keyNewShapeBy(context, shape, () => key);
      const { section, outside, without } = takenOff(oc, each, feature);
      const blended = cut("cut", result, without ? cut("cut", named(outside), named(without)) : named(outside));
      const removed = volumeOf(result.shape) - volumeOf(blended.shape);
      const { length, behind, ahead } = each;
      const isAlone =
        removed > section * length * (1 - VOLUME_NOISE) &&
        removed < section * (length + behind + ahead) * (1 + VOLUME_NOISE);
      if (!isAlone) return null;
      result = blended;
    }
    // Where two blends meet before they reach the walls, they would leave a sharp edge between them.
    const surface = compoundOf(oc, topologyOf(result.shape).faces);
    const reachesWalls = found
      .flatMap((each) => touchingPoints(each, each.length / 2, reachOf(each, feature)))
      .every((point) => pointToShapeDistance(oc, point, surface) < SAME_POINT);
    if (!reachesWalls || !isSolidValid(result.shape)) return null;
    return isPlausible(feature, context, selected, result) ? result : null;
  });
}

function endsOf(oc: Oc, edge: TopoDS_Edge): readonly EdgeEnd[] {
  const [start, end] = curveEnds(oc, edge);
  const fromStart = vecNormalize(vecSub(pointOnEdgeAt(oc, edge, SHORT_WAY), start));
  const fromEnd = vecNormalize(vecSub(pointOnEdgeAt(oc, edge, 1 - SHORT_WAY), end));
  return [
    { near: start, way: fromStart, far: end, onwards: vecNegate(fromEnd) },
    { near: end, way: fromEnd, far: start, onwards: vecNegate(fromStart) },
  ];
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
function bevelledEdge({ start, end, normals }: Corner, edgeEnds: readonly EdgeEnd[]): BevelledEdge | null {
  const along = vecNormalize(vecSub(end, start));
  // Such as a side with round corners: it is blended all round, or not at all.
  const goesOn = ({ far, onwards }: EdgeEnd): boolean =>
    edgeEnds.some(({ near, way }) => vecDistance(near, far) < SAME_POINT && vecDot(way, onwards) > STRAIGHT_ON);
  const reachFrom = (point: Vec3, onwards: Vec3): number | null => {
    const [next, another] = edgeEnds
      .filter(({ near }) => vecDistance(near, point) < SAME_POINT)
      // The round end of a slot comes back beside its side.
      .filter(({ far, way }) => vecDot(vecSub(far, point), onwards) > SAME_POINT || vecDot(way, onwards) > STRAIGHT_ON);
    if (!next) return 0;
    if (another || goesOn(next)) return null;
    const bevel = vecSub(next.far, point);
    const leansIn = normals.every((normal) => vecDot(bevel, normal) < -LEAST_LEAN * vecLength(bevel));
    return leansIn ? vecDot(bevel, onwards) : null;
  };
  const [behind, ahead] = [reachFrom(start, vecNegate(along)), reachFrom(end, along)];
  if (behind === null || ahead === null) return null;
  return { start, along, length: vecDistance(start, end), behind, ahead, normals };
}

const turnOf = ({ normals }: BevelledEdge): number => Math.acos(vecDot(...normals));

/** How far from the edge the blend begins on each wall. */
const reachOf = (each: BevelledEdge, feature: BlendFeature): number =>
  feature.kind === "fillet" ? feature.radius * Math.tan(turnOf(each) / 2) : feature.distance;

/** Where the blend begins on the two walls, at a distance from the start of the edge. */
function touchingPoints({ start, along, normals }: BevelledEdge, at: number, reach: number): readonly [Vec3, Vec3] {
  const [first, second] = normals;
  const onEdge = vecAdd(start, vecScale(along, at));
  const onWall = (wall: Vec3, other: Vec3): Vec3 =>
    vecAdd(onEdge, vecScale(vecNormalize(vecSub(vecScale(wall, vecDot(wall, other)), other)), reach));
  return [onWall(first, second), onWall(second, first)];
}

interface TakenOff {
  /** The area of what the blend takes off, seen along the edge. */
  readonly section: number;
  /** Holds all that, and a little of the air outside. */
  readonly outside: TopoDS_Shape;
  /** What the blend leaves of it. */
  readonly without?: TopoDS_Shape;
}

function takenOff(oc: Oc, each: BevelledEdge, feature: BlendFeature): TakenOff {
  const { start, along, length, behind, ahead, normals } = each;
  const [first, second] = normals;
  const [turn, reach] = [turnOf(each), reachOf(each, feature)];
  const from = vecSub(start, vecScale(along, behind));
  const total = behind + length + ahead;
  const blockOn = (corners: readonly Vec3[]) => prismOf(oc, polygonFace(oc, corners), vecScale(along, total));
  if (feature.kind === "chamfer") {
    const [one, other] = touchingPoints(each, -behind, reach);
    const middle = vecScale(vecAdd(one, other), 0.5);
    const corners = [one, from, other].map((corner) => vecAdd(middle, vecScale(vecSub(corner, middle), 1.25)));
    return { section: (reach ** 2 * Math.sin(turn)) / 2, outside: blockOn(corners) };
  }
  const { radius } = feature;
  const air = radius / 4;
  // From the line at a distance of 1 below both walls to their edge.
  const outwards = vecScale(vecAdd(first, second), 1 / (1 + vecDot(first, second)));
  const centre = vecSub(from, vecScale(outwards, radius));
  const corners = [
    centre,
    vecAdd(centre, vecScale(first, radius + air)),
    vecAdd(from, vecScale(outwards, air)),
    vecAdd(centre, vecScale(second, radius + air)),
  ];
  return {
    section: radius * reach - (radius ** 2 * turn) / 2,
    outside: blockOn(corners),
    without: rodOf(oc, vecSub(centre, vecScale(along, radius)), along, radius, total + 2 * radius),
  };
}
