/*
 * Sweeps the bases along the normal of their plane and returns one piece with named faces.
 * Untapered bases that are marked to keep apart share a single sweep; otherwise each base is built
 * alone and the pieces are joined afterwards. Tapered bases go through extrudeTapered, which
 * receives the same prism builder for its stretches, so naming follows one scheme.
 */
import { vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { extrudeTapered, type Stretch } from "#kernel/direct/draft/extrude-tapered.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { drainList } from "#kernel/library/shapes.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { nameMarkedFaces, sharedName, type MarkedFace } from "#kernel/operations/pieces/name-marked-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { directionOf, type Span } from "./extent.ts";
import type { ExtrudeBase, ExtrudeBases } from "./unite-profiles.ts";

/** Extrudes all faces over the span to one piece. */
export function extrudeBases(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder">,
  feature: ExtrudeFeature,
  { bases, keepApart }: ExtrudeBases,
  { normal, point }: { readonly normal: Vec3; readonly point: Vec3 },
  { from, to }: Span,
  /** For the face at the end, where it is not a new one. */
  endName?: FaceName,
): NamedShape {
  // The start is passed on beside the span because it can lie inside it: offset 2, distance 10 and
  // second side 3 give a span from -1 to 12 with the start at 2.
  const { id, taper: degrees = 0, startOffset: start = 0 } = feature;
  const build = (list: readonly ExtrudeBase[], stretch: Stretch): NamedShape =>
    prism(context, feature, list, normal, stretch, endName);
  if (degrees === 0 && keepApart) return build(bases, { from, to, isBack: false });

  const pieces = bases.map((base) => {
    if (degrees === 0) return build([base], { from, to, isBack: false });
    // Only the face is exchanged. Profiles and edges stay those of the base, so walls can be found
    // only for edges that the given face still contains.
    const buildPrism = (face: ExtrudeBase["face"], stretch: Stretch) => build([{ ...base, face }], stretch);
    const { face } = base;
    return extrudeTapered(context, state, { featureId: id, face, point, normal, from, to, start, degrees, buildPrism });
  });
  return joinPieces(context, state, id, pieces);
}

/** Side by side, at the cost of one. */
function prism(
  context: KernelContext,
  feature: ExtrudeFeature,
  bases: readonly ExtrudeBase[],
  normal: Vec3,
  { from, to, isBack }: Stretch,
  endName: FaceName | undefined,
): NamedShape {
  const { oc } = context;
  const { id } = feature;
  const shift = new oc.gp_Trsf();
  shift.SetTranslation(new oc.gp_Vec(...vecScale(normal, from)));
  const place = new oc.TopLoc_Location(shift);
  // The maker recognises a shape by its identity including its location. Sweep and lookups must
  // therefore both go through this function, or the maker would not know the faces and edges asked
  // for.
  const placed = (shape: TopoDS_Shape): TopoDS_Shape => (from === 0 ? shape : shape.Moved(place, false));
  const [only] = bases;
  const ground =
    only && bases.length === 1
      ? only.face
      : compoundOf(
          oc,
          bases.map(({ face }) => face),
        );
  const sweep = new oc.gp_Vec(...vecScale(normal, to - from));
  const maker = new oc.BRepPrimAPI_MakePrism(placed(ground), sweep, false, true);

  // Tells whether the sweep leaves from the start face. For distance -5 the span is -5 to 0, so
  // the sweep runs against the extrusion and its last face, at 0, gets the start name.
  const runsForward = (to - from) * directionOf(feature) > 0;
  const marks = bases.flatMap(({ face, profiles, edges }): readonly MarkedFace[] => {
    const [near, far] = [maker.FirstShape(placed(face)), maker.LastShape(placed(face))];
    const [first, last] = runsForward ? [near, far] : [far, near];
    return [
      ...edges.flatMap(({ edge, sides }) => {
        // An edge that stands for several sides gets one name shared by them, and the suffix keeps
        // walls of a back stretch distinct from those in front.
        const name = sharedName(sides.map((side) => `${id}:side:${side}${isBack ? ":back" : ""}`));
        return drainList(maker.Generated(placed(edge))).map((wall) => ({ face: wall, name }));
      }),
      { face: first, name: sharedName(profiles.map((profile) => `${id}:start:${profile}`)) },
      { face: last, name: endName ?? sharedName(profiles.map((profile) => `${id}:end:${profile}`)) },
    ];
  });
  return nameMarkedFaces(context, maker.Shape(), marks, `${id}:new`);
}
