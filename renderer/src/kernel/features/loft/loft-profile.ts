/*
 * Turns resolved sketch profiles into the outlines that a loft joins. The travel normals come
 * first, for all profiles together, because each outline is then traced about its own normal,
 * which gives them one common sense along the loft.
 */
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { outlinePath } from "../path/outline-path.ts";

import { travelNormals, type Outline } from "./outline.ts";

export interface LoftProfile extends Outline {
  /** One for each leg of the curve, in its sense. */
  readonly edges: readonly TopoDS_Edge[];
  /** For each leg, the position of its edge among the profile's segments. */
  readonly legSegments: readonly number[];
}

export function loftProfiles(oc: Oc, profiles: readonly ResolvedProfile[], periodic: boolean): readonly LoftProfile[] {
  const normals = travelNormals(profiles, periodic);
  return profiles.map((profile, index) => {
    const { center, segments } = profile;
    if (segments.length === 0) throw new FeatureError("Loft: a profile has no outline");
    const normal = normals[index] ?? profile.normal;
    const { edges, curve } = outlinePath(oc, profile, normal, "Loft: a profile outline is not one closed loop");
    // IsSame ignores orientation, so a leg walked backwards still finds its segment; an edge that
    // matches none gives -1.
    const legSegments = edges.map((leg) => segments.findIndex(({ edge }) => edge.IsSame(leg)));
    return { curve, center, normal, edges, legSegments };
  });
}
