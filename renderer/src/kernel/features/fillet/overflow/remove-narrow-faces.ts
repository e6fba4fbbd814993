/*
 * Fills the wedge between a flat bevel and the planes on either side of it, one bevel after
 * another, and fuses each wedge to the body. Each wedge is worked out from the face records of the
 * unfilled body, while the fused shape is carried from side to side. One side without a usable
 * corner gives up the whole attempt, and the result counts only if it is a valid solid.
 */
import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { meetingPoint } from "#foundation/geometry/meeting-point.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { polygonFace } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { NO_SOLID, NOT_CLOSED } from "../refine/join-faces.ts";

import { farEdgeOf, type EdgeSide, type FilletedBody } from "./edge-sides.ts";
import { toSection } from "./section.ts";

/**
 * Takes flat bevels off the body, so that the planes beside them meet again: the missing corner is put back. Null for a
 * face with more than four sides or a round neighbour, and where the planes don't meet above it.
 */
export function removeNarrowFaces(
  context: Pick<KernelContext, "oc" | "fail" | "isSolidValid">,
  shape: TopoDS_Shape,
  body: FilletedBody,
  sides: readonly EdgeSide[],
): TopoDS_Shape | null {
  let filled = shape;
  for (const side of sides) {
    const corner = missingCorner(body, side);
    if (!corner) return null;
    const shell = sewShell(
      context.oc,
      corner.map((outline) => polygonFace(context.oc, outline)),
      1e-5,
      NOT_CLOSED,
    );
    const solid = closeSolid(context.oc, [shell.shape], NO_SOLID);
    const joined = booleanWithHistory(context.oc, "fuse", filled, solid);
    joined.history.free();
    filled = joined.shape;
  }
  return context.isSolidValid(filled) ? filled : null;
}

/** The outlines of a solid that fills the corner above the face. */
function missingCorner(body: FilletedBody, side: EdgeSide): readonly (readonly Vec3[])[] | null {
  const { oc, faces, topology } = body;
  const { face, other, frame, reach } = side;
  const border = topology.faceEdges[face] ?? [];
  const farEdge = farEdgeOf(body, side);
  const beyond = farEdge && faces[faceBeyond(body.topology, farEdge.index, face)];
  if (!beyond || border.length !== 4) return null;

  const ends = border.flatMap((edge) => {
    const raw = topology.edges[edge];
    const end = faces[faceBeyond(body.topology, edge, face)];
    // Skips the far edge and the one shared with the other face, which leaves the two short ends
    // of the bevel.
    if (!raw || !end || edge === farEdge.index || end === faces[other]) return [];
    // A raw edge may run either way, so its ends are ordered by their distance from the filleted
    // edge.
    const [near, far] = curveEnds(oc, raw).toSorted((a, b) => toSection(frame, a)[1] - toSection(frame, b)[1]);
    const top = cornerOf([faces[other], beyond, end]);
    // As (out, across), a bevel 2 wide at 45° between square planes has far at (0, 2) and top at
    // (1, 1): 1 above, so there is a corner to fill. At zero or below, the end is dropped.
    const isAbove = top && far && vecDot(vecSub(top, far), frame.out) > 0;
    return isAbove && near ? [[near, far, top] as const] : [];
  });
  const [[near, far, top] = [], [near2, far2, top2] = []] = ends;
  // Fewer than two usable ends leave some of these undefined. With a reach of 4, a far corner 1.9
  // across also gives null, while one at 2 passes.
  if (!near || !far || !top || !near2 || !far2 || !top2 || toSection(frame, far)[1] < reach / 2) return null;
  // Two triangular ends, then the bevel itself, the other plane and the plane beyond; shared
  // corners let them be sewn shut.
  return [
    [near, far, top],
    [near2, far2, top2],
    [near, near2, far2, far],
    [near, near2, top2, top],
    [far, far2, top2, top],
  ];
}

/** Null unless all three are planes that meet. */
function cornerOf(faces: readonly (FaceRecord | undefined)[]): Vec3 | null {
  const [a, b, c] = faces.map((face) => (face?.id.type === "plane" ? face.id : null));
  return a && b && c ? meetingPoint(a, b, c) : null;
}
