import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";

/** A file that is named by its path or sent along, and further parameters. */
export const fileSourceSchema = (
  what: string,
  properties: Readonly<Record<string, JsonSchema>>,
  required: readonly string[] = [],
): JsonSchema => ({
  ...objectSchema(
    {
      path: { ...nonEmptyStringSchema, description: "Headless only (filesystem.read)." },
      data: { ...nonEmptyStringSchema, description: `Base64 ${what} bytes.` },
      fileName: nonEmptyStringSchema,
      ...properties,
    },
    required,
  ),
  // In this order a file without a name is told to lack that, not a path.
  anyOf: [{ required: ["data", "fileName"] }, { required: ["path"] }],
});

export const provenanceSchema: JsonSchema = objectSchema(
  {
    title: { type: "string" },
    author: { type: "string" },
    sourceUrl: { type: "string", description: "http(s) address of the original." },
    license: { type: "string", description: 'Licence as stated, e.g. "CC BY-NC-SA 4.0".' },
    spdx: { type: "string", description: "SPDX id; derived from `license` when recognised." },
  },
  [],
  "Where the model comes from: shown in Items and History and written into exports where the format allows (3MF metadata, STL header, OBJ comments). A passive record; never enforced.",
);

/** On unless it is turned off. */
export const onSchema = (description?: string): JsonSchema => ({
  type: "boolean",
  default: true,
  ...(description !== undefined && { description }),
});
