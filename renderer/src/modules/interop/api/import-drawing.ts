/*
 * Turns a DXF or DWG drawing into a new sketch feature on a plane or a planar face. The file is
 * read, parsed by the import worker and given a unit before the document is touched. The write
 * callback then places the sketch against the state it is handed, and the answer is put together
 * from the outcome and a fresh evaluation. What the drawing lost or left open is reported as
 * warnings and `skipped`, not as an error.
 */
import {
  defRef,
  expectedRevisionSchema,
  nonEmptyStringSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { resolveDrawingUnits } from "#foundation/formats/drawings/drawing-units.ts";
import { drawingToSketchFeature } from "#foundation/formats/drawings/to-sketch.ts";
import { dwgVersionOf } from "#foundation/formats/dwg/dwg-version.ts";
import { detectImportFormat } from "#foundation/formats/import-format.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace, type ReferenceScope } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { importWorkerClient } from "../import-worker/client.ts";
import { drawingGapLines } from "../imports/drawing-gaps.ts";

import { fileSourceSchema, onSchema } from "./import-schemas.ts";

export const IMPORT_DXF_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      "Imports a DXF or DWG drawing (DWG R14–2018+, read through its DXF; lines, arcs, circles, polylines with bulges, splines, ellipses, points, block inserts) as a new sketch on a plane or planar face; end points are connected (coincident) unless `connect: false`. Units: $INSUNITS, else read as mm (reported), or `unitScale` (mm per drawing unit).",
    params: fileSourceSchema("file", {
      plane: { enum: ["XY", "XZ", "YZ"], default: "XY" },
      offset: { type: "number", default: 0, description: "Plane offset, mm." },
      face: { ...defRef("FaceInput"), description: "A planar face instead of a plane." },
      connect: onSchema(),
      unitScale: positiveNumberSchema,
      name: nonEmptyStringSchema,
      expectedRevision: expectedRevisionSchema,
    }),
    result:
      "{featureId, curves, points, connected, approximated, skipped, units: {scale, source, label}, regions, revision, committed}",
  },
  handler: importDrawing,
};

/**
 * Returns `never`, so it can stand in a `catch` without widening the type of the parsed drawing.
 */
function refuse(error: unknown): never {
  throw new ApiError("invalidParams", errorText(error));
}

async function importDrawing(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  const { bytes, fileName } = await readInputFile(context.host, params, "drawing.dxf");
  // Either sign is enough: a DWG that was named "part.dxf" is still known by its first bytes.
  // Everything else is tried as DXF, whatever its ending.
  const format = detectImportFormat(fileName) === "dwg" || dwgVersionOf(bytes) !== null ? "dwg" : "dxf";
  const drawing = await importWorkerClient("agent").parseDrawing(bytes, format).catch(refuse);
  // A given `unitScale` goes in as a number; null leaves the choice to what the drawing itself
  // says.
  const units = resolveDrawingUnits(drawing, isFiniteNumber(params.unitScale) ? params.unitScale : null);

  // Filled inside the write callback, where the feature exists, and read after it for the answer.
  let gaps: readonly string[] = [];
  const outcome = await context.write("import.dxf", (features, evaluation) => {
    // Resolved from the features and evaluation that the callback receives, so the face belongs to
    // the state being changed. It stands outside the `try` because its errors are already API
    // errors with their own code, which `refuse` would replace.
    const plane = planeOf(params, { features, evaluation });
    const id = context.allocateFeatureId("sketch");
    const name = isString(params.name) ? params.name : nextFeatureName("Sketch", features);
    try {
      const connect = params.connect !== false;
      const { feature, stats } = drawingToSketchFeature({ id, name, plane, drawing, scaleToMm: units.scale, connect });
      gaps = drawingGapLines(feature.entities);
      // The sketch goes to the end of the feature list, and its id is repeated in `result` because
      // the code after the write needs it to find the warning and the profiles.
      return {
        features: [...features, feature],
        touched: [id],
        selection: [{ kind: "sketchProfile", featureId: id }],
        result: { featureId: id, name, kind: feature.kind, fileName, ...stats },
      };
    } catch (error) {
      return refuse(error);
    }
  });

  // The outcome keeps its warnings by feature id; only the one for the new sketch matters here.
  const warning = outcome.warnings[outcome.featureId];
  // The outcome is spread first, so that the flat list of warnings below replaces its map by
  // feature id. The regions are counted in an evaluation read after the write, as the sketch isn't
  // in an earlier one; a sketch that isn't found there counts as 0.
  return {
    ...outcome,
    regions: findSketch(await context.readEvaluation({}), outcome.featureId)?.profiles.length ?? 0,
    skipped: Object.fromEntries(drawing.skipped),
    warnings: [...gaps, ...drawing.warnings, ...(warning === undefined ? [] : [warning])],
    units,
  };
}

/**
 * A given face wins, and `plane` and `offset` are then ignored. Without one, any plane name other
 * than "XZ" or "YZ" means "XY", and a missing offset means 0.
 */
function planeOf({ face: input, plane, offset }: ApiParams, scope: ReferenceScope): PlaneRef {
  if (input === undefined) {
    return { kind: "plane", plane: plane === "XZ" || plane === "YZ" ? plane : "XY", offset: Number(offset ?? 0) };
  }
  const face = resolveOneFace(input, scope, "face");
  if (face.signature.surface === "plane") return { kind: "face", face };
  throw new ApiError("invalidParams", "face: a DXF can only be placed on a planar face");
}
