/*
 * Checks that new names and formulas cost no evaluation and no tessellation, yet appear throughout
 * the answer. The same model is built with two different words in the same session, and the second
 * result may hold only the second word. The steps are chosen to bring names into bodies, errors,
 * warnings, projections and a sketch moved by a later step.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { registerKernelModule } from "#kernel/model/evaluator-registry.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { boxStep } from "#test/support/kernel/plain-steps.ts";
import { extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

// Not a core kind, so the step is found through the registry.
registerKernelModule({
  id: "lift",
  featureEvaluators: {
    liftSketches(_step, { sketchFeatures }) {
      // Puts a new record in place of the old one, as records are not changed in place.
      for (const [id, sketch] of sketchFeatures) sketchFeatures.set(id, { ...sketch, plane: onXY(5) });
    },
  },
});

/**
 * A slanted normal and a centroid far from the model, so that no face fits and the reference is
 * reported missing.
 */
const signature = {
  surface: "plane",
  normal: [0.6, 0.8, 0],
  centroid: [90, 90, 90],
  area: 1,
  adjacentFaces: 3,
} as const;

/** Everything in it that has a name is called after the word. */
function namedSteps(word: string): readonly FeatureRecord[] {
  const outline = { ...rectangle([0, 0], 6, 4), dimensions: { d1: `distance corner0 corner1 = ${word} * 2` } };
  const sketch = sketchStep("outline", outline, onXY(), { name: `${word} outline` });
  const source = { kind: "face", ref: { bodyId: "body:box", key: "plate:end:0", signature } } as const;
  return [
    boxStep("box", 3, { name: `${word} box` }),
    { ...sketch, dimensions: [{ ...sketch.dimensions[0], name: `${word}_width` }] },
    extrudeStep("plate", "outline", { name: word, distanceExpression: word }),
    sketchStep("empty", { points: {} }, onXY(), {
      name: `${word} empty`,
      projections: [{ id: "j1", source, entities: [] }],
    }),
    extrudeStep("nothing", "empty"),
    { id: "lift", name: word, kind: "liftSketches", suppressed: false },
  ];
}

it("rebuilds nothing for new names, and still answers as if it had", async () => {
  const session = await openKernelSession();
  await session.evaluate(namedSteps("former"));
  const steps = namedSteps("present");
  const { stats, ...renamed } = await session.evaluate(steps);
  const missing = 'Missing reference: the end face of "present box" created by "present"';
  // All six steps come from checkpoints, since names and formula texts don't enter the digests.
  expect(stats).toMatchObject({ evaluatedFeatures: 0, tessellatedBodies: 0 });
  expect(renamed).toMatchObject({
    bodies: [{ name: "present box" }, { name: "Body 2" }],
    errors: { nothing: '"present empty" has no closed profile' },
    warnings: { empty: `Projected geometry j1: ${missing} — kept as it was` },
    sketches: [{}, { projections: [{ message: missing }] }],
  });
  // The plane is that of the lifting step, the texts are those of the present record.
  expect(renamed.editedSketches?.outline).toEqual({ ...steps[1], plane: onXY(5) });
  // Neither the old word nor an unfilled mark may be left anywhere.
  expect(JSON.stringify(renamed)).not.toMatch(/former|\uFDD0/u);

  const meshes = await session.exportMesh(steps.slice(0, 1), { tolerance: 0.1, angularTolerance: 0.3 });
  expect(meshes).toMatchObject([{ name: "present box" }]);
});
