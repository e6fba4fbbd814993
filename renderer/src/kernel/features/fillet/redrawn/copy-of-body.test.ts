/*
 * Chamfers edges of a box with two crossing grooves, once where that succeeds and once where it
 * fails, and then examines the very shape that was handed in. Its corner tolerances must still be
 * tiny, and a further cut must remove as much as from a newly made body.
 */
import { expect, it } from "vitest";

import { explore } from "#kernel/library/shapes.ts";
import { box, edgeRefs } from "#test/support/kernel/blend-block.ts";
import { make } from "#test/support/kernel/edited-part.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

/** Its two grooves cross each other. */
const grooved = () =>
  make.cut(make.cut(box(make), make.box([2, 32, 4], [10, -1, 7])), make.cylinder(3, 22, [-1, 15, 10], [1, 0, 0]));

// Both outcomes matter, since a failed attempt can alter its input just as a successful one can.
it.each([
  ["done", 1, ["right#1|top#1", "right#1|round#1", "right#1|top#3", "front|right#1"]],
  ["refused", 0.5, ["round#1|top#1", "right#1|round#1", "right#2|round#1", "round#1|top#2", "left#1|round#1"]],
])("leaves the body for other steps as it was when a chamfer is %s", async (outcome, distance, keys) => {
  const model = emptyModel();
  const { context, state } = model;
  const { oc, volumeOf } = context;
  const body = addBlock(model, grooved());
  const { shape } = body;
  const edges = edgeRefs(model, body, keys);
  const chamfer = { id: "f", name: "Chamfer", kind: "chamfer", suppressed: false, edges, distance } as const;
  const tried = evaluateFilletChamfer(chamfer, state, context).then(
    () => "done",
    () => "refused",
  );
  // Awaited before the shape is examined, as the attempt must be over by then; any rejection
  // counts as refused, whatever its error.
  expect(await tried).toBe(outcome);
  // To the library all that is nearer to a corner than this is the corner.
  const corners = [...explore(oc, shape, "TopAbs_VERTEX")].map((corner) =>
    // oxlint-disable-next-line typescript/no-unsafe-class-instance-assignment -- to TypeScript, corners and faces look the same
    oc.BRep_Tool.Tolerance(oc.TopoDS.Vertex(corner)),
  );
  expect(Math.max(...corners)).toBeLessThan(1e-6);
  // The slab spans heights 9 to 10, so this cut runs through the grooved top, near the chamfered
  // edges.
  const [ours, fresh] = [shape, grooved()].map((solid) => volumeOf(make.cut(solid, make.box([20, 30, 1], [0, 0, 9]))));
  expect(ours).toBeCloseTo(fresh ?? 0, 6);
});
