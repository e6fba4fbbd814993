/*
 * Runs the edits of checks against the shared document store, using one small kind that bounds the
 * number of bodies. That kind is registered once, while each test starts from an empty document.
 * Refused edits are caught and turned into plain lists of code and message, so that a refusal can
 * be compared like any other value. The last test leaves the store aside and asks the validation
 * of stored records directly.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { acquireLease, releaseLease } from "#store/edit-lease.ts";

import { registerCheckKind, type CheckKind, type CheckParams } from "./check-kinds.ts";
import { checkRange, rangeOf, rangeProblem, rangeSchema } from "./check-ranges.ts";
import { checkRecordProblem, MAX_CHECKS } from "./check-record.ts";
import { addCheck, commitChecksOrThrow, updateCheck, CheckEditError, type CheckOptions } from "./edit-checks.ts";

const count: CheckKind = {
  kind: "test.count",
  module: "test",
  label: "Count",
  hint: "",
  summary: "",
  paramsSchema: { type: "object", properties: rangeSchema("a count"), additionalProperties: false },
  problem: rangeProblem,
  describe: () => "count",
  dependsOn: () => null,
  cost: "instant",
  fields: [],
  evaluate: (params, { evaluation }) => checkRange(evaluation.bodies.length, rangeOf(params), ""),
};

const state = documentStore.getState;
beforeAll(() => registerCheckKind(count));
// The `void` keeps the hook from returning anything: Vitest would call a returned function as
// cleanup.
beforeEach(() => void state().loadDocument([]));

/**
 * An edit that goes through gives an empty list, so a refusal that fails to come breaks the
 * comparison too. Any other error gives one string without a code.
 */
function refusalOf(edit: () => unknown): readonly string[] {
  try {
    edit();
    return [];
  } catch (error) {
    return error instanceof CheckEditError ? [error.code, error.message] : [String(error)];
  }
}

it("adds and changes checks in steps of undo, each in its shortest form", () => {
  // A blank name and `enabled: true` say no more than their absence, so the stored record has
  // neither field.
  const check = addCheck("test.count", { min: 1 }, { name: "  ", enabled: true });
  expect(check).toEqual({ id: expect.stringMatching(/^check-[0-9a-z]{6}$/u), kind: "test.count", params: { min: 1 } });
  const changed = updateCheck(check, { name: " Parts ", enabled: false });
  expect(changed).toEqual({ ...check, name: "Parts", enabled: false });
  commitChecksOrThrow([changed]);
  // `null` removes the name, and the new params replace the old ones as a whole: `min: 1` is gone,
  // not merged with `max: 2`. Nothing is committed here, so the store still holds `changed`.
  expect(updateCheck(changed, { name: null, enabled: true, params: { max: 2 } })).toEqual({
    ...check,
    params: { max: 2 },
  });
  // Two commits were made, the adding and the change. One undo takes back the change alone.
  state().undo();
  expect(state().checks).toEqual([check]);
});

// The kind's parameter check refuses the first three rows. The last passes it and fails on the
// stored form, its name being one character over the limit.
it.each<[kind: string, params: CheckParams, options: CheckOptions, message: string]>([
  ["test.count", { min: 1, foo: 2 }, {}, "params.foo: unknown property (allowed: min, max)"],
  ["test.count", {}, {}, "params: give min, max or both"],
  ["test.count", { min: 3, max: 2 }, {}, "params: min is greater than max"],
  ["test.count", { min: 3 }, { name: "n".repeat(201) }, "name: expected a string of at most 200 characters"],
])("refuses a %s check of %j %j", (kind, params, options, message) => {
  expect(refusalOf(() => addCheck(kind, params, options))).toEqual(["invalidParams", message]);
  expect(state().checks).toEqual([]);
});

it("edits checks of kinds that it does not know, but makes none", () => {
  const foreign = { id: "c1", kind: "future", params: { a: 1 } };
  expect(updateCheck(foreign, { params: { b: 2 }, name: "Later" })).toEqual({
    ...foreign,
    name: "Later",
    params: { b: 2 },
  });
  // Every plain object inherits a property of this name, so a careless lookup would find a kind
  // here.
  const [code, message] = refusalOf(() => addCheck("constructor", {}));
  expect([code, message]).toEqual([
    "invalidParams",
    expect.stringMatching(/^Unknown check kind "constructor" \(known: .*test\.count/u),
  ]);
});

it("tells who stands in the way, and keeps projects readable", () => {
  const tooMany = Array.from({ length: MAX_CHECKS + 1 }, (_, n) => ({ id: `c${n}`, kind: "future", params: {} }));
  expect(refusalOf(() => commitChecksOrThrow(tooMany))).toEqual([
    "invalidParams",
    "A document holds at most 500 checks.",
  ]);

  // With a delegate set the store refuses the commit. No lease blocks at this point, so the
  // message names the tool or sketch.
  state().setHistoryDelegate({ undo() {}, redo() {}, canUndo: () => false, canRedo: () => false });
  const openSketch = refusalOf(() => addCheck("test.count", { min: 1 }));
  state().setHistoryDelegate(null);
  const lease = acquireLease({ holder: "external", label: "Robot" });
  const otherWriter = refusalOf(() => addCheck("test.count", { min: 1 }));
  // Released before the expectation, so that a failed comparison leaves no lease behind for later
  // tests.
  releaseLease(lease?.id ?? "");
  expect([openSketch, otherWriter]).toEqual([
    ["busy", "Finish or cancel the active tool or sketch first."],
    ["busy", "Robot is working on the model. Stop it to edit."],
  ]);
});

// The first problem ends the search: the second row also lacks a kind, but only its id is
// reported.
it.each<[value: unknown, path: string, message: string]>([
  [[], "", "expected an object"],
  [{ id: "a b" }, ".id", 'expected an id of letters, digits, "-" or "_"'],
  [{ id: "a", kind: "1st" }, ".kind", "expected a check kind name"],
  [{ id: "a", kind: "b", params: [] }, ".params", "expected an object"],
  [{ id: "a", kind: "b", params: {}, enabled: 0 }, ".enabled", "expected a boolean"],
])("finds why %j is no stored check", (value, path, message) => {
  expect(checkRecordProblem(value)).toEqual({ path, message });
});
