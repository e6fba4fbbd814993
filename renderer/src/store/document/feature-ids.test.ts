/*
 * Checks the numbers that new steps get in their ids and names. Ids count on from the highest
 * number found anywhere in the loaded document, while names count the steps that share a prefix.
 */
import { expect, it, test } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { DEFAULT_DOCUMENT } from "./default-document.ts";
import { createDocumentStore } from "./document-store.ts";
import { nextFeatureName } from "./feature-ids.ts";

const step = (id: string, fields: object = {}): FeatureRecord => ({
  id,
  name: id,
  kind: "testStep",
  suppressed: false,
  ...fields,
});

/**
 * The number is read from the middle of the text: `feature-extrude-9` gives 9, so the next step
 * gets 10.
 */
const bodyOf9 = { bodyId: "body:feature-extrude-9:2" };

// In the last row thirty nines exceed the limit of 1e15 and are passed over, which leaves 2 as the
// highest and 3 as the next.
test.each<[reason: string, next: number, features: readonly FeatureRecord[], beside?: object]>([
  ["above all steps, whatever their kind", 13, [step("feature-sketch-12"), step("pad-7")]],
  ["from the start without numbers", 1, [step("pad"), step("feature-x-y")]],
  ["above a body that a later step still refers to", 10, [step("feature-sketch-1", { edges: [bodyOf9] })]],
  ["above a body that a check refers to", 10, [], { checks: [{ id: "c", kind: "volume", params: bodyOf9 }] }],
  ["above a body that the user named", 10, [], { mentions: { names: { [bodyOf9.bodyId]: "Lid" } } }],
  ["below numbers that can't be counted on from", 3, [step("feature-x-2"), step(`feature-x-${"9".repeat(30)}`)]],
])("numbers new steps %s", (_, next, features, beside) => {
  const state = createDocumentStore().getState();
  state.loadDocument(features, beside);
  // Reserves the number after the first. With 13 as next, the second call skips 14 and returns 15.
  const taken = new Set([`feature-box-${next + 1}`]);
  expect([state.allocateFeatureId("box"), state.allocateFeatureId("box", taken)]).toEqual([
    `feature-box-${next}`,
    `feature-box-${next + 2}`,
  ]);
});

it("names a step by the number of its like", () => {
  expect(nextFeatureName("Sketch", DEFAULT_DOCUMENT)).toBe("Sketch 4");
  expect(nextFeatureName("Sketch", DEFAULT_DOCUMENT.slice(1))).toBe("Sketch 4");
  // One name begins with "Box ", so the count gives 2, even though that name is in use.
  expect(nextFeatureName("Box", [step("a", { name: "Box 2" })])).toBe("Box 2");
  // Here the count gives 2 as well, but a sketch holds that name, so the number moves on to 3.
  expect(nextFeatureName("Lid", [step("a", { name: "Lid 2", kind: "sketch" })])).toBe("Lid 3");
});
