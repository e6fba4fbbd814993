/*
 * Checks how project files are parsed, refused, laid out as text and read back. Each test goes
 * through parseProjectFile, serializeProject or both, on small documents that are made by
 * spreading changes over one valid empty project. Both functions depend on what was registered
 * beforehand, so the document model and a field made up for these tests are registered once before
 * the first test runs. Refusals are compared by error class and message, written files by their
 * exact text or by reading them again.
 */
import { beforeAll, describe, expect, it } from "vitest";

import { registerDocumentModel } from "../document-model.ts";
import { registerFormatCapability } from "../document/format-capabilities.ts";
import { registerProjectFileField } from "../document/project-file-fields.ts";
import { ProjectFileError } from "../document/validation-context.ts";

import { parseProjectFile } from "./read-project.ts";
import { serializeProject } from "./write-project.ts";

beforeAll(() => {
  registerDocumentModel();
  registerFormatCapability({ id: "fileTest.notes", label: "Notes", module: "file-test" });
  // A field that belongs to no real feature shows how registered fields are treated in general.
  // With its order of 150 it lands between parameters and viewState in the written text.
  registerProjectFileField({
    key: "fileTestNotes",
    module: "file-test",
    order: 150,
    validate: (value, { fail }) => (Array.isArray(value) ? value : fail("fileTestNotes", "expected an array")),
    // An empty list is not worth a member in the file: the test that writes fileTestNotes as []
    // expects to read a document without it.
    include: (value) => !Array.isArray(value) || value.length > 0,
    formatCapabilities: () => ["fileTest.notes"],
  });
});

/**
 * A complete, valid feature. The refusal rows break one member of it at a time, so that the
 * message can only come from that member.
 */
const move = { id: "m1", name: "Move", kind: "move", suppressed: false, dx: 1, dy: 2, dz: 3, bodyId: "body:e1" };
const width = { id: "w", name: "width", unit: "mm", value: 3 };
const empty = {
  format: "vovarovad-korvath",
  schemaVersion: 3,
  appVersion: "1",
  units: "mm",
  projectName: "Bracket",
  features: [],
  parameters: [],
  createdAt: "2026-01-01T00:00:00.000Z",
  modifiedAt: "2026-01-02T00:00:00.000Z",
};
/**
 * Counts arrays, not values: nested(2) is [[0]]. As a member of the document it lies one level
 * deeper, so nested(63) just reaches the limit of 64 and nested(64) passes it.
 */
const nested = (levels: number): unknown => (levels === 0 ? 0 : [nested(levels - 1)]);
/**
 * Going through JSON text matters: a change whose value is undefined is dropped by JSON.stringify,
 * which is how a row removes a member of the empty project.
 */
const read = (changes: object): ReturnType<typeof parseProjectFile> =>
  parseProjectFile(JSON.stringify({ ...empty, ...changes }));

