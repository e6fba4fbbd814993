/*
 * Checks, with a kernel attached to the model, that a chamfer on singly picked pins spreads to the
 * copies that a later edit of the pattern adds.
 */
import { expect, it } from "vitest";

import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { linearSketchPattern } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { circles, extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { model, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";

withSketching();

it("bevels all pins that were picked one by one when their pattern gets another count", async () => {
  const drawn = sketchStep("s", circles([0, 0, 2]));
  // A count of 3 is the drawn circle and two copies, which the profile names as c1 and c2.
  const row = linearSketchPattern(drawn, ["circle0"], { direction: [1, 0], spacing: 8, count: 3 });
  const profile = { kind: "sketch", featureId: "s", regions: ["circle0", "c1", "c2"] } as const;
  model().loadDocument([{ ...drawn, ...row?.sketch }, extrudeStep("pins", "s", { profile })]);
  model().attachKernel(await openModelKernel());
  await model().whenSettled();
  const { evaluation } = model();
  // Circular edges whose midpoint is at z 10 give one end of a pin and leave out the other.
  const edges = evaluation.bodies.flatMap((body) =>
    body.edges.flatMap(({ key, midpoint: [, , z], curve }) =>
      z === 10 && curve === "circle" ? edgeRefAt(evaluation, body.id, key, "exact") : [],
    ),
  );
  model().addFeature(stepOf("chamfer", "bevel", { edges, mode: "equal", distance: 0.5 }));
  await model().whenSettled();
  sketching().begin({ featureId: "s" });
  // Only the sketch is edited: the extrusion still began with three regions and the chamfer with
  // the edges picked above.
  await sketching().editPattern("pat1", { count: 5 });
  await sketching().finish();
  await model().whenSettled();
  const { bodies, errors, warnings } = model().evaluation;
  const bevels = bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("bevel:")));
  // Errors and warnings are spread into the same object, so one of either fails the comparison and
  // shows up in its output.
  expect({ bevels: bevels.length, ...errors, ...warnings }).toEqual({ bevels: 5 });
});
