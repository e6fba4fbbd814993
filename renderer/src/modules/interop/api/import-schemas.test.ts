/*
 * Checks that a source which names no complete file gets exactly one problem, fitted to the fields
 * it already has.
 */
import { expect, it } from "vitest";

import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";

import { fileSourceSchema } from "./import-schemas.ts";

it.each([
  [{ data: "AA==" }, "params.fileName: is required"],
  [{ fileName: "part.step" }, "params.data: is required"],
  [{}, "params.path: is required"],
])("tells what is missing from %j", (source, problem) => {
  expect(validateSchema(source, fileSourceSchema("STEP", {}))).toEqual([problem]);
});
