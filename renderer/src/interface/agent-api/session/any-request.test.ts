/*
 * Sends random requests to a session and checks two promises: no answer is an internal error, and
 * a refused request leaves the document as it was. `valueOf` turns the schema of a method's params
 * into a generator, `anyRequest` picks among the methods and feature kinds that the module
 * contributes, and the one test at the end sends up to five requests in a row to a fresh document.
 */
import fc, { type Arbitrary } from "fast-check";
import { beforeAll, expect, it } from "vitest";

import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { apiSchemaDefs } from "#store/api/api-registry.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";

import { agentApiModule } from "../agent-api-module.ts";

const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
  setSketchSolverFactory(() => sketchSolver);
});

/**
 * Three of the nine name things that the document holds, so that some requests find their target;
 * the rest include names inherited by plain objects, blanks and a text of 100 000 characters.
 */
const texts = fc.constantFrom(
  outline.id,
  plate.id,
  `body:${plate.id}`,
  "__proto__",
  "constructor",
  "",
  " ",
  ">Z",
  "x".repeat(1e5),
);
const nested = (depth: number): unknown => (depth === 0 ? null : [nested(depth - 1)]);
/**
 * The last one is 5000 arrays inside each other, to catch code that runs out of stack on deep
 * values.
 */
const junk: Arbitrary<unknown> = fc.oneof(fc.jsonValue({ maxDepth: 3 }), texts, fc.constant(nested(5000)));

/** Mostly what the schema wants, since only that gets past it. */
function valueOf(schema: JsonSchema, depth = 0): Arbitrary<unknown> {
  const {
    $ref,
    const: only,
    enum: values,
    type,
    properties = {},
    items,
    oneOf,
    anyOf,
    minimum = -1,
    required = [],
  } = schema;
  const alternatives = oneOf ?? anyOf;
  let value: Arbitrary<unknown> = junk;
  // Generators are built at once, not on demand, so a schema that refers to itself would recurse
  // without end; past depth 6 junk takes its place.
  if (depth > 6) value = junk;
  else if ($ref !== undefined) value = valueOf(apiSchemaDefs()[$ref.slice("#/$defs/".length)] ?? {}, depth + 1);
  else if (only !== undefined) value = fc.constant(only);
  else if (values) value = fc.constantFrom(...values);
  else if (alternatives) value = fc.oneof(...alternatives.map((alternative) => valueOf(alternative, depth + 1)));
  else if (type === "object") {
    // Optional members are sometimes left out; the required ones stay.
    const members = Object.entries(properties).map(([name, member]) => [name, valueOf(member, depth + 1)] as const);
    value = fc.record(Object.fromEntries(members), { requiredKeys: [...required] });
  } else if (type === "array") value = fc.array(valueOf(items ?? {}, depth + 1), { maxLength: 4 });
  else if (type === "string") value = texts;
  else if (type === "boolean") value = fc.boolean();
  else if (type === "integer") value = fc.integer({ min: minimum, max: 9 });
  else if (type === "number") value = fc.double({ noNaN: true, noDefaultInfinity: true, min: minimum, max: 99 });
  // About one value in 61 is junk at each level, so a request with many members is wrong somewhere
  // more often than that.
  return fc.oneof({ weight: 60, arbitrary: value }, { weight: 1, arbitrary: junk });
}

function anyRequest(): Arbitrary<readonly [method: string, params: unknown]> {
  const { methods: groups = [], featureKinds = [] } = agentApiModule.api ?? {};
  const specs = groups.flatMap((group) => Object.entries(group.methods));
  const methods = specs.map(([method, { spec }]) => fc.tuple(fc.constant(method), valueOf(spec.params)));
  const steps = featureKinds
    .flatMap((group) => Object.entries(group.kinds))
    .flatMap(([kind, { params }]) => [
      fc.tuple(fc.constant("feature.create"), fc.record({ kind: fc.constant(kind), params: valueOf(params) })),
      fc.tuple(fc.constant("feature.edit"), fc.record({ featureId: texts, params: valueOf(params) })),
    ]);
  // The steps stand twice to be picked twice as often as a plain method.
  return fc.oneof(...methods, ...steps, ...steps, fc.tuple(texts, junk));
}

it("answers whatever is asked, and changes nothing by what it refuses", async () => {
  const requests = fc.array(anyRequest(), { minLength: 1, maxLength: 5 });
  const property = fc.asyncProperty(requests, async (asked) => {
    const document = await openDocument([outline, plate]);
    document.kernel.exportStep = async () => new Uint8Array(1);
    document.kernel.exportMesh = async () => [];
    const client = new ApiClient(document);
    for (const [method, params] of asked) {
      const { features, parameters, assemblyDocument, checks } = document.store.getState();
      // oxlint-disable-next-line eslint/no-await-in-loop -- each request finds what the former one left behind
      const answer = Object(await client.call(method, params));
      // Compares the message instead of the code, so that a failure shows what went wrong inside.
      expect(answer.code === "internal" ? answer.message : "").toBe("");
      const now = document.store.getState();
      const isSame =
        features === now.features &&
        parameters === now.parameters &&
        assemblyDocument === now.assemblyDocument &&
        checks === now.checks;
      // An answer without a code may change things or not; one with a code must have left all four
      // the very same objects.
      expect(isSame || answer.code === undefined).toBe(true);
    }
    client.session.dispose();
  });
  // The fixed seed gives the same requests in each run.
  await fc.assert(property, { numRuns: 4000, seed: 1 });
}, 120_000);
