/*
 * Chooses and builds the solid that holds the part to be split off: a profile pulled through the
 * body, a cylinder, or a block on one side of a plane. A profile takes precedence over a surface,
 * and the plane is read only when neither is set. The body's reach sets the extent of the first
 * two, while the block is made from the body's shape itself.
 */
import type { SplitFeature } from "#foundation/model/feature-kinds/modeling/split.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { halfSpaceBlock } from "#kernel/operations/solids/half-space-block.ts";
import { requireFace } from "#kernel/references/require-face-and-edge.ts";
import { resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";

import { cylinderThroughBody, pullThrough, reachOf } from "../through-body.ts";

/** For a split in two: the solid that holds the part that becomes a new body, and what messages call it. */
export function splitSolid(
  context: KernelContext,
  state: EvaluationState,
  { id, profile, surface, plane }: SplitFeature,
  body: BodyRecord,
): { readonly solid: TopoDS_Shape; readonly word: string } {
  const reach = reachOf(context, body);
  if (profile) {
    // The key does not depend on the face asked about: for the feature `s1` it is `s1:cut` on all
    // prisms, however many areas the profile has.
    const prisms = resolveProfiles(context, state, profile).map(({ face, center, normal }) =>
      keyNewShapeBy(context, pullThrough(context.oc, face, center, normal, reach), () => `${id}:cut`),
    );
    if (prisms.length === 0) throw new FeatureError("The split profile is empty");
    return { solid: joinPieces(context, state, id, prisms).shape, word: "profile" };
  }
  if (surface) {
    const identity = requireFace(context, state, surface).geom.id;
    // Cones, spheres and free-form faces end here too, because the code below needs the identity
    // of a cylinder.
    if (identity.type !== "cylinder") {
      throw new FeatureError("A curved split element must be a cylindrical face (planar faces split as a plane)");
    }
    return { solid: cylinderThroughBody(context.oc, identity, reach), word: "face" };
  }
  const { point, normal } = resolvePlane(context, state, plane);
  return { solid: halfSpaceBlock(context, body.shape, point, normal), word: "plane" };
}
