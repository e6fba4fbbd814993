/*
 * Turns a sketch feature into a record with curves and regions in space. The plane is settled
 * first, because projected sources can only be brought into the sketch once its frame is known.
 * The refreshed geometry then goes to the solver, which moves the rest of the sketch along, and
 * the regions are built from the solved entities. Trouble with projections, offsets or a vanished
 * face copy becomes a warning and evaluation goes on, while a face that isn't planar stops it with
 * an error.
 */
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { principalPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { haveEdgesParted } from "#foundation/sketch-edit/project/have-edges-parted.ts";
import { projectedEntityIds } from "#foundation/sketch-edit/project/projected-geometry.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { drawingOnFace } from "#kernel/references/drawing-on-face.ts";
import { faceWithPieces } from "#kernel/references/face-in-plane.ts";
import { faceUnderPoints } from "#kernel/references/flush-face.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { requireDatum } from "#kernel/references/resolve-axis-and-plane.ts";

import { buildSketchProfiles, type SketchProfiles } from "./build-sketch-profiles.ts";
import { drawnPoints } from "./drawn-points.ts";
import { edgesOfPieces, projectedEdges } from "./projections/projected-edges.ts";
import { refreshProjections } from "./projections/refresh-projections.ts";

type Services = Pick<
  KernelContext,
  | "oc"
  | "topologyOf"
  | "triangulate"
  | "resolveFace"
  | "resolveEdges"
  | "edgeKeysOf"
  | "isFailure"
  | "describeError"
  | "noteMoved"
>;

const CANNOT_FOLLOW =
  "Projected geometry moved with its source, but the sketch could not follow it; edit the sketch to fix its constraints";

const EDGES_PARTED =
  "Projected edges no longer meet, as where a corner was rounded; project the whole face instead, whose outline follows";

/**
 * The keys are the values that `followed.offsets` can take, as it is used as the index here.
 */
const OFFSETS_NOT_FOLLOWING = {
  crowded:
    "Projected geometry moved with its source, but the curves that were offset from it can no longer run beside it; offset it again",
  stayed:
    "Curves that were offset from projected geometry no longer run beside it and stayed where they were; offset it again",
  held: "Projected geometry moved with its source, but dimensions or constraints keep the curves that were offset from it at another distance; edit the sketch to change them",
};

const FACE_GONE = "Stays where it was drawn: the pattern no longer has the copy with its face";

/** Places a sketch in space and finds the regions that later steps sweep. */
export function evaluateSketchFeature(feature: SketchFeature, state: EvaluationState, context: Services): void {
  // This may be another face than the one in the feature, so both go on to the next step: one to
  // find the place, the other as the record of where the sketch was drawn.
  const plane = planeUnderDrawing(context, state, feature);
  const frame = sketchPlaneFrame(context, state, plane, feature.plane);
  if (plane.kind === "face" && plane.face.signature.awaited !== undefined) state.warn(FACE_GONE);
  const { sketch, statuses, redrawn } = refreshProjections(
    feature,
    frame,
    (projection) => projectedEdges(context, state, projection),
    (projection) => edgesOfPieces(context, state, projection),
  );
  // A projection that failed doesn't stop the sketch. An empty message also falls back to "source
  // missing", which `??` would not do.
  for (const { id, status, message } of statuses) {
    if (status !== "ok") state.warn(`Projected geometry ${id}: ${message || "source missing"} — kept as it was`);
  }
  // Getting the very same object back means that no projection was refreshed. `projectedEntities`
  // is then absent from the record instead of being an empty list.
  const projected = sketch === feature ? undefined : projectedEntityIds(sketch);
  const projectedEntities = projected && sketch.entities.filter(({ id }) => projected.has(id));
  // Used twice: the solver takes it as the geometry to follow, and the record keeps it. It holds
  // the entities as refreshed, before the solver has run.
  const found = { ...(projectedEntities && { projectedEntities }), ...(redrawn && { redrawn }) };
  const followed = followSources(feature, found);
  // At most one of these two warnings is given, and the one about offsets goes first because it
  // says more closely what to redo.
  if (followed.offsets) state.warn(OFFSETS_NOT_FOLLOWING[followed.offsets]);
  else if (!followed.isSolved) state.warn(CANNOT_FOLLOW);
  // Compares the sketch as saved with the solved one, so it has to come after the solver.
  if (haveEdgesParted(feature, followed.sketch)) state.warn(EDGES_PARTED);
  // Taken from the solved sketch, not from the feature; otherwise regions would be built where the
  // curves used to be.
  const { entities } = followed.sketch;
  const { evaluated, regions, warnings } = findProfiles(context, { id: feature.id, entities }, frame);
  for (const warning of warnings) state.warn(warning);

  const record: EvaluatedSketch = {
    ...evaluated,
    ...(statuses.length > 0 && { projections: statuses }),
    ...found,
  };
  // The three maps share the id as their key and are filled last, so an error further up leaves
  // none of them written by this call. `sketchFeatures` keeps the feature as it came in, without
  // the solved positions.
  state.sketches.set(feature.id, record);
  state.sketchFeatures.set(feature.id, feature);
  state.sketchRegions.set(feature.id, regions);
}

function findProfiles(
  context: Services,
  sketch: Pick<SketchFeature, "id" | "entities">,
  frame: PlaneFrame,
): SketchProfiles {
  return reworded(context, "Sketch profiles could not be built", () => buildSketchProfiles(context, sketch, frame));
}

/** The sketch's plane; a face that parted from the one it was drawn on, if its curves lie there. */
function planeUnderDrawing(context: Services, state: EvaluationState, { plane, entities }: SketchFeature): PlaneRef {
  // Principal and construction planes have no pieces to choose among.
  if (plane.kind !== "face") return plane;
  // The points are handed over as a function of the frame, since where they lie in space depends
  // on it. They come from the saved entities, as projections are refreshed only later.
  const face = faceUnderPoints(context, state, plane.face, (frame) => drawnPoints(entities, frame));
  return face === plane.face ? plane : { kind: "face", face };
}

/** Where the plane of a sketch is now. */
function sketchPlaneFrame(
  context: Pick<KernelContext, "oc" | "topologyOf" | "resolveFace" | "noteMoved">,
  state: EvaluationState,
  plane: PlaneRef,
  recorded: PlaneRef,
): PlaneFrame {
  if (plane.kind === "plane") return principalPlaneFrame(plane.plane, plane.offset);
  // The frame comes from the datum in the state, not from the one stored in the reference. The
  // step that makes the plane must therefore have been evaluated before the sketch.
  if (plane.kind === "construction") return requireDatum(state.datums, "plane", plane.featureId).frame;
  const ref = plane.face;
  const { face, pieces } = faceWithPieces(context, state, ref);
  const { normal, centroid } = face;
  if (!normal) throw new FeatureError("A sketch needs a planar face");
  // `ref` says which face carries the sketch now and `recorded` which one it was drawn on; they
  // differ once the face has parted. The fallback to `ref` only satisfies the types, as both
  // planes are of the same kind when called from above.
  return drawingOnFace(context, {
    body: requireBody(state, ref.bodyId),
    ref,
    recorded: recorded.kind === "face" ? recorded.face : ref,
    pieces,
    normal,
    centroid,
  });
}
