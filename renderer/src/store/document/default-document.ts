/*
 * Builds the bracket as a fixed list of steps: a plate, a wall joined to it, a fillet between them
 * and a hole cut through the plate. Later steps find earlier ones by id strings, so a step must
 * come after those it refers to, and a changed id must change wherever it is used.
 */
import { featureBodyId, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch, type SketchFeature } from "#foundation/model/sketch/sketch.ts";

const DIMENSIONED = { position: true, size: true };
const BODY_ID = featureBodyId("feature-extrude-1");
/**
 * Names a face by the id of the extrude that made it; it also forms half of the fillet's edge key,
 * so both break if that id changes.
 */
const PLATE_TOP = "feature-extrude-1:end:0";

/** An angle bracket with a hole: a first thing to look at until a project is opened. */
export const DEFAULT_DOCUMENT: readonly FeatureRecord[] = [
  sketch("feature-sketch-1", "Sketch 1", onXY(0), addRectangle(EMPTY_SKETCH, [0, 0], [80, 50], DIMENSIONED).sketch),
  extrude("feature-extrude-1", "Extrude 1", "feature-sketch-1", 6, { operation: "new", resultBodyName: "Bracket" }),
  sketch("feature-sketch-2", "Sketch 2", onXY(6), addRectangle(EMPTY_SKETCH, [0, 42], [80, 50], DIMENSIONED).sketch),
  extrude("feature-extrude-2", "Extrude 2", "feature-sketch-2", 40, { operation: "join", targetBodyId: BODY_ID }),
  {
    id: "feature-fillet-3",
    name: "Fillet 1",
    kind: "fillet",
    suppressed: false,
    radius: 4,
    edges: [
      {
        bodyId: BODY_ID,
        key: `${PLATE_TOP}|feature-extrude-2:side:0:l1`,
        signature: { curve: "line", midpoint: [40, 42, 6], length: 80, direction: [1, 0, 0] },
      },
    ],
  } satisfies FilletFeature,
  sketch(
    "feature-sketch-4",
    "Sketch 3",
    {
      kind: "face",
      face: {
        bodyId: BODY_ID,
        key: PLATE_TOP,
        signature: { surface: "plane", normal: [0, 0, 1], centroid: [40, 20, 6], area: 3360, adjacentFaces: 5 },
      },
    },
    addCircle(EMPTY_SKETCH, [40, 20], 3, DIMENSIONED).sketch,
  ),
  extrude("feature-extrude-5", "Extrude 3", "feature-sketch-4", -8, { operation: "cut", targetBodyId: BODY_ID }),
];

/**
 * An offset of 6 equals the plate's thickness, so the wall starts on its top and reaches from 6 to
 * 46.
 */
function onXY(offset: number): PlaneRef {
  return { kind: "plane", plane: "XY", offset };
}

function sketch(id: string, name: string, plane: PlaneRef, content: Sketch): SketchFeature {
  return { id, name, kind: "sketch", suppressed: false, plane, ...content };
}

/**
 * The sign of the distance sets the direction: -8 from the plate's top at 6 ends at -2, past the
 * underside at 0, so the hole goes right through.
 */
function extrude(
  id: string,
  name: string,
  sketchId: string,
  distance: number,
  result: Pick<ExtrudeFeature, "operation" | "targetBodyId" | "resultBodyName">,
): ExtrudeFeature {
  return {
    id,
    name,
    kind: "extrude",
    suppressed: false,
    profile: { kind: "sketch", featureId: sketchId },
    distance,
    symmetric: false,
    ...result,
  };
}
