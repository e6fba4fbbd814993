/*
 * Describes the methods that start, open and save a project. They are written out in full because
 * capabilities and results differ, and only the `path` field has a shared builder.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * Takes the capability as an argument because opening reads a file and saving writes one.
 */
const path = (capability: string): JsonSchema => ({
  ...nonEmptyStringSchema,
  description: `Headless only (${capability}).`,
});

/**
 * In `project.open`, `oneOf` accepts exactly one source: `path` and `text` together fail, and so
 * does neither. Saving needs only `document.read`, as the document doesn't change, with
 * `filesystem.write` named for its `path`.
 */
export const PROJECT_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "project.new": {
    kind: "command",
    capability: "document.write",
    summary: "Starts an empty document and clears the undo history.",
    params: objectSchema({ name: nonEmptyStringSchema }),
    result: "{projectName, revision}",
  },
  "project.open": {
    kind: "command",
    capability: "document.write",
    summary: "Opens a project, after checking all of it, and clears the undo history. Takes `path` or `text`.",
    params: {
      ...objectSchema({
        path: path("filesystem.read"),
        text: { ...nonEmptyStringSchema, description: "The text of the project file." },
      }),
      oneOf: [{ required: ["path"] }, { required: ["text"] }],
    },
    result: "{projectName, featureCount, revision, errors}",
  },
  "project.save": {
    kind: "command",
    capability: "document.read",
    summary: "Writes the project to `path`, or returns its text.",
    params: objectSchema({
      path: path("filesystem.write"),
      name: { ...nonEmptyStringSchema, description: "The project's name in the file." },
    }),
    result: "{text?, path?, byteLength}",
  },
};
