/*
 * Makes the pieces of an emboss on a flat face. Profiles are turned together about their common
 * middle, moved along the face's normal until they lie in its plane, and extruded by the signed
 * depth. The faces of each prism then get a role by their direction and height, which becomes part
 * of their key.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EmbossFeature } from "#foundation/model/feature-kinds/modeling/emboss.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShape } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";

/** One prism for each profile, standing on the plane or sunk into it. */
export function embossPlanar(
  context: KernelContext,
  state: EvaluationState,
  { id, profile, depth, rotation = 0 }: EmbossFeature,
  { point, normal }: PointAndNormal,
): readonly NamedShape[] {
  const { oc } = context;
  const profiles = resolveProfiles(context, state, profile);
  // The plain mean of the centres, not weighted by area. One pivot for all profiles keeps their
  // spacing when they turn: two letters at x = 0 and 10 both go round x = 5.
  const pivot = vecScale(
    profiles.reduce<Vec3>((sum, { center }) => vecAdd(sum, center), [0, 0, 0]),
    1 / profiles.length,
  );
  // Signed distance from the face's plane, positive on the outer side.
  const heightOf = (place: Vec3): number => vecDot(vecSub(place, point), normal);
  return profiles.map(({ face, center, normal: own, profileIndex }) => {
    // The outer `Math.abs` lets the sketch face either way. The tolerance allows a tilt of about
    // 0.08°.
    if (Math.abs(Math.abs(vecDot(own, normal)) - 1) > 1e-6) {
      throw new FeatureError("Emboss on a planar face needs a sketch parallel to the face");
    }
    const [turn, drop] = [new oc.gp_Trsf(), new oc.gp_Trsf()];
    turn.SetRotation(new oc.gp_Ax1(new oc.gp_Pnt(...pivot), new oc.gp_Dir(...normal)), toRadians(rotation));
    // The height of the untransformed centre serves here, as turning about the normal does not
    // change it. A sketch 30 mm below the face is moved up by 30.
    drop.SetTranslation(new oc.gp_Vec(...vecScale(normal, -heightOf(center))));
    const base = new oc.BRepBuilderAPI_Transform(face, drop.Multiplied(turn), true, false).Shape();
    return keyNewShape(context, id, profileIndex, prismOf(oc, base, vecScale(normal, depth)), (made) => {
      // Curved walls have no normal, and flat walls stand square to the face's. Of the two ends,
      // the one whose height equals the depth is the top or floor, and the one left on the plane
      // is the base.
      if (!made.normal || Math.abs(vecDot(made.normal, normal)) < 1 - 1e-7) return "side";
      if (Math.abs(heightOf(made.centroid) - depth) >= 1e-4) return "base";
      return depth > 0 ? "top" : "floor";
    });
  });
}
