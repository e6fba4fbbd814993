/*
 * Sweeps a single resolved profile over the span and names the resulting faces after feature,
 * profile and segment. Without taper one prism covers the whole span; with taper, extrudeTapered
 * calls the same builder with faces and stretches of its own. The prism helper returns the solid
 * together with its two end faces and a lookup from edges to walls, which the naming step relies
 * on.
 */
import type { ExtrudeFeature } from "#foundation/feature-kinds/document/extrude.ts";
import { vecScale, type Vec3 } from "#foundation/math/vec3.ts";

import { extrudeTapered, type Stretch } from "../../direct/draft/extrude-tapered.ts";
import type { Oc, TopoDS_Face } from "../../library/oc.ts";
import { drainList } from "../../library/shapes.ts";
import type { EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import type { FaceName } from "../../naming/face-record.ts";
import type { ResolvedProfile } from "../../sketches/resolve-profiles.ts";
import { nameSweptFaces, type SweptProfile } from "../name-swept-faces.ts";

import { directionOf, type Span } from "./extent.ts";

/** Extrudes one profile over the span. */
export function extrudeProfile(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder">,
  feature: ExtrudeFeature,
  profile: ResolvedProfile,
  { from, to }: Span,
  endName: FaceName = { key: `${feature.id}:end:${profile.profileIndex}`, aliases: [] },
): NamedShape {
  const { id, taper: degrees = 0, startOffset: start = 0 } = feature;
  const { face, normal, center: point, segments, profileIndex } = profile;
  const buildPrism = (base: TopoDS_Face, stretch: Stretch): NamedShape => {
    const startName: FaceName = { key: `${id}:start:${profileIndex}`, aliases: [] };
    // With distance 10 and second side 3 the stretch runs from -3 to 10, so the start name goes to
    // the face at -3 and not to the profile's plane.
    const runsForward = (stretch.to - stretch.from) * directionOf(feature) > 0;
    return nameSweptFaces(context, prism(context.oc, base, normal, stretch), segments, {
      first: runsForward ? startName : endName,
      last: runsForward ? endName : startName,
      // Feature e1, profile 0 and segment 2 give "e1:side:0:2", with ":back" added on a back
      // stretch.
      side: (segment) => `${id}:side:${profileIndex}:${segment}${stretch.isBack ? ":back" : ""}`,
      other: `${id}:new`,
    });
  };
  if (degrees === 0) return buildPrism(face, { from, to, isBack: false });
  return extrudeTapered(context, state, { featureId: id, face, point, normal, from, to, start, degrees, buildPrism });
}

function prism(oc: Oc, face: TopoDS_Face, normal: Vec3, { from, to }: Stretch): SweptProfile {
  const shift = new oc.gp_Trsf();
  shift.SetTranslation(new oc.gp_Vec(...vecScale(normal, from)));
  const place = new oc.TopLoc_Location(shift);
  const sweep = new oc.gp_Vec(...vecScale(normal, to - from));
  const maker = new oc.BRepPrimAPI_MakePrism(face.Moved(place, false), sweep, false, true);
  return {
    shape: maker.Shape(),
    first: maker.FirstShape(),
    last: maker.LastShape(),
    // The edge needs the same move as the face, since the maker knows only the moved edges. The
    // maker has to outlive this call because the lookup still queries it.
    facesAlong: (edge) => drainList(maker.Generated(edge.Moved(place, false))),
  };
}
