import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";
import { nearestBetweenTrees } from "#foundation/geometry/triangles/tree/tree-distance.ts";
import { buildTriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge, dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import { connectedFaces } from "#kernel/topology/connected-faces.ts";

import { meshSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";

/**
 * Whether the walls may be one piece. Only a sure no counts: openings part the faces, as round a hole in the only one,
 * and all are too far from each other for their walls to meet.
 */
export function mayHoldTogether(context: KernelContext, request: Hollowing, thickness: number): boolean {
  const { solid, openFaces, thicknesses } = request;
  const topology = context.topologyOf(solid.shape);
  const walled = [...solid.faces.keys()].filter((face) => !openFaces.has(face));
  const most = solidsOf(context.oc, solid.shape).length;
  const groups = connectedFaces(walled, topology);
  const mesh = groups.length > most ? meshSolid(context, request) : null;
  if (!mesh) return true;

  const walls = new Map(
    walled.map((face) => {
      const reach = (thicknesses.get(face) ?? thickness) * cornerReach(context, solid, face);
      const tree = mesh.faces[face] && buildTriangleTree(mesh.faces[face]);
      return [face, { group: groups.findIndex((group) => group.includes(face)), reach, tree }];
    }),
  );
  const mayMeet = (face: number, other: number): boolean => {
    const [wall, next] = [walls.get(face), walls.get(other)];
    if (!wall?.tree || !next?.tree || wall.group === next.group) return false;
    return nearestBetweenTrees(wall.tree, next.tree, wall.reach + next.reach + mesh.error) !== null;
  };
  const pieces = joinedGroups(walled, (face) => [
    ...adjacentFaceIndices(topology, face),
    ...walled.filter((other) => mayMeet(face, other)),
  ]);
  return pieces.length <= most;
}

/** In thicknesses: how far from the face its wall may end, in a sharp corner with those beside it. */
function cornerReach(context: KernelContext, solid: NamedShape, face: number): number {
  const topology = context.topologyOf(solid.shape);
  const reaches = (topology.faceEdges[face] ?? []).flatMap((edge) => {
    const middle = topology.edgeGeoms[edge]?.midpoint;
    if (!middle || convexityOfEdge(context, solid, edge) !== "concave") return [];
    return 1 / Math.cos((dihedralAngleAt(context.oc, topology, edge, middle) ?? Math.PI) / 2);
  });
  // Where two such edges meet, there is a third wall.
  const [first = 1, second = 1] = reaches.toSorted((a, b) => b - a);
  return first * second;
}
