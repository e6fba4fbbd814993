/*
 * Describes the export methods, one for each file format. The formats fall into two groups: STL,
 * 3MF, OBJ, GLB and USDZ write triangles and share `MESH_PARAMS`, while STEP and IGES write exact
 * solids and list their own parameters. `exporting` turns a summary and parameters into a full
 * method spec, adding the read scope and the result text of the mesh group unless another is
 * passed.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

type Members = Readonly<Record<string, JsonSchema>>;

/**
 * The default is false, so each option built with it is opted into, and its description should say
 * what true does.
 */
const flag = (description: string): JsonSchema => ({ type: "boolean", default: false, description });

/**
 * Optional, which is why the result texts mark both `data` and `path` with a question mark.
 */
const path: JsonSchema = {
  ...nonEmptyStringSchema,
  description: "Headless only (filesystem.write): where the file is written. Without it the file comes back in Base64.",
};
/**
 * A function because the unit means something else in each format; the choices and the default of
 * mm stay the same.
 */
const unit = (description: string): JsonSchema => ({
  enum: ["mm", "cm", "m", "in", "ft"],
  default: "mm",
  description,
});
const visibleOnly = flag("Leaves out bodies that are hidden in the Items list.");

/**
 * Holds what depends on triangles, such as `resolution` and mesh bodies, so it doesn't suit STEP
 * or IGES. A field added here reaches all five mesh formats.
 */
const MESH_PARAMS: Members = {
  bodyIds: {
    ...idListSchema,
    description: 'Bodies "body:…" and mesh bodies "mesh:…"; by default every body.',
  },
  path,
  includeMeshes: flag("Without `bodyIds`, every visible mesh body too."),
  resolution: {
    enum: ["current", "coarse", "standard", "fine"],
    default: "current",
    description:
      '"current": the mesh on the screen. The others mesh the exact solids anew: within 0.1 mm and 0.5 rad, 0.025 mm and 0.25 rad, 0.005 mm and 0.1 rad.',
  },
  unit: unit("STL and OBJ are written in it, 3MF and USDZ declare it, GLB is always in metres."),
  visibleOnly,
  perItem: flag("A ZIP with one file for each body, named after it."),
};
/**
 * `errors` is keyed by feature id: an export can return a file and still report steps whose work
 * isn't in it.
 */
const MESH_RESULT =
  "{mediaType, byteLength, bodyIds, triangles, data?: base64, path?, invalidBodyIds?, openBodyIds?: meshes with holes, errors?: {featureId: why it fails, so that its work is missing}}";
/**
 * Without `triangles` and `openBodyIds`, which only make sense for meshes.
 */
const SOLID_RESULT = "{mediaType, byteLength, bodyIds, data?: base64, path?, invalidBodyIds?}";

/**
 * The kind is "command", yet reading rights are enough because the document stays as it is.
 * `scope` comes after the spread, so a parameter of that name in `params` would be overwritten. No
 * required list is passed: an export may be called with no parameters at all.
 */
const exporting = (summary: string, params: Members, result = MESH_RESULT): ApiMethodSpec => ({
  kind: "command",
  capability: "document.read",
  summary,
  params: objectSchema({ ...params, scope: readScopeSchema }),
  result,
});

/**
 * `step` 1 with `progress` 0.5 means halfway through the second step. Only `view` is required.
 */
const explode: JsonSchema = objectSchema(
  {
    view: { ...nonEmptyStringSchema, description: "The exploded view, by id or name." },
    step: { type: "integer", minimum: 0, description: "Counted from 0; by default the whole view." },
    progress: { type: "number", minimum: 0, maximum: 1, default: 1, description: "Within the step." },
  },
  ["view"],
);

/**
 * `fps` and `seconds` exclude 0 but include their maximum, so the longest request is 600 s at 120
 * frames a second, or 72,000 frame intervals. `seconds` has no fixed default since it depends on
 * the view or study, and `start` counts only for a study.
 */
const animation: JsonSchema = objectSchema({
  explode: { ...nonEmptyStringSchema, description: "An exploded view, by id or name." },
  study: { ...nonEmptyStringSchema, description: "A motion study, by id or name." },
  content: { enum: ["explode", "collapse", "explodeCollapse"], default: "explode" },
  fps: { type: "number", exclusiveMinimum: 0, maximum: 120, default: 30 },
  seconds: {
    type: "number",
    exclusiveMinimum: 0,
    maximum: 600,
    description: "By default a second for each phase of the view, or the whole study.",
  },
  start: { type: "number", minimum: 0, default: 0, description: "Where in the study it starts, in seconds." },
});

/**
 * Fields that a single format needs are added after the spread of `MESH_PARAMS`, which leaves the
 * shared record unchanged. STEP and IGES have to pass `SOLID_RESULT` themselves; without it they
 * would promise mesh fields.
 */
export const EXPORT_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "export.stl": exporting("Writes bodies to one STL file.", {
    ...MESH_PARAMS,
    format: { enum: ["binary", "ascii"], default: "binary" },
  }),
  "export.3mf": exporting(
    "Writes bodies to a 3MF file: one closed object for each, with its name and colour. With `explode` each stands where the exploded view puts it.",
    {
      ...MESH_PARAMS,
      explode,
      pose: {
        type: "object",
        additionalProperties: numberSchema,
        description: "The degrees of freedom that place the bodies, and that a view explodes from; by default at rest.",
      },
    },
  ),
  "export.obj": exporting(
    "Writes bodies to a Wavefront OBJ file: one object for each, named after it, without materials.",
    MESH_PARAMS,
  ),
  "export.glb": exporting(
    "Writes bodies to a glTF 2.0 file (GLB): one node for each, with its materials, in metres and Y up. `animation` adds an exploded view or a motion study.",
    { ...MESH_PARAMS, animation },
  ),
  "export.usdz": exporting(
    "Writes bodies to a USDZ file for augmented reality: one mesh for each, with its materials, Z up.",
    MESH_PARAMS,
  ),
  "export.step": exporting(
    "Writes the exact solids to a STEP file, with names and colours.",
    {
      bodyIds: idListSchema,
      path,
      schema: {
        enum: ["AP242", "AP214", "AP203"],
        default: "AP242",
        description:
          "Application protocol: AP242 DIS, AP214 IS or AP203 (configuration controlled 3D design; OCCT write.step.schema 5/4/3).",
      },
      unit: unit("Length unit written to the file (geometry is converted, not rescaled)."),
      structure: {
        enum: ["flat", "folders"],
        default: "flat",
        description:
          "`flat`: every body a top-level part. `folders`: an assembly named after the project whose sub-assemblies are the Items folders (app).",
      },
      visibleOnly: flag("Leave out bodies hidden in the app (Items eye)."),
      perItem: flag(
        "A ZIP (`application/zip`) with one STEP per body, named after the bodies (`structure` does not apply).",
      ),
    },
    SOLID_RESULT,
  ),
  "export.iges": exporting(
    "Writes the exact solids to an IGES file, without names and colours. Fails with `unsupported` where the kernel can't write IGES; interop.formats tells.",
    {
      bodyIds: idListSchema,
      path,
      unit: unit("The file's unit of length."),
      mode: {
        enum: ["faces", "brep"],
        default: "faces",
        description: '"faces": trimmed surfaces; "brep": solids.',
      },
      visibleOnly,
    },
    SOLID_RESULT,
  ),
};
