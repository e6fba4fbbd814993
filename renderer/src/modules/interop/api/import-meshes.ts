/*
 * Brings mesh files and PNG heightmaps into the document as reference meshes. Both handlers take
 * the same path: check that the document can be written, read the file, build the meshes, file
 * them through `addMeshes` and describe them in the answer. Reading and building are asynchronous,
 * so `addMeshes` checks the document again just before it changes the store. Everything filed is
 * in millimetres, either because the file or the caller gave a unit, or because the numbers are
 * taken as they are.
 */
import { nonEmptyStringSchema, positiveNumberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { DISPLAY_UNITS, isLengthUnit, UNIT_FACTORS } from "#foundation/basics/text/display-units.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { parseProvenanceParam } from "#interface/agent-api/references/provenance-param.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { addReferenceMeshes, type FiledMesh } from "#store/imports/items-filing.ts";

import { importWorkerClient } from "../import-worker/client.ts";
import { createReferenceMeshes, guessMeshUnit, newReferenceMeshId, scaledMesh } from "../imports/reference-meshes.ts";

import { fileSourceSchema, provenanceSchema } from "./import-schemas.ts";

export const IMPORT_MESH_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    summary:
      "Imports an STL, 3MF or OBJ file as reference meshes (shown, measured and exported, never kernel inputs; `mesh.toSolid` converts one). 3MF: one mesh per build item, transforms baked, the declared unit converted to mm, colours, and the source/designer/licence its metadata states (`provenance`); OBJ: one mesh per group. `provenance` given here replaces what the file states. Unitless formats get a `unitHint` when the size suggests metres or inches (never applied silently).",
    params: fileSourceSchema("file", {
      provenance: provenanceSchema,
      unit: {
        enum: DISPLAY_UNITS,
        description:
          "The unit a unitless file (STL, OBJ) is in; its coordinates are converted to mm. Ignored when the file declares one (3MF).",
      },
    }),
    result:
      "{format, meshes: [{meshId, bodyId, name, color?, folder, triangles, min, max, provenance?}], declaredUnit, unitScale, unitHint?, warnings}",
  },
  handler: importMesh,
};

export const IMPORT_HEIGHTMAP_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    summary:
      "Imports an 8-bit or 16-bit PNG heightmap (e.g. from Ocumbra `ocumbra-relief-cnc`) as a watertight 2.5D relief solid reference mesh in millimetres, ready for visual framing, CNC verification or hybrid B-rep framing.",
    params: fileSourceSchema(
      "PNG",
      {
        widthMm: { ...positiveNumberSchema, description: "Physical width along +X in mm." },
        heightMm: {
          ...positiveNumberSchema,
          description: "Physical height along +Y in mm (defaults to aspect-preserved from widthMm).",
        },
        baseThicknessMm: {
          ...positiveNumberSchema,
          default: 4,
          description: "Solid backplate thickness below h=0 in mm.",
        },
        reliefDepthMm: {
          type: "number",
          minimum: 0,
          default: 10,
          description: "Relief amplitude (h=1 minus h=0) in mm.",
        },
        invert: {
          type: "boolean",
          default: false,
          description: "Invert heights (1 - h) for recessed reliefs or moulds.",
        },
        maxGridEdge: {
          type: "integer",
          minimum: 2,
          maximum: 1024,
          default: 512,
          description: "Maximum vertices along the longer side (downsamples larger images smoothly).",
        },
        name: nonEmptyStringSchema,
        provenance: provenanceSchema,
      },
      ["widthMm"],
    ),
    result:
      "{meshId, bodyId, name, triangles, min, max, gridWidth, gridHeight, sourceWidth, sourceHeight, bitDepth, provenance?}",
  },
  handler: importRelief,
};

/**
 * There are three indices to a triangle, so 36 of them make 12 triangles. It has to be given the
 * mesh as it was filed, after scaling and naming, or the bounds and name in the answer won't match
 * the document.
 */
const describeMesh = ({ id, name, color, indices, min, max, provenance }: ReferenceMesh): object => ({
  meshId: id,
  bodyId: meshBodyId(id),
  name,
  ...(color !== undefined && { color }),
  triangles: indices.length / 3,
  min,
  max,
  ...(provenance && { provenance }),
});

/**
 * Both imports file their meshes here, so that neither can skip the second check.
 */
