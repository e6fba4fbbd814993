import {
  anyPerpendicular,
  vecAcross,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestPlaces, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { compoundOf, hasFaces } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { blendedEdge, isMadeBy } from "../blended-face.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;
/** In sizes of the blend: across a step that is lower than itself it has to go on a little. */
const LONGEST_RUN_OUT = 1.05;
/** The cosine between an edge and the normal of a wall that ends it. */
const FLATTEST_END = 0.1;

/** The end of a straight edge behind which its blend goes on. */
interface Overshoot {
  readonly edge: number;
  readonly end: Vec3;
  /** Away from the edge, with a length of 1. */
  readonly ahead: Vec3;
  /** Where the blend ends, from the end of the edge on. */
  readonly length: number;
  /** How far from the line of the edge it reaches. */
  readonly reach: number;
}

/**
 * Stops the blend at the ends of its edges. Where a groove or a boss ends the edge but is not as deep as the blend, the
 * library lets that go on behind it, to the other side of the body. Null where it doesn't, or other blends are there too.
 */
export function stopAtEnds(
  context: KernelContext,
  featureOrder: FeatureOrder,
  selected: SelectedEdges,
  blended: NamedShape,
  { id, size }: { readonly id: string; readonly size: number },
): NamedShape | null {
  const { oc, isSolidValid } = context;
  const { body } = selected;
  const after = context.topologyOf(blended.shape);
  const found = overshoots(context, selected, blended, after, { id, size });
  if (found.length === 0) return null;
  const combined = namedBoolean(context, featureOrder, id);
  let result = blended;
  for (const overshoot of found) {
    const { edge, ahead, length, reach } = overshoot;
    const wall = wallAt(context, selected, overshoot);
    const shape = prismOf(oc, endFace(context, selected, overshoot, wall), vecScale(ahead, length + reach));
    const others = after.faces.filter((_, index) => {
      const face = blended.faces[index];
      return isMadeBy(id, face) && blendedEdge(id, selected, face) !== edge;
    });
    const isAlone =
      others.length === 0 || (nearestPlaces(oc, shape, compoundOf(oc, others))?.Value() ?? 0) > SAME_POINT;
    if (!isAlone) return null;
    const block = nameNewShapeBy(context, shape, ({ normal }) =>
      wall && normal && areParallel(normal, wall.normal) ? wall : { key: `${id}:new`, aliases: [] },
    );
    const rest = combined("cut", result, block);
    const untouched = combined("common", body, block);
    result = hasFaces(oc, untouched.shape) ? combined("fuse", rest, untouched) : rest;
  }
  return isSolidValid(result.shape) ? result : null;
}

function overshoots(
  context: KernelContext,
  selected: SelectedEdges,
  blended: NamedShape,
  after: TopologyIndex,
  { id, size }: { readonly id: string; readonly size: number },
): readonly Overshoot[] {
  const { oc } = context;
  const { body, topology, edges } = selected;
  const rails = new Map<number, number[]>();
  for (const [index, face] of blended.faces.entries()) {
    const edge = blendedEdge(id, selected, face);
    if (edge !== undefined) rails.set(edge, [...(rails.get(edge) ?? []), ...(after.faceEdges[index] ?? [])]);
  }
  return [...rails].flatMap(([edge, around]) => {
    const border = around.flatMap((rail) => after.edgeGeoms[rail] ?? []);
    const { direction, midpoint, length } = topology.edgeGeoms[edge] ?? {};
    if (!direction || !midpoint || !length) return [];
    return [direction, vecNegate(direction)].flatMap((ahead): Overshoot | readonly [] => {
      const end = vecAdd(midpoint, vecScale(ahead, length / 2));
      const beyond = Math.max(
        ...border.map((rail) => {
          const half = rail.direction ? Math.abs(vecDot(rail.direction, ahead)) * (rail.length / 2) : 0;
          return vecDot(vecSub(rail.midpoint, end), ahead) + half;
        }),
      );
      if (beyond <= LONGEST_RUN_OUT * size) return [];
      const corners = rawEdges(after, around).flatMap((rail) => curveEnds(oc, rail));
      if (endsAtSlant(oc, topology, edge, end, furthest(corners, ahead))) return [];
      if (fadesOut(context, selected, edge, end)) return [];
      const goesOn =
        tangentChains(oc, body.shape, rawEdges(topology, [edge]))
          .chains.flat()
          .some(
            (raw) =>
              topology.edgeIndexOf(raw) !== edge &&
              curveEnds(oc, raw).some((point) => vecDistance(point, end) < SAME_POINT),
          ) || edges.some((other) => other !== edge && gapTo(topology.edgeGeoms[other], end, ahead) !== null);
      const reach = Math.max(...border.map((rail) => vecLength(vecAcross(vecSub(rail.midpoint, end), ahead))));
      return goesOn ? [] : { edge, end, ahead, length: beyond, reach };
    });
  });
}

const furthest = (points: readonly Vec3[], ahead: Vec3): Vec3 =>
  points.reduce((best, point) => (vecDot(point, ahead) > vecDot(best, ahead) ? point : best));

/** Whether the blend ends on the face at which its edge ends. Where that slants, they may end far from each other. */
const endsAtSlant = (oc: Oc, { faces, edgeFaces }: TopologyIndex, edge: number, end: Vec3, blendEnd: Vec3): boolean =>
  faces.some(
    (face, index) =>
      edgeFaces[edge]?.includes(index) === false &&
      [end, blendEnd].every((point) => pointToShapeDistance(oc, point, face) < SAME_POINT),
  );

/** Whether nothing sharp ends the edge: its faces become one there, as at the tip of a rounding that narrows to nothing. */
const fadesOut = (context: KernelContext, { body, topology }: SelectedEdges, edge: number, end: Vec3): boolean =>
  topology.edges.every(
    (raw, other) =>
      other === edge ||
      curveEnds(context.oc, raw).every((point) => vecDistance(point, end) >= SAME_POINT) ||
      convexityOfEdge(context, body, other) === "smooth",
  );

/** How far ahead an edge on the same line begins; null for all others. */
function gapTo(other: EdgeGeometry | undefined, end: Vec3, ahead: Vec3): number | null {
  if (!other?.direction || vecLength(vecCross(other.direction, ahead)) > SAME_POINT) return null;
  const way = vecSub(other.midpoint, end);
  const distance = vecDot(way, ahead) - other.length / 2;
  return vecLength(vecAcross(way, ahead)) < SAME_POINT && distance > -SAME_POINT ? distance : null;
}

type Wall = FaceRecord & { readonly normal: Vec3 };

/** The flat face at which the edge ends. */
const wallAt = (
  { oc }: KernelContext,
  { body, topology }: SelectedEdges,
  { edge, end, ahead }: Overshoot,
): Wall | undefined =>
  body.faces.find((face, index): face is Wall => {
    const raw = topology.faces[index];
    const isAcross = !!face.normal && Math.abs(vecDot(face.normal, ahead)) > FLATTEST_END;
    const isBeside = topology.edgeFaces[edge]?.includes(index);
    return isAcross && !isBeside && !!raw && pointToShapeDistance(oc, end, raw) < SAME_POINT;
  });

/** Across the whole blend where it is to end: on the wall, or without one halfway to where the edge goes on. */
function endFace(
  { oc }: KernelContext,
  { topology }: SelectedEdges,
  { edge, end, ahead, reach }: Overshoot,
  wall: Wall | undefined,
): TopoDS_Face {
  const normal = wall?.normal ?? ahead;
  const gaps = topology.edgeGeoms.flatMap((other, index) => (index === edge ? [] : (gapTo(other, end, ahead) ?? [])));
  const middle = wall || gaps.length === 0 ? end : vecAdd(end, vecScale(ahead, Math.min(...gaps) / 2));
  const u = vecScale(anyPerpendicular(ahead), 1.5 * reach);
  const v = vecCross(ahead, u);
  const corners = [vecAdd(u, v), vecSub(v, u), vecNegate(vecAdd(u, v)), vecSub(u, v)];
  const onWall = (corner: Vec3): Vec3 =>
    vecAdd(corner, vecScale(ahead, -vecDot(corner, normal) / vecDot(ahead, normal)));
  return polygonFace(
    oc,
    corners.map((corner) => vecAdd(middle, onWall(corner))),
  );
}
