/*
 * Turns faces of a body, or sketched profiles, into solids of a given thickness and applies them
 * as a new body, a join or a cut. Each face gets its own slab between two signed offsets along its
 * normal, and the slab's faces are keyed by how far they lie from the source. The pieces are
 * joined before the operation is applied, so several faces act as one tool. Flat faces become
 * prisms, while curved ones are offset and may have no room for it.
 */
import { vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { ThickenFeature, ThickenSource } from "#foundation/model/feature-kinds/modeling/thicken.ts";
import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import { thickenFace } from "#kernel/direct/slabs/thicken-face.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, facesOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";
import { offsetShapeByJoin } from "#kernel/operations/offset-shape.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShape } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { applyOperationMode, labelled } from "./apply-operation.ts";
import { requireMinimum } from "./require-minimum.ts";

/** Where the solid begins along the normal, in thicknesses. */
const START = { outside: 0, inside: -1, both: -0.5 } as const;
/**
 * A cosine, which allows about 0.026 degrees between the directions.
 */
const PARALLEL = 1 - 1e-7;

interface SourceFace {
  readonly face: TopoDS_Face;
  /** Tells the faces of one step apart in the names of the new ones. */
  readonly number: number;
}

export const evaluateThicken: FeatureEvaluator<ThickenFeature> = (feature, state, context) => {
  const { id, thickness } = feature;
  requireMinimum(thickness, "Thickness", MIN_FEATURE_SIZE / 10);
  // The slab spans `lo` to `lo + thickness`: for 2 mm that is 0 to 2 outside, -2 to 0 inside and
  // -1 to 1 for both.
  const lo = START[feature.direction] * thickness;
  failingAs(context, "Thicken", () => {
    // `place` counts the faces for the message, while `number` goes into the keys; for profiles
    // the two may differ.
    const pieces = sourceFaces(context, state, feature.source).map(({ face, number }, place) => {
      const source = context.describeFace(face);
      const solid = slab(context, face, source, lo, lo + thickness);
      if (!solid) {
        throw new FeatureError(
          `Thicken failed on face ${place + 1}: a ${formatMm(thickness)} mm offset turns the surface inside out (radius too small?)`,
        );
      }
      return keyNewShape(context, id, number, solid, (made) => {
        const offset = offsetFromSource(source, made);
        if (offset === null) return "side";
        // Halfway through the slab divides its two large faces. For 2 mm on both sides the offsets
        // are -1 and 1 and the middle is 0, so the one at 1 is outer.
        return offset > lo + thickness / 2 ? "outer" : "inner";
      });
    });
    const joined = joinPieces(context, state, id, pieces);
    const body = applyOperationMode(context, state, feature, joined, labelled(feature, "Thicken"));
    // Asked of several pieces that ended up as a body of this step's own: solids that share no
    // more than an edge can be joined and still be no valid solid.
    if (pieces.length > 1 && body.createdBy === id && !context.isSolidValid(body.shape)) {
      throw new FeatureError(
        "Thicken failed: the solids of these faces meet only along an edge; thicken them one by one or to the other side",
      );
    }
  });
};

function sourceFaces(context: KernelContext, state: EvaluationState, source: ThickenSource): readonly SourceFace[] {
  if (source.kind === "profile") {
    return resolveProfiles(context, state, source.profile).map(({ face, profileIndex }) => ({
      face,
      number: profileIndex,
    }));
  }
  const [first] = source.faces;
  if (!first) throw new FeatureError("Select at least one face to thicken");
  // One body is resolved for the whole selection, so a face of another could not be found in it.
  if (source.faces.some(({ bodyId }) => bodyId !== first.bodyId))
    throw new FeatureError("All faces must belong to one body");
  const { oc, resolveFace, warn } = context;
  const body = requireBody(state, first.bodyId);
  return source.faces.map((ref, number) => {
    const face = oc.TopoDS.Face(copyOf(oc, resolveFace(body, ref, warn).face));
    return { face, number };
  });
}

/** The solid between two offsets of the face; null when the face has no room for them. */
function slab(
  context: KernelContext,
  face: TopoDS_Face,
  { normal }: FaceGeometry,
  lo: number,
  hi: number,
): TopoDS_Shape | null {
  const { oc } = context;
  if (normal) {
    // A prism has planes and cylinders for sides, where an offset has splines.
    const shift = new oc.gp_Trsf();
    // The face is first moved to the lower offset, then extruded by the full thickness: for -1 to
    // 1 it goes back 1 and is drawn forward 2.
    shift.SetTranslation(new oc.gp_Vec(...vecScale(normal, lo)));
    return prismOf(oc, new oc.BRepBuilderAPI_Transform(face, shift, true, false).Shape(), vecScale(normal, hi - lo));
  }
  // An offset of zero is the face itself and needs no room.
  if ([lo, hi].some((offset) => offset !== 0 && turnsInsideOut(oc, face, offset))) return null;
  // With one side on the face, the face is the base. Otherwise the base is the surface at `hi`,
  // thickened backwards: 2 mm on both sides of a cylinder of radius 8 starts at 9 and goes back 2
  // to 7.
  const [base] = lo === 0 || hi === 0 ? [face] : facesOf(oc, offsetShapeByJoin(oc, face, hi).shape);
  if (!base) throw new FeatureError("Thicken failed: the offset surface is empty");
  const solid = thickenFace(context, base, lo === 0 ? hi : lo - hi);
  // An invalid solid is reported like a face without room, since the caller has one message for
  // null.
  return context.isSolidValid(solid) ? solid : null;
}

/** Along the source's normal; null for a face that isn't parallel to it. */
function offsetFromSource(source: FaceGeometry, made: FaceGeometry): number | null {
  const [from, to] = [source.id, made.id];
  if (from.type === "plane" && to.type === "plane" && Math.abs(vecDot(from.normal, to.normal)) > PARALLEL) {
    // Measured along the source's normal even when the new face looks the other way, so the side
    // turned to the source keeps its sign.
    return vecDot(from.normal, vecSub(made.centroid, source.centroid));
  }
  if (from.type === "cylinder" && to.type === "cylinder" && Math.abs(vecDot(from.axis, to.axis)) > PARALLEL) {
    // The normal of a bore points to its axis, so a smaller radius is further out: from 5 to 3
    // gives 2.
    return (to.radius - from.radius) * (from.convex ? 1 : -1);
  }
  // The edges of a flat slab end here, being square to the source, and so do cones and free
  // surfaces; the caller keys them as sides.
  return null;
}
