/** Whatever the program saves, it must be able to open again: tried for every kind of step and every field there is. */
import fc from "fast-check";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import {
  isBooleanResult,
  registeredFeatureKinds,
  sketchProfilesUsedByFeature,
} from "#foundation/model/document/feature-kinds.ts";
import { registeredProjectFileFields } from "#foundation/model/document/project-file-fields.ts";
import type { RawDocument } from "#foundation/model/project-file/migrations.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { validateProjectData } from "#foundation/model/project-file/validate-project.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";

import type { Json } from "./support/values/valid-values.ts";
import { validValues } from "./support/values/valid-values.ts";

// Has to come before the it.each calls below: they read the registered kinds and fields while the
// file loads, not when a test runs.
registerDocumentModel();

const project = {
  appVersion: "1",
  units: "mm",
  projectName: "Bracket",
  features: [],
  createdAt: "2026-01-01T00:00:00.000Z",
  modifiedAt: "2026-01-02T00:00:00.000Z",
};

/** Kinds whose lists refer to one another start with something to refer to. */
const STARTS: Readonly<Record<string, object>> = {
  sketch: {
    entities: [
      { id: "p1", kind: "point", x: 0, y: 0 },
      { id: "p2", kind: "point", x: 3, y: 4 },
      { id: "l1", kind: "line", a: "p1", b: "p2" },
    ],
  },
};

/**
 * Only an include that returns false leaves a field out. A key that isn't registered, or a field
 * without include, gives undefined and counts as written, so losing it on the way fails the test.
 */
const isWritten = ([key, value]: readonly [string, unknown]): boolean =>
  registeredProjectFileFields()
    .find((field) => field.key === key)
    ?.include?.(value) !== false;

function expectToOpenAgain(path: string, start: Json, projectWith: (value: Json) => RawDocument): void {
  const validate = (value: Json): ReturnType<typeof validateProjectData> => validateProjectData(projectWith(value));
  const property = fc.property(validValues({ path, validate }, start), (value) => {
    const document = validate(value);
    // The results are dropped, so a step fails here only when one of the calls throws.
    for (const step of document.features) {
      // What a kind says about its steps must hold for all that its validator accepts.
      sketchProfilesUsedByFeature(step);
      isBooleanResult(step);
    }
    const text = serializeProject(document);
    const opened = parseProjectFile(text);
    // Compared with the validated document, not the raw value, less the fields that the writer may
    // leave out.
    expect(opened).toEqual(Object.fromEntries(Object.entries(document).filter(isWritten)));
    // toEqual overlooks the order of keys and those set to undefined; comparing the text of a
    // second save doesn't.
    expect(serializeProject(opened)).toBe(text);
  });
  // The fixed seed makes each run try the same values, and endOnFailure stops at the first failure
  // without shrinking it.
  fc.assert(property, { seed: 1, numRuns: 25, endOnFailure: true });
}

it.each(registeredFeatureKinds())("opens saved steps of the kind $kind", ({ kind }) => {
  // For a kind without an entry STARTS[kind] is undefined, and spreading that adds nothing.
  const start = { id: "feature-1", name: "Step", kind, suppressed: false, ...STARTS[kind] };
  expectToOpenAgain("features[0]", start, (step) => ({ ...project, features: [step] }));
});

it.each(registeredProjectFileFields())("opens the saved field $key", ({ key }) => {
  // The computed key comes last, so it replaces a value that project already has.
  expectToOpenAgain(key, null, (value) => ({ ...project, [key]: value }));
});
