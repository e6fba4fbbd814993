/*
 * Writes a sketch, or the outline of one planar face, as a 2D drawing file and hands it to the
 * caller. Both API methods run through `writeDrawing`: it turns the request into drawing entities,
 * settles the options, writes the file and delivers it. Each handler then adds the one detail that
 * its own answer promises, the DXF version or the chosen format. Input that can't be drawn ends as
 * `notFound` or `invalidParams`, while a writer that fails on entities already converted ends as
 * `internal`.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  nonEmptyStringSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { DISPLAY_UNITS, isLengthUnit } from "#foundation/basics/text/display-units.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";
import { DRAWING_FORMATS, drawingExportFormats, dwgVersions } from "#foundation/formats/drawings/drawing-formats.ts";
import { faceOutlineToDrawingEntities } from "#foundation/formats/drawings/from-face.ts";
import { sketchToDrawingEntities } from "#foundation/formats/drawings/from-sketch.ts";
import { writeDrawingFile } from "#foundation/formats/drawings/write-drawing-file.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import { failedSteps } from "#interface/agent-api/exports/failed-steps.ts";
import { requireBody, resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * A string `sketchId` decides for the sketch, and `face` is then not looked at. The evaluation is
 * needed in both cases: the sketch is drawn as it is shown in it, and the face is looked up in it.
 */
async function drawingEntitiesForRequest(
  context: ApiHandlerContext,
  params: ApiParams,
): Promise<readonly DrawingEntity[]> {
  const { sketchId, face, includeConstruction } = params;
  const evaluation = await context.readEvaluation(params);
  const features = context.readFeatures(params);
  if (isString(sketchId)) {
    const sketch = features.find(({ id }) => id === sketchId);
    // The id of a feature that is no sketch gets the same answer as an id that doesn't exist.
    if (!sketch || !isSketchFeature(sketch)) {
      throw new ApiError("notFound", `No sketch "${sketchId}"`, {
        hint: "sketches.list gives the sketch feature ids.",
      });
    }
    // Only an explicit `false` leaves construction geometry out, so a missing value acts like the
    // schema's default of true.
    const entities = sketchToDrawingEntities(sketchAsShown(sketch, evaluation), {
      includeConstruction: includeConstruction !== false,
    });
    // Tested after the conversion, so curves that it left out don't count as geometry.
    if (entities.length === 0) throw new ApiError("invalidParams", "The sketch has no geometry");
    return entities;
  }
  const scope = { features, evaluation };
  // The reference resolves to a body and a face key, but the outline is asked for by position, so
  // the key is searched for in that body's own face list. Both lookups use the same scope, which
  // keeps key and list from the same evaluation.
  const { bodyId, key } = resolveOneFace(face, scope, "face");
  const body = requireBody(scope, bodyId);
  try {
    return faceOutlineToDrawingEntities(
      body,
      body.faces.findIndex((each) => each.key === key),
    );
  } catch (error) {
    // The message of the conversion is passed on as a fault of the input, since the caller chose
    // the face.
    throw new ApiError("invalidParams", errorText(error));
  }
}

/**
 * Values that aren't recognised fall back to a default here instead of failing. The options
 * actually used are the ones to report, which is why the format and version come back beside the
 * answer.
 */
async function writeDrawing(context: ApiHandlerContext, params: ApiParams) {
  const entities = await drawingEntitiesForRequest(context, params);
  // The schema of `export.dxf` has no `format`, so that method ends at the fallback.
  const format = DRAWING_FORMATS.find((id) => id === params.format) ?? "dxf";
  // A PDF is always written in mm. A request for a PDF in another unit is answered with `unit:
  // "mm"`, because the answer carries this value and not the parameter.
  const unit = isLengthUnit(params.unit) && format !== "pdf" ? params.unit : "mm";
  const version = params.version === "R12" ? "R12" : "R2000";
  const dwgVersion = dwgVersions.find(({ id }) => id === params.dwgVersion)?.id ?? "AC1032";
  const options = {
    format,
    unit,
    version,
    dwgVersion,
    ...(isString(params.title) && { title: params.title }),
  } as const;
  // By now the input has passed the conversion, so a failure here isn't blamed on the parameters.
  const file = await writeDrawingFile(entities, options).catch((error: unknown) => {
    throw new ApiError("internal", errorText(error));
  });
  const delivery = await deliver(context.host, file, drawingExportFormats[format].mediaType, params.path);
  // A sketch is drawn as it is, whatever fails after it.
  const failed = isString(params.sketchId) ? {} : failedSteps(await context.readEvaluation(params));
  // `entities` is a count here, not the list. For a face, `failed` adds what `failedSteps` finds
  // in the evaluation, since the outline depends on the steps that built the body.
  return { format, version, answer: { ...delivery, entities: entities.length, unit, ...failed } };
}

