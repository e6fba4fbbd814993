/*
 * Finds the two faces that meet at an edge, and fails for an edge that has fewer, more or no entry
 * at all.
 */
import type { BodyEdit } from "../body-edit.ts";

export const FACE_LOST = "Move Edge failed: a face at the edge could not be found again";

export function facesAtEdge(edit: BodyEdit, edge: number): readonly [number, number] {
  const [first, second, third] = edit.topology.edgeFaces[edge] ?? [];
  const isBetweenTwo = first !== undefined && second !== undefined && third === undefined;
  return isBetweenTwo ? [first, second] : edit.fail("The edge must lie between two faces");
}
