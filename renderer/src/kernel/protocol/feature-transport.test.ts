/*
 * Checks that lists of steps reach the worker's end unchanged while the steps it already holds
 * travel as bare numbers. A helper joins one sender to one receiver through a structured clone, so
 * the two ends share no objects. The sender knows a step by object identity, so a test that
 * expects a short message has to pass the same record object again, not an equal one.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { FeatureReceiver, FeatureSender } from "./feature-transport.ts";
import type { KernelRequest } from "./messages.ts";

const step = (id: string): FeatureRecord => ({ id, name: id, kind: "widget", suppressed: false });
const stepsOf = (request: KernelRequest): readonly FeatureRecord[] => ("features" in request ? request.features : []);

/** A window and a worker with a real copy between them. */
function connect() {
  const sender = new FeatureSender();
  const receiver = new FeatureReceiver();
  return (features: readonly FeatureRecord[]) => {
    const sent = sender.encode({ type: "evaluate", jobId: 1, features });
    return { bytes: JSON.stringify(sent).length, features: stepsOf(receiver.decode(structuredClone(sent))) };
  };
}

it("sends each step once and gives the worker the same record again", () => {
  const send = connect();
  const [imported, fillet] = [{ ...step("import"), data: "x".repeat(10_000) }, step("fillet")];
  const first = send([imported, fillet]);
  const edited = { ...fillet, radius: 2 };
  const second = send([imported, edited]);

  expect(first.features).toEqual([imported, fillet]);
  expect(second.features).toEqual([imported, edited]);
  // The imported step alone holds 10,000 characters, so a message this short can only have named
  // it by number.
  expect(second.bytes).toBeLessThan(500);
  // The clone made new objects, so sameness can only come from the receiver's own store.
  expect(second.features[0]).toBe(first.features[0]);
});

it("forgets steps that were long unused, and sends them again when they return", () => {
  const send = connect();
  const [rare, usual] = [step("rare"), step("usual")];
  send([rare, usual]);
  // `rare` was last used in message 1 and is dropped in message 51, since 1 <= 51 - 50.
  for (let i = 0; i < 200; i++) expect(send([usual]).features).toEqual([usual]);
  expect(send([rare, usual]).features).toEqual([rare, usual]);
});

it("refuses a step that only a former worker knew", () => {
  const sender = new FeatureSender();
  const features = [step("a")];
  sender.encode({ type: "evaluate", jobId: 1, features });
  // Holds only the number 1 and no record, which an empty receiver can't resolve.
  const sent = sender.encode({ type: "evaluate", jobId: 2, features });
  expect(() => new FeatureReceiver().decode(sent)).toThrow("never got");
});
