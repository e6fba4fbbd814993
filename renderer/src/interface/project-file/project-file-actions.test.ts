/*
 * Tries the project actions on the shared document store, and the making of file names from
 * project names.
 */
import { beforeAll, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";

import { projectFileActions } from "./project-file-actions.ts";
import { sanitizeProjectFileName } from "./project-file-name.ts";

beforeAll(registerDocumentModel);

it("lets agents begin, write and open projects, and tells them what is wrong with a file", async () => {
  projectFileActions.newProject("Bracket");
  const text = await projectFileActions.text("Copy of it");
  // The name given to text goes into the written copy only; the document takes it on when that
  // copy is opened.
  expect(documentStore.getState().projectName).toBe("Bracket");
  await projectFileActions.open(text);
  expect([documentStore.getState().projectName, projectFileActions.hasUnsavedChanges()]).toEqual(["Copy of it", false]);
  await expect(projectFileActions.open("{}")).rejects.toThrow("This file is not a VovaroVAD Korvath project");
});

// A run of forbidden characters leaves one underscore: three stand before the x and three after
// it, which gives "_x_".
test.each([
  [" a/b: c? ", "a_b_ c_"],
  ['<<"x"|\\*', "_x_"],
  ["  ", "Project"],
])("suggests for %j the file name %j", (name, fileName) => expect(sanitizeProjectFileName(name)).toBe(fileName));
