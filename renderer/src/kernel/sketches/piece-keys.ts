import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { ProfilePiece, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { entityIdInKey } from "#foundation/model/references/topology-keys.ts";

/**
 * What the faces along each piece of the region are named after: its entity, and the piece's number where the entity
 * was cut into several.
 */
export function pieceKeys({ outer, holes }: Pick<SketchProfile, "outer" | "holes">): ReadonlyMap<ProfilePiece, string> {
  const byEntity = groupBy(
    [outer, ...holes].flatMap(({ pieces }) => pieces),
    ({ entityId }) => entityId,
  );
  const keys = new Map<ProfilePiece, string>();
  for (const [entityId, pieces] of byEntity) {
    const name = entityIdInKey(entityId);
    for (const [i, piece] of pieces.entries()) keys.set(piece, pieces.length > 1 ? `${name}~${i}` : name);
  }
  return keys;
}
