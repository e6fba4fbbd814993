import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/** The library needs minutes for the walls of as many small faces, even on a ball. */
const MANY_FACES = 500;
/** It finds those of a few dozen. */
const SOME_TRIANGLES = 50;
const SOME_FOLDS = 10;

/**
 * Whether the solid comes from the mesh of a free shape, here or in the program that its file is from. Where hollows and
 * humps meet in corners of many faces, no offset of the faces themselves closes again.
 */
export function isScan(context: KernelContext, solid: NamedShape): boolean {
  const { faceEdges, edgeFaces } = context.topologyOf(solid.shape);
  const isTriangle = (face: number): boolean => solid.faces[face]?.surface === "plane" && faceEdges[face]?.length === 3;
  const triangles = solid.faces.filter((_, face) => isTriangle(face)).length;
  if (triangles >= MANY_FACES) return true;
  if (triangles < SOME_TRIANGLES || !context.meshDerivedShapes.has(solid.shape)) return false;
  const isFold = (faces: readonly number[], edge: number): boolean =>
    faces.every(isTriangle) && convexityOfEdge(context, solid, edge) === "concave";
  return edgeFaces.filter(isFold).length >= SOME_FOLDS;
}
