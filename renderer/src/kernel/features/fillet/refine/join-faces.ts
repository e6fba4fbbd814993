/*
 * Puts a body together again from a list of faces that runs parallel to its old ones, working up
 * from shells to solids to the whole. Each level hands on the origins of its faces, in the order
 * of the faces, so that a caller can carry names over to the new body.
 */
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, explore, facesOf, solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { closeSolid, sewShell, type JoinedFaces } from "#kernel/operations/solids/sew-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

export const NOT_CLOSED = "Fillet failed: the rebuilt faces do not close up (try G1, or a smaller size)";
export const NO_SOLID = "Fillet failed: the rebuilt faces do not make a solid";

/**
 * The body with other faces in the places of its own, or none; solids and shells that keep all of theirs stay as they are.
 */
export function joinFaces(
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  body: TopoDS_Shape,
  { faces: before, faceIndexOf }: TopologyIndex,
  faces: readonly (TopoDS_Face | null)[],
  tolerance: number,
): JoinedFaces {
  // Compares by identity: a face that was drawn again counts as changed even if it looks the same.
  const isKept = (index: number) => faces[index] === before[index];
  const joinShell = (shell: TopoDS_Shape): JoinedFaces => {
    const indices = facesOf(oc, shell).map(faceIndexOf);
    // Handing back the very same shell is what lets joinSolid see that nothing in it changed.
    if (indices.every(isKept)) return { shape: shell, origins: indices };
    // A null face is left out here, so the faces around it have to close the gap within the
    // tolerance.
    const taken = indices.flatMap((index) => (faces[index] ? { index, face: faces[index] } : []));
    const sewn = sewShell(
      oc,
      taken.map(({ face }) => face),
      tolerance,
      NOT_CLOSED,
    );
    // Sewing reports positions in the shortened list; with face 1 of 0, 1, 2 left out, position 1
    // leads back to face 2. An origin of -1 stands for no old face.
    return { shape: sewn.shape, origins: sewn.origins.map((position) => taken[position]?.index ?? -1) };
  };
  const joinSolid = (solid: TopoDS_Shape): JoinedFaces => {
    const shells = [...explore(oc, solid, "TopAbs_SHELL")];
    const joined = shells.map(joinShell);
    const isWhole = joined.every(({ shape }, index) => shape === shells[index]);
    return {
      shape: isWhole ? solid : closeSolid(oc, joined.map(shapeOf), NO_SOLID),
      origins: joined.flatMap(({ origins }) => origins),
    };
  };
  const solids = solidsOf(oc, body).map(joinSolid);
  const [only, second] = solids;
  if (!only) return fail(NO_SOLID);
  const shape = second ? compoundOf(oc, solids.map(shapeOf)) : only.shape;
  return { shape, origins: solids.flatMap(({ origins }) => origins) };
}

const shapeOf = ({ shape }: JoinedFaces): TopoDS_Shape => shape;
