import { vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import { endsOfEdges, rawEdges } from "#kernel/topology/raw-edges.ts";

import type { SelectedEdges } from "../select-edges.ts";

export interface Wall {
  readonly face: FaceRecord;
  readonly normal: Vec3;
  /** Where the post's edge runs into it. */
  readonly point: Vec3;
}

/** The free part of a round post's upper edge. */
export interface PostTop {
  /** The arcs of which it is made. */
  readonly edges: readonly number[];
  readonly center: Vec3;
  readonly radius: number;
  /** Upwards. */
  readonly axis: Vec3;
  readonly top: FaceRecord;
  readonly side: FaceRecord;
  readonly walls: readonly Wall[];
  /** Else a blend of this edge alone would go on along a wall, and into a back of the post that isn't free. */
  readonly endsAtWalls: boolean;
}

/** In millimetres. */
const TOUCHING = 1e-5;
const SQUARE = 1e-6;

/** The post whose upper edge is this chain of tangent edges; null where it is none, or has no room for the blend. */
export function postTop(
  context: KernelContext,
  { body, topology }: SelectedEdges,
  edges: readonly number[],
  size: number,
): PostTop | null {
  const { oc } = context;
  const [first = -1] = edges;
  const { center, radius } = topology.edgeGeoms[first] ?? {};
  const beside = topology.edgeFaces[first] ?? [];
  const records = beside.flatMap((face) => body.faces[face] ?? []);
  const [top, side] = [records.find(({ normal }) => normal), records.find(({ id }) => id.type === "cylinder")];
  const axis = top?.normal;
  if (!center || !radius || !axis || side?.id.type !== "cylinder" || size >= radius) return null;
  const isOnCircle = (edge: number): boolean => {
    const { center: other, radius: otherRadius } = topology.edgeGeoms[edge] ?? {};
    return !!other && vecDistance(other, center) < TOUCHING && Math.abs((otherRadius ?? 0) - radius) < TOUCHING;
  };
  const isRim = (edge: number): boolean => isOnCircle(edge) && convexityOfEdge(context, body, edge) === "convex";
  if (!side.id.convex || !areParallel(side.id.axis, axis) || !edges.every(isRim)) return null;

  const points = endsOfEdges(oc, topology, edges);
  const ends = points.filter(
    (end, index) => !points.some((other, at) => at !== index && vecDistance(end, other) < TOUCHING),
  );
  const walls = ends.flatMap((point) =>
    body.faces.flatMap((face, index): Wall | readonly [] => {
      const [raw, { normal }] = [topology.faces[index], face];
      const isWall = raw && normal && !beside.includes(index) && Math.abs(vecDot(normal, axis)) < SQUARE;
      return isWall && pointToShapeDistance(oc, point, raw) < TOUCHING ? { face, normal, point } : [];
    }),
  );
  const isBefore = (place: Vec3): boolean =>
    walls.every(({ normal, point }) => vecDot(vecSub(place, point), normal) > -TOUCHING);
  const isEndedBy = ({ normal, point }: Wall): boolean => vecDot(vecSub(center, point), normal) <= radius - size;
  if (ends.length !== 2 || walls.length !== 2) return null;
  if (!sampleEdges(oc, rawEdges(topology, edges)).every(isBefore)) return null;

  // Whatever else borders the post's side must lie below the blend, but for the lines down its walls.
  const borders = beside
    .filter((face) => body.faces[face] === side)
    .flatMap((face) => topology.faceEdges[face] ?? [])
    .filter((edge) => {
      const { direction } = topology.edgeGeoms[edge] ?? {};
      return !edges.includes(edge) && !(direction && areParallel(direction, axis));
    });
  const depthOf = (place: Vec3): number => vecDot(vecSub(center, place), axis);
  const isRoomy = sampleEdges(oc, rawEdges(topology, borders)).every((place) => depthOf(place) > size + TOUCHING);
  // Between the post and the corner of its walls there may be a small gap, or there is only one wall.
  const lengthOf = (edge: number): number => topology.edgeGeoms[edge]?.length ?? 0;
  const ownLength = edges.reduce((sum, edge) => sum + lengthOf(edge), 0);
  const isBehind = (_: unknown, edge: number): boolean =>
    !edges.includes(edge) && lengthOf(edge) < ownLength / 2 && isRim(edge);
  const isOneWall = walls.every(({ normal }) => vecDistance(normal, walls[0]?.normal ?? axis) < SQUARE);
  const isFreeBehind = isOneWall || topology.edges.some(isBehind);
  const endsAtWalls = isFreeBehind || walls.every(isEndedBy);
  return isRoomy ? { edges, center, radius, axis, top, side, walls, endsAtWalls } : null;
}

/** The middle of the post, that far below its top. */
export const below = ({ center, axis }: PostTop, depth: number): Vec3 => vecSub(center, vecScale(axis, depth));
