import { vecAcross, vecDistance, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import { cylinderCrest, isThreadedCylinder, type ThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

export interface Picked {
  readonly body: ResultBody;
  readonly face: ResultFace | undefined;
  readonly edge: ResultEdge | undefined;
}

/** A thread reaches no further from its axis, in radii of its crest or its root. */
const THREAD_REACH = 1.6;

/**
 * The cylinder that was picked. On a thread a click meets a flank or one of its edges, and hardly ever the narrow crest
 * between them, so these count as the crest.
 */
export function pickedCrest(picked: Picked): ThreadCrest | null {
  const { body, face, edge } = picked;
  const crest = face ? cylinderCrest(body, face) : null;
  if (crest || (face?.surface ?? edge?.curve) !== "other") return crest;
  const place = face?.centroid ?? edge?.midpoint ?? body.min;
  const [nearest] = body.faces
    .filter((found) => found.surface === "cylinder" && isThreadedCylinder({ body, face: found }))
    .toSorted((a, b) => vecDistance(a.centroid, place) - vecDistance(b.centroid, place));
  const thread = nearest ? cylinderCrest(body, nearest) : null;
  return thread && liesOn(thread, picked) ? thread : null;
}

function liesOn({ origin, dir, radius }: ThreadCrest, { body, face, edge }: Picked): boolean {
  const edges = edge ? [edge] : (face?.edgeIndices ?? []).flatMap((index) => body.edges[index] ?? []);
  return edges.every(({ midpoint }) => vecLength(vecAcross(vecSub(midpoint, origin), dir)) < THREAD_REACH * radius);
}
