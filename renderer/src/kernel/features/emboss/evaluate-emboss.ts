/*
 * Evaluates an emboss step: it raises or engraves profiles on a planar or round face of a body.
 * The face is resolved first, and whether it has a normal decides between flat prisms and wrapped
 * solids. Either way the result is a list of named pieces, which are joined together and then
 * added to the body or cut from it, by the sign of the depth. The shape from before that is kept,
 * as the warnings and the final validity check compare against it.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EmbossFeature } from "#foundation/model/feature-kinds/modeling/emboss.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { areApart } from "#kernel/library/geometry/boxes.ts";
import { coneOfFace } from "#kernel/library/geometry/cone-of-face.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext, NamedShape, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { faceUnderPoints } from "#kernel/references/flush-face.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { requireSketch } from "#kernel/references/require-sketch.ts";
import { drawnPoints } from "#kernel/sketches/drawn-points.ts";

import type { RoundSurface } from "./develop.ts";
import { embossPlanar } from "./planar-pieces.ts";
import { embossWrapped } from "./wrapped-pieces.ts";

const LEAST_DEPTH = MIN_FEATURE_SIZE / 2;

export const evaluateEmboss: FeatureEvaluator<EmbossFeature> = (feature, state, context) => {
  const { id, depth, rotation = 0, shift = 0 } = feature;
  // A NaN depth would slip through the comparison alone, as NaN is not less than anything, so
  // finiteness is tested first.
  if (!Number.isFinite(depth) || Math.abs(depth) < LEAST_DEPTH) {
    throw new FeatureError(`Emboss depth must be at least ${formatMm(LEAST_DEPTH)} mm (negative engraves)`);
  }
  // One test covers both values: a NaN or an infinity in either makes the sum non-finite.
  if (!Number.isFinite(rotation + shift)) throw new FeatureError("Emboss rotation and shift must be numbers");
  const body = requireBody(state, feature.face.bodyId);
  const { profile } = feature;
  // The points of the sketch are offered through a callback to help find the face that lies under
  // them. A profile that is not a sketch offers none.
  const under = faceUnderPoints(context, state, feature.face, () => {
    if (profile.kind !== "sketch") return [];
    const { entities, frame } = requireSketch(state, profile.featureId);
    return drawnPoints(entities, frame);
  });
  const face = context.resolveFace(body, under, context.warn);
  const { normal, centroid } = face.geom;
  // A five-thousandth of the body's diagonal, held between 0.02 and 0.2 mm. A diagonal of 500 mm
  // gives 0.1 mm; the limits take over below 100 mm and above 1000 mm. Only the wrapped pieces use
  // it.
  const overlap = Math.max(0.02, Math.min(0.2, 0.0002 * context.diagonalOf(body.shape)));
  failingAs(context, "Emboss", () => {
    const pieces = normal
      ? embossPlanar(context, state, feature, { point: centroid, normal })
      : embossWrapped(context, state, feature, roundSurfaceOf(context.oc, face), overlap);
    // Has to be read before `combine`, which gives the body its new shape.
    const before = body.shape;
    context.combine(body, joinPieces(context, state, id, pieces), depth > 0 ? "join" : "cut", id, state.featureOrder);
    if (depth < 0) warnOfMissed(context, pieces, before, body);
    else warnOfLoose(context, before, body);
    // Round faces alone get this check, and the profile is blamed only if the body was valid
    // before; otherwise the fault was there already.
    if (!normal && !context.isSolidValid(body.shape) && context.isSolidValid(before)) {
      throw new FeatureError(
        "Emboss failed: a profile only just touches an edge of the face; shift or turn it a little",
      );
    }
  });
  state.touch(body.id);
};

/** Letters beyond the edge of the face, or along a scale that leaves a cone, would be printed into the air. */
function warnOfLoose({ oc, warn }: KernelContext, before: TopoDS_Shape, { name, shape }: BodyRecord): void {
  // A body may consist of several solids to begin with, so just the increase counts as loose.
  const loose = solidsOf(oc, shape).length - solidsOf(oc, before).length;
  if (loose <= 0) return;
  const pieces = `${countText(loose, "loose piece")} ${loose === 1 ? "is" : "are"}`;
  warn(`Emboss: ${pieces} left beside "${name}"; move the shapes onto the face`);
}

/** A long text may reach beyond the body, where its letters engrave nothing. */
function warnOfMissed(
  { oc, warn, boundsOf }: KernelContext,
  pieces: readonly NamedShape[],
  before: TopoDS_Shape,
  { faces }: NamedShape,
): void {
  // A piece that engraved something leaves faces under its own keys in the body. Suffixes are
  // stripped on both sides, as a cut may split a face and number the parts.
  const left = new Set(faces.map(({ key }) => stripDuplicateSuffix(key)));
  // Counts pieces that left no face and also lie away from the old body. The comparison of boxes
  // comes first and spares the exact distance where it can. Where no distance is found, or it is
  // zero, the piece does not count as missed.
  const missed = pieces.filter(
    (piece) =>
      !piece.faces.some(({ key }) => left.has(stripDuplicateSuffix(key))) &&
      // The faces of one that lies within another may have gone into that one's.
      (areApart(boundsOf(piece.shape), boundsOf(before)) || (nearestPlaces(oc, piece.shape, before)?.Value() ?? 0) > 0),
  ).length;
  if (missed === 0) return;
  warn(
    `${missed} of ${countText(pieces.length, "shape")} ${missed === 1 ? "lies" : "lie"} beside the body: nothing is engraved there`,
  );
}

/**
 * Turns a resolved face into the surface to wrap onto, or says why it cannot be one. Inward faces
 * are refused for both kinds. A cylinder is described by the face's own identity, while a cone has
 * to be measured from the face, since its apex and half angle are needed.
 */
function roundSurfaceOf(oc: Oc, { face, geom: { id, surface } }: ResolvedFace): RoundSurface {
  if (id.type === "cylinder") {
    if (id.convex) return { kind: "cylinder", ...id };
    throw new FeatureError("Emboss wraps onto the outside of a round face; this face is the inside of a hole");
  }
  if (surface !== "cone") {
    throw new FeatureError(
      "Emboss works on planar, cylindrical and conical faces; wrapping onto free-form faces is not supported",
    );
  }
  const cone = coneOfFace(oc, face);
  if (!cone) throw new FeatureError("Emboss: this conical face could not be measured");
  if (!cone.convex)
    throw new FeatureError("Emboss wraps onto the outside of a cone; this face is the inside of a countersink");
  return { kind: "cone", point: cone.apex, axis: cone.axis, half: cone.half };
}
