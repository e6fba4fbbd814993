import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleOfEdge, type CircleInSpace } from "#kernel/library/geometry/circle-of-edge.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { borderDirection } from "#kernel/measures/edge-convexity.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { contactDistance, NOISE, toSection, type SectionFrame } from "./section.ts";

/** The body with the edges to round, as far as finding room for a fillet goes. */
export interface FilletedBody {
  readonly oc: Oc;
  readonly faces: readonly FaceRecord[];
  readonly topology: TopologyIndex;
  readonly radius: number;
}

/** A planar face beside a straight edge. */
export interface EdgeSide {
  readonly face: number;
  /** The face across the edge. */
  readonly other: number;
  readonly frame: SectionFrame;
  /** How far the face extends from the edge. */
  readonly reach: number;
  /** How far it extends the other way, as the side of a bracket does from the end of its foot. */
  readonly behind: number;
  /** How far from the edge the fillet touches the face; null where it can't. */
  readonly contact: number | null;
  /** The fillet would have to touch the face beyond its far side. */
  readonly isOverrun: boolean;
}

/** The planar faces of a straight edge; none for any other edge. */
export function sidesOfEdge(body: FilletedBody, edge: number): readonly EdgeSide[] {
  const { oc, faces, topology, radius } = body;
  const { direction, midpoint } = topology.edgeGeoms[edge] ?? {};
  const [first = -1, second = -1] = topology.edgeFaces[edge] ?? [];
  if (!direction || !midpoint || second < 0) return [];
  const sideOn = (face: number, other: number): EdgeSide | readonly [] => {
    const [record, beyond, raw, rawFace] = [faces[face], faces[other], topology.edges[edge], topology.faces[face]];
    if (!record?.normal || !beyond || !raw || !rawFace) return [];
    // The middle of a face with a corner in it may lie on the other side of the edge.
    const across = vecCross(record.normal, borderDirection(oc, raw, rawFace));
    const frame: SectionFrame = { origin: midpoint, out: record.normal, across, along: direction };
    const border = rawEdges(topology, topology.faceEdges[face] ?? []);
    const places = sampleEdges(oc, border).map((point) => toSection(frame, point)[1]);
    const [reach, behind] = [Math.max(...places), -Math.min(...places)];
    const contact = contactDistance(frame, beyond, radius);
    return { face, other, frame, reach, behind, contact, isOverrun: contact !== null && reach < contact - NOISE };
  };
  return [sideOn(first, second), sideOn(second, first)].flat();
}

/** How much further than each of two planes a fillet between them would have to reach; nothing for other faces. */
export function shortfalls(
  { faces, radius }: Pick<FilletedBody, "faces" | "radius">,
  sides: readonly EdgeSide[],
): readonly number[] {
  const [first, second] = sides.map(({ face }) => faces[face]?.normal);
  if (!first || !second) return [];
  const contact = radius * Math.tan(Math.acos(Math.min(1, Math.max(-1, vecDot(first, second)))) / 2);
  return sides.map(({ reach }) => contact - reach);
}

/** A cylinder that ends, along a round edge's axis, before the fillet does. */
export interface ShortCylinder {
  readonly face: number;
  readonly other: number;
  readonly rim: CircleInSpace;
  readonly farRim: CircleInSpace;
  readonly farEdge: number;
}

export function shortCylinderAt({ oc, faces, topology, radius }: FilletedBody, edge: number): ShortCylinder | null {
  const raw = topology.edges[edge];
  const rim = raw && circleOfEdge(oc, raw);
  const [first = -1, second = -1] = topology.edgeFaces[edge] ?? [];
  if (!rim || second < 0) return null;
  for (const [face, other] of [[first, second] as const, [second, first] as const]) {
    if (faces[face]?.id.type !== "cylinder") continue;
    for (const index of topology.faceEdges[face] ?? []) {
      const far = topology.edges[index];
      const farRim = index !== edge && far ? circleOfEdge(oc, far) : null;
      if (farRim && isWithin(rim, farRim.centre, radius)) return { face, other, rim, farRim, farEdge: index };
    }
  }
  return null;
}

function isWithin({ centre, axis }: CircleInSpace, point: Vec3, distance: number): boolean {
  const along = Math.abs(vecDot(vecSub(point, centre), axis));
  return along > NOISE && along < distance;
}

/** The straight border opposite the edge, all as far away as the face reaches; null where it is no such line. */
export function farEdgeOf(
  { topology }: Pick<FilletedBody, "topology">,
  { face, frame, reach }: EdgeSide,
): { readonly index: number; readonly midpoint: Vec3 } | null {
  for (const index of topology.faceEdges[face] ?? []) {
    const { direction, midpoint } = topology.edgeGeoms[index] ?? {};
    if (!direction || !midpoint || 1 - Math.abs(vecDot(direction, frame.along)) > 1e-6) continue;
    if (Math.abs(toSection(frame, midpoint)[1] - reach) <= 1e-6) return { index, midpoint };
  }
  return null;
}
