/*
 * Mirrors bodies, sketches and planar faces across a plane, or turns them by 180 degrees when an
 * axis is given. Everything is resolved from the state first: the placement steps, the bodies, the
 * sketches and the face outlines. The bodies are then copied or transformed in place, and the
 * steps, composed to one placement, carry the frame of each sketch and outline to where a derived
 * sketch is made. A face thereby takes the same route as a sketch, after its edges have been
 * turned into one.
 */
import { composePlacements, turnSteps, type PlacementStep } from "#foundation/geometry/placement.ts";
import { copyBodyId } from "#foundation/model/document/project-document.ts";
import { copyNumber } from "#foundation/model/feature-kinds/modeling/copies/copy-numbers.ts";
import type { MirrorFeature } from "#foundation/model/feature-kinds/modeling/mirror.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { frameFromNormal, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { EMPTY_SKETCH, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { fitProjectedCurve } from "#foundation/sketch-edit/project/fit-edge.ts";
import { addProjectedGeometry } from "#foundation/sketch-edit/project/projected-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { listedBodies, listedOnce } from "#kernel/references/require-body.ts";
import { requireFace } from "#kernel/references/require-face-and-edge.ts";
import { requireSketchStep } from "#kernel/references/require-sketch.ts";
import { resolveAxis, resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import { edgePolylines, edgesAround } from "#kernel/sketches/projections/projected-edges.ts";

import { deriveSketch, transformFrame } from "./placement/derive-sketch.ts";
import { addTransformedCopy, transformBodyInPlace } from "./transform-body.ts";

export function evaluateMirror(feature: MirrorFeature, state: EvaluationState, context: KernelContext): void {
  const { id, bodyIds, sketchIds = [], faces = [], keepOriginal } = feature;
  // The plane or axis may be resolved against geometry in the state, so this has to come before
  // the loop that changes bodies.
  const steps = mirrorSteps(context, state, feature);
  if (bodyIds.length + sketchIds.length + faces.length === 0) {
    throw new FeatureError("Select bodies, sketches or planar faces to mirror");
  }
  const bodies = listedBodies(state, bodyIds);
  const sketches = listedOnce(sketchIds, "sketch").map((sketchId) => requireSketchStep(state, sketchId));
  // Before the bodies move, or a face of one that is mirrored in place would be mirrored back.
  const outlines = [
    ...sketches.map((sketch) => ({ sketch: sketch.feature, frame: sketch.evaluated.frame })),
    ...faces.map((face, index) => faceOutline(context, state, id, face, index)),
  ];

  for (const [index, body] of bodies.entries()) {
    const names = { id: copyBodyId(id, copyNumber(feature, body.id, index)), name: `${body.name} (mirror)` };
    // This choice concerns bodies alone: sketches and faces yield new sketches either way.
    if (keepOriginal) addTransformedCopy(context, state, id, body, steps, names, feature.copySeats ?? {});
    else transformBodyInPlace(context, state, id, body, steps);
  }
  const placement = composePlacements(steps);
  // The index runs on from sketches to faces, so with two sketches the first face is derived under
  // index 2.
  for (const [index, { sketch, frame }] of outlines.entries()) {
    deriveSketch(context, state, { featureId: id, index }, sketch, transformFrame(placement, frame), "mirror");
  }
}

/**
 * An axis takes precedence over the plane, which is then not resolved at all.
 */
function mirrorSteps(context: KernelContext, state: EvaluationState, feature: MirrorFeature): readonly PlacementStep[] {
  if (!feature.axis) return [{ kind: "mirror", ...resolvePlane(context, state, feature.plane) }];
  const { point, dir } = resolveAxis(context, state, feature.axis);
  return turnSteps(point, dir, 180);
}

/** The edges of a planar face as a sketch in its plane. */
function faceOutline(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  ref: FaceRef,
  index: number,
): { readonly sketch: SketchFeature; readonly frame: PlaneFrame } {
  const face = requireFace(context, state, ref);
  const { normal, centroid } = face.geom;
  if (!normal) throw new FeatureError("Only planar faces can be mirrored (as a profile); mirror the body instead");
  // The frame lies in the face with its origin at the centroid; the curves are fitted in it, and
  // the caller moves this same frame to place the image.
  const frame = frameFromNormal(normal, centroid);
  // An edge for which no curve can be fitted is left out.
  const curves = edgePolylines(context.oc, edgesAround(face)).flatMap((edge) => fitProjectedCurve(edge, frame) ?? []);
  const outline = addProjectedGeometry(EMPTY_SKETCH, { kind: "face", ref }, curves, false);
  if (!outline) throw new FeatureError("The face outline could not be mirrored");
  // This index counts faces alone, unlike the one the derived sketch gets: the first face is "Face
  // 1" even when sketches come before it.
  const header = { id: `${featureId}:face:${index}`, name: `Face ${index + 1}`, suppressed: false };
  return { sketch: { ...outline.sketch, ...header, kind: "sketch", plane: { kind: "face", face: ref } }, frame };
}
