import type { BodyMesh, ResultFace } from "./result-body.ts";

/** The vertices of a face's triangles, three for each. */
export const faceCorners = (
  { mesh }: { readonly mesh: Pick<BodyMesh, "indices"> },
  { triangleStart, triangleCount }: Pick<ResultFace, "triangleStart" | "triangleCount">,
): Uint32Array => mesh.indices.subarray(3 * triangleStart, 3 * (triangleStart + triangleCount));
