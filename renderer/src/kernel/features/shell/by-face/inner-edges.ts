import { convexityOfEdge, dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import type { Hollowing } from "../read-shell.ts";

/**
 * An edge behind which the walls of its faces leave a gap, as they do where it points into the solid; or where an opening
 * leans back from the only wall, as beside a chamfer.
 */
export interface InnerEdge {
  /** In radians, by which the normals of its faces turn away from each other. */
  readonly angle: number;
  /**
   * How far the wall of each face has to reach beyond the edge to meet the other; null where that is too far. None has to
   * beside an opening.
   */
  readonly reaches: ReadonlyMap<number, number> | null;
  /** Whether what closes the gap follows the bend of a round wall, for which neither reaches beyond the edge. */
  readonly isBent: boolean;
}

export type InnerEdges = ReadonlyMap<number, InnerEdge>;

/** By a face's position. */
export type ThicknessOf = (face: number) => number;

export function innerEdgesOf(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  thicknessOf: ThicknessOf,
  followsBends: boolean,
): InnerEdges {
  const topology = context.topologyOf(solid.shape);
  const found = topology.edgeFaces.flatMap((faces, edge): readonly [number, InnerEdge][] => {
    const middle = topology.edgeGeoms[edge]?.midpoint;
    const [first, second] = faces;
    if (!middle || first === undefined || second === undefined || faces.length !== 2) return [];
    const openings = faces.filter((face) => openFaces.has(face)).length;
    if (openings === 2 || convexityOfEdge(context, solid, edge) !== (openings ? "convex" : "concave")) return [];
    const angle = dihedralAngleAt(context.oc, topology, edge, middle) ?? Math.PI;
    if (openings) return angle < LEANING ? [[edge, { angle, reaches: new Map(), isBent: false }]] : [];
    const [own, other] = [thicknessOf(first), thicknessOf(second)];
    const ways = [reachBeyond(angle, own, other), reachBeyond(angle, other, own)] as const;
    const meets = ways.every((way) => way >= 0 && way < FARTHEST * Math.max(own, other));
    const isStraight = !!topology.edgeGeoms[edge]?.direction;
    if (followsBends && meets && isStraight && faces.some((face) => solid.faces[face]?.surface === "cylinder")) {
      return [[edge, { angle, reaches: new Map(), isBent: true }]];
    }
    const reaches = new Map([
      [first, ways[0]],
      [second, ways[1]],
    ]);
    return [[edge, { angle, reaches: meets ? reaches : null, isBent: false }]];
  });
  return new Map(found);
}

/** Whether a flat face meets a round one in a straight edge, where their walls may follow the bend. */
export function meetsBend(context: KernelContext, solid: NamedShape): boolean {
  const { edgeFaces, edgeGeoms } = context.topologyOf(solid.shape);
  return edgeFaces.some((faces, edge) => {
    const surfaces = new Set(faces.map((face) => solid.faces[face]?.surface));
    const isBent = !!edgeGeoms[edge]?.direction && surfaces.has("cylinder") && surfaces.has("plane");
    return isBent && convexityOfEdge(context, solid, edge) !== "smooth";
  });
}

/** In radians. What is missing beside openings that stand nearly square to the wall can't be seen. */
const LEANING = Math.PI / 2 - 0.1;

/** In thicknesses, as where the normals turn by 115° and both walls are as thick. */
const FARTHEST = 1.56;

const reachBeyond = (angle: number, own: number, other: number): number =>
  (other - own * Math.cos(angle)) / Math.sin(angle);
