/** What newcomers open first has to work. */
import { readdirSync, readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";

import { openKernelSession } from "./support/kernel/kernel-session.ts";

// Done once at load, before any of the tests parses a project.
registerDocumentModel();

// The folder is read relative to the working directory, and a new example gets its test without
// being listed.
it.each(readdirSync("examples"))("opens and rebuilds %s", async (name) => {
  const { features } = parseProjectFile(readFileSync(`examples/${name}`, "utf8"));
  const kernel = await openKernelSession();
  const { errors, warnings, bodies } = await kernel.evaluate(features);
  expect({ errors, warnings }).toEqual({ errors: {}, warnings: {} });
  // A project without bodies gives an empty set and fails, so at least one body is required.
  expect(new Set(bodies.map(({ valid }) => valid))).toEqual(new Set([true]));
});
