/*
 * Checks that the API registry merges the contributions of modules in a fixed order and takes each
 * contribution whole or not at all. Both tests work on the same module-wide registry, which is not
 * emptied between them. Names therefore begin with "test.", and the second test compares with what
 * was listed just before its failing calls.
 */
import { expect, it } from "vitest";

import type { ApiMethodSpec } from "./api-contribution.ts";
import { API_ORDER } from "./api-order.ts";
import { apiFeatureKindSchemas, apiMethodSpecs, apiSchemaDefs, getApiHandler, registerApi } from "./api-registry.ts";

const spec = (summary: string): ApiMethodSpec => ({
  kind: "query",
  capability: "document.read",
  summary,
  params: { type: "object" },
  result: "{}",
});
const kind = { label: "Peg", summary: "", params: {} };
/** Other tests may have registered modules as well. */
const own = (record: object): readonly string[] => Object.keys(record).filter((name) => name.startsWith("test."));

it("lists every module's entries by order, then by registration, for whoever holds the lists", () => {
  // Taken before this test registers anything: the registry has to refill these same objects, not
  // replace them, for the check on them to pass.
  const held = [apiMethodSpecs(), apiSchemaDefs(), apiFeatureKindSchemas()];
  registerApi("first", {
    methods: [
      {
        order: API_ORDER.methods.view,
        methods: { "test.b": { spec: spec("b"), handler: () => "b" }, "test.a": { spec: spec("a") } },
      },
      { order: API_ORDER.methods.coreHead, methods: { "test.head": { spec: spec("head") } } },
    ],
    defs: [{ order: 1, defs: { "test.Def": { type: "string" } } }],
  });
  registerApi("second", {
    methods: [
      { order: API_ORDER.methods.view, methods: { "test.c": { spec: spec("c") } } },
      { order: API_ORDER.methods.checks, methods: { "test.middle": { spec: spec("middle") } } },
    ],
    featureKinds: [{ order: 1, kinds: { "test.peg": kind } }],
  });
  // The group's order decides first, whichever module came first. Within the view group "test.b"
  // stays ahead of "test.a" as written, and "test.c" follows because its module registered later.
  expect(held.map(own)).toEqual([
    ["test.head", "test.middle", "test.b", "test.a", "test.c"],
    ["test.Def"],
    ["test.peg"],
  ]);
  expect(apiMethodSpecs()["test.c"]).toEqual(spec("c"));
  expect(getApiHandler("test.b")?.({}, {}, "test.b")).toBe("b");
  // The first is registered without a handler. "constructor" is a name that ordinary objects
  // inherit, so it shows that lookups find registered names alone.
  expect([getApiHandler("test.a"), getApiHandler("constructor"), apiMethodSpecs().constructor]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

it("adds nothing of a contribution with a name that is taken", () => {
  const free = { order: 1, methods: { "test.free": { spec: spec("free"), handler: () => null } } };
  registerApi("early", { featureKinds: [{ order: 1, kinds: { "test.taken": kind } }] });
  const listed = own(apiMethodSpecs());
  // Only the feature kind clashes here. The method beside it is free, and the last expectation
  // shows that it was not added either.
  expect(() =>
    registerApi("late", { methods: [free], featureKinds: [{ order: 1, kinds: { "test.taken": kind } }] }),
  ).toThrow('API feature kind "test.taken" is registered twice (early, late)');
  // A name must also be unique within one contribution, even across groups of different order.
  expect(() => registerApi("late", { methods: [free, { ...free, order: 2 }] })).toThrow(
    'API method "test.free" is registered twice (late, late)',
  );
  expect([own(apiMethodSpecs()), getApiHandler("test.free")]).toEqual([listed, undefined]);
});
