import { sameContent, sameItems } from "#foundation/basics/values/same-content.ts";

import type { EvaluationResult } from "./evaluation-result.ts";
import type { ResultBody } from "./result-body.ts";

/**
 * The result with the former records of the bodies that did not change, and the former lists where no record did: what
 * was drawn or remembered for them stays valid, and results that are kept for undo share them.
 */
export function reuseBodies(result: EvaluationResult, former: EvaluationResult): EvaluationResult {
  const known = new Map(former.bodies.map((body) => [body.id, body]));
  const bodies = result.bodies.map((body) => {
    const candidate = known.get(body.id);
    return candidate && isSameBody(candidate, body) ? candidate : body;
  });
  return {
    ...result,
    bodies: sameItems(former.bodies, bodies) ? former.bodies : bodies,
    sketches: sameItems(former.sketches, result.sketches) ? former.sketches : result.sketches,
  };
}

/** One `meshId` means one geometry: mesh, faces, edges, and all that is measured of them. */
const isSameBody = (a: ResultBody, b: ResultBody): boolean =>
  a.meshId !== undefined &&
  a.meshId === b.meshId &&
  a.name === b.name &&
  a.color === b.color &&
  a.createdBy === b.createdBy &&
  sameContent(a.itemPath, b.itemPath) &&
  sameContent(a.faceStyles, b.faceStyles) &&
  sameContent(a.instance, b.instance);
