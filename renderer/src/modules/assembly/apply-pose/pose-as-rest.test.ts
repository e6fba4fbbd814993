/*
 * Checks `withPoseAsRest` on two boxes in a chain, where the second joint's axis can no longer be
 * found. The last known axis must move with the part that carries it, while the joint's limits
 * stay as they were.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { foldersOfParts } from "#test/support/values/mechanisms.ts";
import { near } from "#test/support/values/near.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { withPoseAsRest } from "./pose-as-rest.ts";

it("takes a lost axis along, about which nothing has turned", () => {
  // The scene below is built without sketches, so this line cannot be resolved and only `lastAxis`
  // tells where the axis was.
  const lost = { kind: "sketchLine", featureId: "gone", entityId: "l1" } as const;
  const assembly = assemblyOf([
    jointOf("arm", "base", "a"),
    jointOf("hand", "a", "b", {
      axis: lost,
      lastAxis: { origin: [5, 0, 0], direction: [1, 0, 0] },
      limits: { value: [0, 60] },
    }),
  ]);
  const bodies = ["a", "b"].map((id) => boxBody(id, [0, 0, 0], [1, 1, 1]));
  const scene = buildAssemblyScene(assembly, [], { bodies, sketches: [], datums: [] }, foldersOfParts(bodies));
  const { joints } = withPoseAsRest({ ...EMPTY_ASSEMBLY_DOCUMENT, assembly }, scene, { arm: 90, hand: 30 }).assembly;
  // The arm's quarter turn takes the point at x = 5 to y = 5. The hand's 30 is left out of the
  // count because its axis is missing, so its limits do not become -30 to 30.
  expect(joints[1]).toMatchObject({
    lastAxis: { origin: near([0, 5, 0]), direction: near([0, 1, 0]) },
    limits: { value: [0, 60] },
  });
});
