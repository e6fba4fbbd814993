/*
 * Checks which records reuseBodies takes over from a former result. Two results are evaluated
 * separately, so their bodies are distinct objects even where the content agrees. Identity then
 * shows whether the former record or the new one was returned.
 */
import { expect, it } from "vitest";

import { scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import type { EvaluationResult } from "./evaluation-result.ts";
import type { ResultBody } from "./result-body.ts";
import { reuseBodies } from "./reuse-bodies.ts";

/**
 * Only "body:a" goes through the change; "body:b" is the control that must be reused each time.
 */
const evaluate = (change: (body: ResultBody) => ResultBody = (body) => body): EvaluationResult => {
  const result = scriptedResult(["a", "b"].map((id) => ({ id, name: id, kind: "testStep", suppressed: false })));
  return { ...result, bodies: result.bodies.map((body) => (body.id === "body:a" ? change(body) : body)) };
};

it("keeps the records of bodies that did not change, and only those", () => {
  const former = evaluate((body) => ({ ...body, faceStyles: { "a:top": { color: "#FF0000" } } }));
  const same = evaluate((body) => ({ ...body, faceStyles: { "a:top": { color: "#FF0000" } } }));
  // The two faceStyles objects are equal but separate, so this needs a comparison by content.
  expect(reuseBodies(same, former).bodies).toBe(former.bodies);

  const changes: readonly Partial<ResultBody>[] = [
    { meshId: "another" },
    { name: "Lid" },
    { color: "#000000" },
    { itemPath: ["Part"] },
    { faceStyles: { "a:top": { color: "#00FF00" } } },
  ];
  for (const change of changes) {
    const next = evaluate((body) => ({ ...body, ...change }));
    const { bodies } = reuseBodies(next, former);
    expect([bodies[0], bodies[1]]).toEqual([next.bodies[0], former.bodies[1]]);
    // toEqual would also accept an equal copy, so identity is compared as well.
    expect([bodies[0] === next.bodies[0], bodies[1] === former.bodies[1]]).toEqual([true, true]);
  }
});
