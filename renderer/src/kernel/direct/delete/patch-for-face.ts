/*
 * Works out which solid would undo a hole, a fillet or a chamfer, and whether to join it or cut it
 * away. A flat face is taken for a chamfer; a round one is a full wall, filled with a rod, or else
 * a fillet between two planes. For fillets and chamfers, the straight border edges supply the
 * planes beyond, and the samples of the edges tell how far the prism has to reach. Nothing is
 * changed here: the caller applies the patch.
 */
import { vecAdd, vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import { rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { areParallel, positionAlong } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { piecesOfRoundFace, roundWallAt } from "../round/round-wall.ts";

import { cornerPatchPrism, cornerPoint, type CornerSide } from "./corner-patch.ts";

export interface Patch {
  readonly shape: TopoDS_Shape;
  /** Joined to the body, or else cut from it. */
  readonly add: boolean;
}

/** The solid that heals the body over a hole, a fillet or a chamfer; null for any other face. */
export function patchForDeletedFace(edit: BodyEdit, index: number): Patch | null {
  const { id } = edit.faceAt(index).geom;
  if (id.type === "other") return null;
  return failingAs(edit.context, "Delete Face", () => {
    if (id.type === "plane") return chamferPatch(edit, index);
    const axis = { point: id.point, dir: id.axis };
    const wall = roundWallAt(edit, index);
    if (wall) {
      if (wall.convex) edit.fail("Deleting the wall of a round boss would remove the whole boss");
      const [low, high] = wall.rims;
      // The rod ends flat and square to its axis, so it fits only between circular rims. A hole
      // that leaves through a slope gets no patch.
      if (!low.isCircle || !high.isCircle) return null;
      const foot = vecAdd(axis.point, vecScale(axis.dir, low.t));
      return { shape: rodOf(edit.context.oc, foot, axis.dir, id.radius, high.t - low.t), add: true };
    }
    const pieces = piecesOfRoundFace(edit, index);
    const [first, second, third] = straightEdges(edit, pieces).filter(({ line }) => areParallel(line.dir, axis.dir));
    // Exactly two edges may run along the axis, each with a flat face beyond. A third would leave
    // it open which planes make the corner.
    if (!first?.side || !second?.side || third) return null;
    const edges = pieces.flatMap((piece) => edit.topology.faceEdges[piece] ?? []);
    const shape = cornerPatchPrism(edit.context, axis, spanOf(edit, edges, axis), [first.side, second.side], id.radius);
    // An outer fillet took material off the corner, so the wedge is joined; an inner one filled
    // the corner, so it is cut out.
    return { shape, add: id.convex };
  });
}

function chamferPatch(edit: BodyEdit, index: number): Patch | null {
  const { normal, centroid } = edit.faceAt(index).geom;
  const edges = straightEdges(edit, [index]);
  // Looks for two parallel edges whose planes cross. On a rectangular chamfer the two short edges
  // are parallel as well, but the planes at its ends face opposite ways and never meet, so that
  // pair is passed over.
  for (const [position, { edge, line, side }] of edges.entries()) {
    const other = edges
      .slice(position + 1)
      .find((next) => areParallel(next.line.dir, line.dir) && side && next.side && meet(side, next.side));
    if (!normal || !side || !other?.side) continue;
    const sides = [side, other.side] as const;
    const shape = cornerPatchPrism(edit.context, line, spanOf(edit, [edge, other.edge], line), sides, null);
    // The corner lies in front of an outer chamfer and behind an inner one. With the middle at
    // (20, 1, 9) and the corner at (20, 0, 10), the offset (0, -1, 1) points along the normal, so
    // the patch is joined.
    return { shape, add: vecDot(vecSub(cornerPoint(line, sides, 0), centroid), normal) > 0 };
  }
  return null;
}

const meet = (a: CornerSide, b: CornerSide): boolean => !areParallel(a.normal, b.normal);

/** Those on the border of the faces, each with the plane beyond it. */
function straightEdges(edit: BodyEdit, faces: readonly number[]) {
  const { faceEdges, edgeFaces, edgeGeoms } = edit.topology;
  return faces
    .flatMap((face) => faceEdges[face] ?? [])
    .flatMap((edge) => {
      const { midpoint: point, direction: dir } = edgeGeoms[edge] ?? {};
      // Finds no face for a seam between two of the given pieces, which keeps such seams out of
      // the border.
      const beyond = edgeFaces[edge]?.find((face) => !faces.includes(face));
      if (!point || !dir || beyond === undefined) return [];
      const { normal } = edit.faceAt(beyond).geom;
      return { edge, line: { point, dir }, side: normal && { point, normal } };
    });
}

function spanOf({ context, topology }: BodyEdit, edges: readonly number[], line: AxisLine): readonly [number, number] {
  const raw = rawEdges(topology, edges);
  // Needs at least one edge, since the smallest of no positions is Infinity.
  const positions = sampleEdges(context.oc, raw).map((point) => positionAlong(line, point));
  return [Math.min(...positions), Math.max(...positions)];
}