describe("reading", () => {
  const notOurs = "This file is not a VovaroVAD Korvath project";
  const newer = "This project needs a newer VovaroVAD Korvath: it uses";
  const tooDeep = "Invalid project file: data is nested more than 64 levels deep.";
  const fields = [{ id: "a.b", label: " Lofts " }, { id: "c.d", label: " " }, { id: "e.f" }];

  // Strings are read as they stand, objects as changes to the empty project. Some rows hold two
  // faults to pin which is told first: version 4 wins over the unknown requirements, and units
  // over projectName. The labels in `fields` show that " Lofts " is trimmed, while a blank or
  // absent label gives way to the id. The kind "constructor" is a name that every plain object
  // inherits, so a careless lookup would find it.
  it.each([
    ["{", /^This file is not valid JSON \(.+\)\.$/],
    ["[]", `${notOurs}.`],
    ["{}", `${notOurs} (expected format "vovarovad-korvath", got undefined).`],
    ['{"format":7}', `${notOurs} (expected format "vovarovad-korvath", got 7).`],
    [{ schemaVersion: "3" }, "Invalid project file: missing or invalid schemaVersion."],
    [{ schemaVersion: 0 }, "Invalid project file: schemaVersion 0 is not valid."],
    [{ schemaVersion: 2.5 }, "Invalid project file: schemaVersion 2.5 is not valid."],
    [
      { schemaVersion: 4, requires: fields },
      "This project file was saved by a newer version of VovaroVAD Korvath (schema version 4; this app understands up to 3). Update the app to open it.",
    ],
    [{ schemaVersion: 1, features: [], foo: nested(64) }, tooDeep],
    [{ requires: fields }, `${newer} Lofts, c.d and e.f. Update the app to open it.`],
    [{ requires: fields.slice(0, 2) }, `${newer} Lofts and c.d. Update the app to open it.`],
    [{ requires: null }, "Invalid project file at requires: expected an array"],
    [{ requires: [fields[0], { id: "" }] }, 'Invalid project file at requires: entry 1: expected a non-empty "id"'],
    [{ units: "in", projectName: 1 }, 'Invalid project file at units: expected "mm"'],
    [{ projectName: " " }, "Invalid project file at projectName: expected a non-empty string"],
    [{ features: [move, null] }, "Invalid project file at features[1]: expected an object"],
    [
      { features: [{ ...move, kind: "constructor" }] },
      'Invalid project file at features[0].kind: unknown feature kind "constructor"',
    ],
    [{ features: [{ ...move, dy: null }] }, "Invalid project file at features[0].dy: expected a number"],
    [{ features: [move, move] }, 'Invalid project file at features: duplicate feature id "m1"'],
    [{ createdAt: "yesterday" }, "Invalid project file at createdAt: expected an ISO 8601 date string"],
    [{ viewState: null }, "Invalid project file at viewState: expected an object"],
  ])("refuses %j", (file, message) => {
    const open = (): unknown => (typeof file === "string" ? parseProjectFile(file) : read(file));
    expect(open).toThrow(ProjectFileError);
    // A string need only occur in the message, so the full stop after notOurs in the "[]" row
    // matters: without it, the longer message about the format would pass too.
    expect(open).toThrow(message);
  });

  // Not a row above: the test would be named after all of it.
  it("refuses a hundred thousand brackets", () => {
    // Deep enough to overflow the stack of a function that calls itself for every level. The
    // format is wrong here as well, yet the depth has to be told, as a ProjectFileError and not as
    // a RangeError.
    const text = `{"format":${"[".repeat(1e5)}${"]".repeat(1e5)}}`;
    expect(() => parseProjectFile(text)).toThrow(new ProjectFileError(tooDeep));
  });

  // Each parameter comes second, after the valid `width`. Most rows also repeat its id and name,
  // but expect the message about their own member, so duplicates must be looked for after that.
  // The last two rows change either the name or the id, to leave a single duplicate each.
  it.each([
    [{ ...width, id: "" }, ".id: expected a non-empty string"],
    [
      { ...width, name: "2w" },
      ".name: expected an identifier (letters, digits, underscore, not starting with a digit)",
    ],
    [{ ...width, unit: "cm" }, '.unit: expected "mm", "deg" or ""'],
    [{ ...width, expression: null }, ".expression: expected a string"],
    [{ ...width, min: "1", minExpression: "" }, ".min: expected a number"],
    [{ ...width, maxExpression: " " }, ".maxExpression: expected a non-empty string"],
    [{ ...width, stepExpression: "1/2" }, ".step: expected a number with stepExpression"],
    [{ ...width, step: 0 }, ".step: expected a number > 0"],
    [{ ...width, min: 1, max: 0.999 }, ".min: expected min ≤ max"],
    [{ ...width, name: "w2" }, ': duplicate parameter id "w"'],
    [{ ...width, id: "w2" }, ': duplicate parameter name "width"'],
  ])("refuses the parameter %j", (parameter, message) => {
    // A message that begins with a colon is about the list as a whole; the others name a member of
    // the second entry.
    const place = message.startsWith(":") ? "parameters" : "parameters[1]";
    expect(() => read({ parameters: [width, parameter] })).toThrow(`Invalid project file at ${place}${message}`);
  });

  it("reads a file that an editor marked as UTF-8", () => {
    // JSON.parse refuses a leading byte order mark, so the reader has to take it off first.
    expect(parseProjectFile(`\uFEFF${JSON.stringify(empty)}`)).toEqual(empty);
  });

  it("accepts nesting up to the limit, and a range that only rounding turns round", () => {
    // In floating point 0.1 + 0.2 is 0.30000000000000004, slightly more than the max of 0.3. That
    // has to pass, whereas min 1 with max 0.999 is refused above.
    const range = { ...width, min: 0.1 + 0.2, max: 0.3 };
    // Neither `foo` is in the expected result: unknown members of the document and of a parameter
    // are dropped without an error.
    expect(read({ foo: nested(63), parameters: [{ ...range, foo: 1 }] })).toEqual({ ...empty, parameters: [range] });
  });
});