function addMeshes(context: ApiHandlerContext, filed: readonly FiledMesh[]): void {
  // Again, since the reading took its time.
  context.ensureWritable();
  // A refusal comes back as a text and not as an exception, so it has to be turned into an error
  // here or the import would seem to have worked.
  const problem = addReferenceMeshes(context.store, filed);
  if (problem !== undefined) throw new ApiError("invalidParams", problem);
}

async function importMesh(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  // Checked before any work, so that a document that can't be changed doesn't cost the reading and
  // parsing of a large file.
  context.ensureWritable();
  const { bytes, fileName } = await readInputFile(context.host, params, "import.stl");
  const provenance = parseProvenanceParam(params.provenance);
  const file = await importWorkerClient("agent")
    .parseMesh(bytes, fileName)
    .catch((error: unknown) => {
      const hint = "Supported: .stl (binary/ASCII), .3mf, .obj, .ply (binary/ASCII).";
      throw new ApiError("invalidParams", errorText(error), { hint });
    });
  const { format, declaredUnit, unitScale, warnings } = file;
  // The caller's unit counts only when the file declares none. An STL with `unit` set to inches
  // gets the factor 25.4, and a coordinate of 2 becomes 50.8 mm; a 3MF that declares its unit
  // keeps the factor 1. The answer multiplies this with the scale reported by the parser.
  const factor = declaredUnit === null && isLengthUnit(params.unit) ? UNIT_FACTORS[params.unit] : 1;
  // A provenance given in the request is spread over the one that the file states and replaces it
  // as a whole. Each mesh is scaled by the same factor and keeps its folder.
  const filed = createReferenceMeshes({ ...file, ...(provenance && { provenance }) }, fileName).map(
    ({ mesh, folder }) => ({ mesh: scaledMesh(mesh, factor), folder }),
  );
  addMeshes(context, filed);
  // Guessed only when nothing was scaled here; after a conversion, the size in the file says
  // nothing about the filed mesh. The guess goes into the answer together with its factor, but the
  // meshes are already filed without it.
  const hint = factor === 1 ? guessMeshUnit(file) : null;
  return {
    format,
    meshes: filed.map(({ mesh, folder }) => Object.assign(describeMesh(mesh), { folder })),
    declaredUnit,
    unitScale: unitScale * factor,
    ...(hint && { unitHint: { hint, scaleToMm: UNIT_FACTORS[hint] } }),
    warnings,
  };
}

/**
 * Lets a missing or unusable number through as undefined, so that the choice of a value is left to
 * `importHeightmap`.
 */
const numberOrNone = (value: unknown): number | undefined => (isFiniteNumber(value) ? value : undefined);

async function importRelief(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  context.ensureWritable();
  const { bytes, fileName } = await readInputFile(context.host, params, "heightmap.png");
  const provenance = parseProvenanceParam(params.provenance);
  // The width is the one measure that the schema requires, so it is converted without a fallback.
  // The heights are inverted only for an explicit `true`.
  const relief = {
    widthMm: Number(params.widthMm),
    heightMm: numberOrNone(params.heightMm),
    baseThicknessMm: numberOrNone(params.baseThicknessMm),
    reliefDepthMm: numberOrNone(params.reliefDepthMm),
    invert: params.invert === true,
    maxGridEdge: numberOrNone(params.maxGridEdge),
  };
  // Loaded when a heightmap is imported, not together with this module.
  const { importHeightmap } = await import("#foundation/formats/heightmap/import-heightmap.ts");
  // The id is made here and handed in, so the mesh that comes back already carries it. `built`
  // holds the facts about the picture and the grid that the answer repeats.
  const { mesh, built } = await importHeightmap(bytes, fileName, relief, newReferenceMeshId(), provenance).catch(
    (error: unknown) => {
      throw new ApiError("invalidParams", errorText(error));
    },
  );
  // A name of blanks trims to an empty text, which is falsy, so the mesh keeps the name it was
  // built with; " Lid " becomes "Lid".
  const named = { ...mesh, name: (isString(params.name) && params.name.trim()) || mesh.name };
  addMeshes(context, [{ mesh: named, folder: [] }]);
  const { gridWidth, gridHeight, sourceWidth, sourceHeight, bitDepth } = built;
  // Describes the renamed copy, the same one that was filed. The grid can be smaller than the
  // source picture, since `maxGridEdge` limits its longer side, so both sizes are given.
  return { ...describeMesh(named), gridWidth, gridHeight, sourceWidth, sourceHeight, bitDepth };
}
