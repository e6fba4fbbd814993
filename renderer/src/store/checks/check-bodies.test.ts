/*
 * Tests which bodies a check covers, how its parameters put them into words, and what a selection
 * turns into. The table feeds the same parameters to both functions, since they treat missing
 * bodies differently: "body:gone" is not covered but still named.
 */
import { expect, it } from "vitest";

import { scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { bodiesFromSelection, checkBodies, describeBodies } from "./check-bodies.ts";

const step = (id: string) => ({ id, name: id, kind: "extrude", suppressed: false });
/**
 * The middle step yields the reference mesh "mesh:scan", which is covered only when listed.
 */
const evaluation = scriptedResult([step("a"), { ...step("scan"), targetBodyId: "mesh:scan" }, step("b")]);

it.each<[params: Readonly<Record<string, unknown>>, covered: readonly string[], text: string]>([
  [{}, ["body:a", "body:b"], "all bodies"],
  [{ bodies: ["body:b", "body:gone", "body:b"] }, ["body:b"], "B, GONE"],
  [{ bodies: ["mesh:scan", "body:b", "body:a"] }, ["mesh:scan", "body:b", "body:a"], "3 bodies"],
])("covers the bodies of %j", (params, covered, text) => {
  expect(checkBodies(params, evaluation).map(({ id }) => id)).toEqual(covered);
  expect(describeBodies(params, (id) => id.replace("body:", "").toUpperCase())).toBe(text);
});

it("takes the bodies of what is selected, each once", () => {
  // The face and the edge share "body:b", which keeps its first place; the feature adds nothing.
  expect(
    bodiesFromSelection([
      { kind: "face", bodyId: "body:b", faceKey: "f" },
      { kind: "feature", featureId: "a" },
      { kind: "body", bodyId: "body:a" },
      { kind: "edge", bodyId: "body:b", edgeKey: "e" },
    ]),
  ).toEqual({ bodies: ["body:b", "body:a"] });
  expect(bodiesFromSelection([{ kind: "feature", featureId: "a" }])).toEqual({});
});
