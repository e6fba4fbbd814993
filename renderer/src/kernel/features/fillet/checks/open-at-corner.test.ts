/*
 * Lays a second blend on a body that an earlier fillet has already changed, and expects it to fail
 * rather than return a solid. One test runs both features in the same model, since the second
 * refers to edges of the body that the first left there; the other hands on just the shape.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { polygonFace, prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { blendBlock, edgeRefs, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

/** A plate with a post that is round above and stands half a millimetre from one side. */
const mount: MakeSolid = (make) =>
  make.fuse(
    make.box([20, 30, 5], [0, -0.5, -5]),
    make.fuse(make.box([3, 15, 10], [4, 0, 0]), make.cylinder(7.5, 3, [4, 7.5, 10], [1, 0, 0])),
  );

it("leaves no hole where the edge of a post runs out on its rounded foot", async () => {
  const model = emptyModel();
  // The post's side at y = 0 stands 0.5 mm from the plate's at y = -0.5, so a radius of 0.5 is as
  // wide as the ledge between them.
  const { body } = await blendBlock(mount, ["front#1|top", "back#1|top"], { kind: "fillet", radius: 0.5 }, model);
  const edges = edgeRefs(model, body, ["front#1|right#1"]);
  const rounding = { id: "g", name: "Post", suppressed: false, kind: "fillet", radius: 0.5, edges } as const;
  await expect(evaluateFilletChamfer(rounding, model.state, model.context)).rejects.toThrow("Fillet failed");
});

it("refuses a chamfer whose edges would end beside their corners, between two rounded ones", async () => {
  const { oc } = emptyModel().context;
  const corners: readonly Vec3[] = [
    [0, 0, 0],
    [20, 0, 0],
    [20, 0, 20],
    [0, 0, 20],
  ];
  // On a box whose faces have another order, the library refuses it by itself.
  const box = prismOf(oc, polygonFace(oc, corners), [0, 20, 0]);
  const rounded = await blendBlock(() => box, ["front|left", "bottom|left", "bottom|right"], { kind: "fillet" });
  // Not awaited here, so that the rejection reaches the assertion below instead of ending the
  // test.
  const chamfer = blendBlock(() => rounded.body.shape, ["bottom|front"], { kind: "chamfer", distance: 1 });
  await expect(chamfer).rejects.toThrow("Chamfer failed");
});
