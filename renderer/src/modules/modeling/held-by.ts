/*
 * Tells which hole, if any, will hold the parts that a step moves, by setting the moved bodies in
 * their new placement against all the others.
 */
import type { RigidTransform } from "#foundation/geometry/placement.ts";
import { importedBodies } from "#foundation/model/assembly/imported-bodies.ts";
import { roundHoldOf } from "#foundation/model/assembly/round-hold-of.ts";
import type { HoldsParts } from "#foundation/model/references/round-hold.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

/** For a step that moves bodies so: imported parts then follow the hole into which it puts them. */
export function heldBy(
  bodyIds: readonly string[],
  placement: RigidTransform,
  { evaluation: { bodies }, features }: Pick<DraftSource, "evaluation" | "features">,
): HoldsParts {
  const imported = importedBodies(bodies, features);
  // A single body that isn't imported rules out a hold for the whole step.
  if (!bodyIds.every((id) => imported.has(id))) return {};
  const isMoved = ({ id }: { readonly id: string }): boolean => bodyIds.includes(id);
  const hold = roundHoldOf(
    bodies.filter(isMoved),
    placement,
    bodies.filter((body) => !isMoved(body)),
  );
  // Without a hold the key is left out altogether, so spreading the result adds nothing.
  return hold ? { heldBy: hold } : {};
}