/**
 * "Plate.SVG" gives "svg". A path with another ending, or no path at all, gives undefined, which
 * `writeDrawing` turns into "dxf".
 */
const formatOfPath = (path: unknown) =>
  DRAWING_FORMATS.find((format) => isString(path) && path.toLowerCase().endsWith(`.${format}`));

const VERSION: JsonSchema = { enum: ["R2000", "R12"], default: "R2000" };

/**
 * Holds what both methods accept, with `members` for what only one of them takes. The `oneOf`
 * refuses a request that names both a sketch and a face, or neither, so
 * `drawingEntitiesForRequest` needn't settle such a conflict.
 */
const drawingSpec = (
  summary: string,
  members: Readonly<Record<string, JsonSchema>>,
  result: string,
): ApiMethodSpec => ({
  kind: "command",
  capability: "document.read",
  summary,
  params: {
    ...objectSchema({
      sketchId: nonEmptyStringSchema,
      face: defRef("FaceInput"),
      ...members,
      includeConstruction: { type: "boolean", default: true },
      unit: {
        enum: DISPLAY_UNITS,
        default: "mm",
        description: "Drawing unit (Block 12): coordinates converted from mm and declared in the file.",
      },
      path: {
        ...nonEmptyStringSchema,
        description: "Headless only (capability filesystem.write). Omit to receive base64 bytes.",
      },
      scope: readScopeSchema,
    }),
    oneOf: [{ required: ["sketchId"] }, { required: ["face"] }],
  },
  result,
});

export const DRAWING_EXPORT_METHODS: Readonly<Record<string, ApiMethod>> = {
  "export.dxf": {
    spec: drawingSpec(
      "DXF (R2000 default, or R12) of a sketch (`sketchId`, in sketch coordinates; construction on layer CONSTRUCTION) or of a planar face outline (`face`, in the face sketch frame).",
      { version: VERSION },
      "{mediaType, byteLength, entities, version, unit, data?: base64, path?}",
    ),
    async handler(context: ApiHandlerContext, params) {
      const { answer, version } = await writeDrawing(context, params);
      return { ...answer, version };
    },
  },
  "export.drawing": {
    spec: drawingSpec(
      "A 2D file of a sketch (`sketchId`, in sketch coordinates; construction on its own layer, dashed in SVG/PDF) or of a planar face outline (`face`): DXF (R2000/R12), DWG (AutoCAD 2004–2018, written from the DXF), SVG (true arcs, sized in `unit` so it prints 1:1) or PDF (one vector page at 1:1 on paper). DXF/DWG coordinates are written in `unit` and declared ($INSUNITS).",
      {
        format: { enum: DRAWING_FORMATS, description: 'By default the ending of `path`, else "dxf".' },
        version: { ...VERSION, description: "DXF only." },
        dwgVersion: {
          enum: dwgVersions.map(({ id }) => id),
          default: "AC1032",
          description: "DWG only: AutoCAD 2018, 2013, 2010 or 2004.",
        },
        title: { type: "string", description: "SVG/PDF document title." },
      },
      "{mediaType, byteLength, format, entities, unit, data?: base64, path?}",
    ),
    async handler(context: ApiHandlerContext, params) {
      // The parameters are spread last, so an explicit `format` beats the ending of the path:
      // "plate.svg" alone gives an SVG, but with `format: "pdf"` it gives a PDF under that same
      // path.
      const { answer, format } = await writeDrawing(context, { format: formatOfPath(params.path), ...params });
      return { ...answer, format };
    },
  },
};
