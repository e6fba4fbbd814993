/*
 * Describes the two steps that carry their geometry with them as Base64 text: imported STEP or
 * IGES bodies, and solids made from a mesh. Their summaries point callers to the methods that
 * build such steps. Both share one provenance schema, which is optional in each.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

const provenance: JsonSchema = objectSchema(
  {
    origin: { enum: ["file", "user"], description: "The file's own metadata, or entered by a user." },
    title: { type: "string" },
    author: { type: "string" },
    sourceUrl: { type: "string", description: "An http or https address." },
    license: { type: "string", description: "As stated." },
    spdx: { type: "string", description: "The SPDX id of the licence." },
  },
  ["origin"],
  "Source, author and licence of an imported model (display and export metadata only).",
);

/**
 * `structure`, `format` and `repair` each allow a single value, so leaving the field out is the
 * way to say no: `repair: false` fails the enum, and a STEP file is one without `format`.
 */
export const IMPORT_KIND: ApiFeatureKindSpec = {
  label: "Import",
  summary:
    "The bodies of a STEP or IGES file that the document keeps. Use import.step or import.iges, which set the options.",
  params: objectSchema(
    {
      data: { ...nonEmptyStringSchema, description: "The file's bytes in Base64." },
      fileName: nonEmptyStringSchema,
      structure: {
        enum: ["assembly"],
        description: "One body for each placed part, with its name, colour and folder, instead of one in all.",
      },
      format: { enum: ["iges"], description: "Without it the file is a STEP file." },
      repair: {
        enum: [true],
        description: "Heals parts that are no valid solids, and says so in the step's warning.",
      },
      provenance,
    },
    ["data", "fileName"],
  ),
};

/**
 * `merge` and `cylinders` work by presence as well, and record how the solid was made. `triangles`
 * is required next to the data, as a whole number from 0.
 */
export const MESH_SOLID_KIND: ApiFeatureKindSpec = {
  label: "Mesh to Solid",
  summary:
    "A closed triangle mesh as an exact solid, whose coplanar triangles become planar faces. Use mesh.toSolid, which makes the step from a reference mesh.",
  params: objectSchema(
    {
      data: { ...nonEmptyStringSchema, description: "The packed mesh in Base64." },
      fileName: nonEmptyStringSchema,
      triangles: { type: "integer", minimum: 0 },
      merge: { enum: ["tolerant"], description: "Planar faces were grouped within a tolerance." },
      cylinders: { enum: [true], description: "Complete faceted cylinders became exact ones." },
      repairNote: { type: "string" },
      provenance,
    },
    ["data", "fileName", "triangles"],
  ),
};