describe("writing", () => {
  // The prefix has 22 characters, so 399,978 more make exactly 400,000, the longest that is kept.
  // One further "A" is too many.
  const thumbnail = `data:image/png;base64,${"A".repeat(399_978)}`;

  it("lays the file out in its fixed order", () => {
    const fillet = { id: "f1", name: "", kind: "fillet", suppressed: true, edges: [], rules: [], radius: 1 };
    // The members are given out of order on purpose. `parameters: null` has to come out as an
    // empty list, `unregistered` has to vanish, and `requires` has to be worked out from the notes
    // and the two fillet options. In viewState, camera moves to the front while the unknown `foo`
    // stays.
    const text = serializeProject({
      viewState: { grid: 1, foo: 2, camera: [] },
      fileTestNotes: ["a"],
      ...empty,
      thumbnail: "data:image/png;base64,AA==",
      features: [{ ...fillet, continuity: "g2", sizeMode: "chord" }],
      parameters: null,
      unregistered: 1,
    });
    expect(text).toMatchInlineSnapshot(`
      "{
        "format": "vovarovad-korvath",
        "schemaVersion": 3,
        "requires": [
          {
            "id": "fileTest.notes",
            "label": "Notes"
          },
          {
            "id": "fillet.chordWidth",
            "label": "Fillet by chord width"
          },
          {
            "id": "fillet.g2",
            "label": "Curvature-continuous (G2) fillet"
          }
        ],
        "appVersion": "1",
        "units": "mm",
        "projectName": "Bracket",
        "thumbnail": "data:image/png;base64,AA==",
        "features": [
          {
            "id": "f1",
            "name": "",
            "kind": "fillet",
            "suppressed": true,
            "edges": [],
            "rules": [],
            "radius": 1,
            "continuity": "g2",
            "sizeMode": "chord"
          }
        ],
        "parameters": [],
        "fileTestNotes": [
          "a"
        ],
        "viewState": {
          "camera": [],
          "grid": 1,
          "foo": 2
        },
        "createdAt": "2026-01-01T00:00:00.000Z",
        "modifiedAt": "2026-01-02T00:00:00.000Z"
      }"
    `);
  });

  it("writes names and times that can be read again", () => {
    const { modifiedAt, ...document } = parseProjectFile(
      serializeProject({ ...empty, projectName: " \t", modifiedAt: null, fileTestNotes: [] }),
    );
    // A blank name becomes "Untitled". The time was taken out above because it depends on the
    // clock; toEqual treats the undefined here like a missing member.
    expect(document).toEqual({ ...empty, projectName: "Untitled", modifiedAt: undefined });
    expect(Math.abs(Date.parse(modifiedAt) - Date.now())).toBeLessThan(60_000);
  });

  it.each([
    [thumbnail, thumbnail],
    [`${thumbnail}A`, undefined],
    ["data:image/jpeg;base64,AA==", undefined],
    ["data:image/png;base64,", undefined],
  ])("keeps only thumbnails that are short pictures", (given, kept) => {
    // An unfit thumbnail is dropped rather than refused, unlike other invalid members, so a bad
    // picture never keeps a project from opening.
    expect(read({ thumbnail: given }).thumbnail).toBe(kept);
    expect(JSON.parse(serializeProject({ ...empty, thumbnail: given })).thumbnail).toBe(kept);
  });
});

describe("a file read and written again", () => {
  const rectangle = { kind: "rectangle", x: 0, y: 0, width: 80, height: 50 };
  const plane = { kind: "plane", plane: "XY", offset: 0 };
  const sketch = { id: "s1", name: "Sketch 1", kind: "sketch", suppressed: false, plane, profiles: [rectangle] };
  const profile = { kind: "sketch", featureId: "s1", profileIndex: 0 };
  const extrude = { ...move, id: "e1", kind: "extrude", distance: 5, symmetric: false, operation: "new", profile };

  // Versions 1 and 2 get no `parameters` at all, since undefined does not survive JSON. Their rows
  // run through the registered migrations, while version 3 is already current and needs none.
  it.each([
    ["1", { features: [sketch, extrude], parameters: undefined }],
    ["2", { features: [move], parameters: undefined }],
    ["3", { features: [{ ...move, foo: [null] }], parameters: [{ ...width, expression: "3" }], viewState: { foo: 1 } }],
  ])("stays the same from schema version %s on", (schemaVersion, content) => {
    const document = read({ schemaVersion: Number(schemaVersion), ...content, foo: 1 });
    const text = serializeProject(document);
    expect(parseProjectFile(text)).toEqual(document);
    // Compares the text itself, because toEqual would overlook a changed order of members.
    expect(serializeProject(parseProjectFile(text))).toBe(text);
    // Both comparisons above would also hold if reading lost the features each time, so their ids
    // are compared with those that were given.
    expect(document.features.map(({ id }) => id)).toEqual(content.features.map(({ id }) => id));
  });

  it("keeps members that would change a record's prototype if they were assigned", () => {
    // JSON.parse makes `__proto__` an ordinary member of its own, and spreading copies it as one.
    // In an object literal, or by assignment, it would set the prototype instead.
    const strange = JSON.parse('{"__proto__":{"constructor":1}}');
    const document = read({ features: [{ ...move, strange }], viewState: { ...strange, camera: 1 } });
    const { features, viewState } = JSON.parse(serializeProject(document));
    // Compared as text, since JSON.stringify writes own members only: had the value become the
    // prototype, this would be "{}".
    expect(JSON.stringify(features[0].strange)).toBe('{"__proto__":{"constructor":1}}');
    expect(JSON.stringify(viewState)).toBe('{"camera":1,"__proto__":{"constructor":1}}');
  });
});
