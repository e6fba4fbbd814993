import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";
import { nearestBetweenTrees } from "#foundation/geometry/triangles/tree/tree-distance.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge, dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { Polyline } from "#kernel/meshes/polyline.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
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

  const thicknessOf = (face: number): number => thicknesses.get(face) ?? thickness;
  const groupOf = (face: number): number => groups.findIndex((group) => group.includes(face));
  const walls = walled.flatMap((face) => {
    const own = mesh.faces[face];
    return own ? [{ group: groupOf(face), tree: buildTriangleTree(own), reach: thicknessOf(face) }] : [];
  });
  for (const [face, edge, reach] of innerCorners(context, solid, walled)) {
    const line = mesh.faces[face]?.borders[topology.faceEdges[face]?.indexOf(edge) ?? -1];
    if (line) walls.push({ group: groupOf(face), tree: treeOfLine(line), reach: reach * thicknessOf(face) });
  }
  const mayMeet = (group: number, other: number): boolean =>
    walls.some(
      (wall) =>
        wall.group === group &&
        walls.some(
          (next) =>
            next.group === other && nearestBetweenTrees(wall.tree, next.tree, wall.reach + next.reach + mesh.error),
        ),
    );
  const pieces = joinedGroups(groups.keys(), (group, left) => [...left].filter((other) => mayMeet(group, other)));
  return pieces.length <= most;
}

/** Edges that point into the solid, and how many thicknesses from them the walls of their faces meet. */
function innerCorners(
  context: KernelContext,
  solid: NamedShape,
  walled: readonly number[],
): readonly (readonly [face: number, edge: number, reach: number])[] {
  const topology = context.topologyOf(solid.shape);
  return walled.flatMap((face) => {
    const found = (topology.faceEdges[face] ?? []).flatMap((edge) => {
      const middle = topology.edgeGeoms[edge]?.midpoint;
      if (!middle || convexityOfEdge(context, solid, edge) !== "concave") return [];
      return { edge, reach: 1 / Math.cos((dihedralAngleAt(context.oc, topology, edge, middle) ?? Math.PI) / 2) };
    });
    // Where two such edges meet, there is a third wall.
    return found.map(({ edge, reach }): readonly [number, number, number] => {
      const others = found.flatMap((other) => (other.edge === edge ? [] : other.reach));
      return [face, edge, reach * Math.max(1, ...others)];
    });
  });
}

/** Of triangles without width. */
const treeOfLine = (line: Polyline): TriangleTree =>
  buildTriangleTree({
    positions: line,
    indices: Uint32Array.from({ length: line.length / 2 }, (_, at) => 2 * Math.floor(at / 3) + Math.min(1, at % 3)),
  });
