/*
 * Checks what transformBodyInPlace and the move step do to a body: names, face records and volume
 * survive a placement, a placement out of reach fails without touching the body, and the mark of a
 * mesh origin goes along. The tests share one model and its state, and each adds a block of its
 * own to it.
 */
import { expect, it } from "vitest";

import type { PlacementStep } from "#foundation/geometry/placement.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { evaluateMove } from "./move.ts";
import { transformBodyInPlace } from "./transform-body.ts";

const model = emptyModel();
const { context, state } = model;
const { box, cylinder, cut } = solidMaker(context.oc);
/** Nothing about it is symmetric. */
const block = () => addBlock(model, cut(box([40, 20, 10]), cylinder(3, 12, [10, 6, -1]), box([5, 5, 20], [30, 10, 4])));

it.each<[what: string, steps: readonly PlacementStep[]]>([
  ["moved", [{ kind: "translate", vector: [3, -4, 5] }]],
  ["left where it is", []],
  [
    "turned",
    [
      { kind: "rotate", point: [1, 2, 3], axis: [1, 1, 0], angle: 0.8 },
      { kind: "translate", vector: [0, 0, 9] },
    ],
  ],
  ["mirrored", [{ kind: "mirror", point: [1, 2, 3], normal: [1, 2, 0] }]],
])("keeps the names of a body that is %s, and knows where its faces are", (_what, steps) => {
  const body = block();
  // Taken first, because the call writes the new shape and faces into this same record.
  const before = { shape: body.shape, names: body.faces.map(({ key }) => key) };
  transformBodyInPlace(context, state, "step", body, steps);
  // Sorted, since the counters in the keys follow the new places: two faces may swap keys while
  // the set of names stays the same.
  expect(body.faces.map(({ key }) => key).toSorted()).toEqual(before.names.toSorted());
  // Compares the records carried along by arithmetic with records read anew from the moved shape.
  expect(rounded(body.faces)).toEqual(rounded(context.withKeys(context.describeShape(body.shape), body.faces)));
  expect(context.volumeOf(body.shape)).toBeCloseTo(context.volumeOf(before.shape), 6);
  expect(context.isSolidValid(body.shape)).toBe(true);
});

it.each<[what: string, step: PlacementStep]>([
  ["moved to where numbers are too coarse", { kind: "translate", vector: [0, 1e9, 0] }],
  ["turned about a point without end", { kind: "rotate", point: [1e308, 1e308, 0], axis: [0, 1, 1], angle: 0.8 }],
])("leaves a body alone that would be %s", (_what, step) => {
  const body = block();
  const { shape } = body;
  expect(() => transformBodyInPlace(context, state, "step", body, [step])).toThrow("too far away");
  // The same object, not merely an equal one: the moved shape is made before anything is written
  // to the record.
  expect(body.shape).toBe(shape);
});

it("moves a body from a mesh with its origin, and makes it the last one touched", () => {
  const body = block();
  // Added after the block, so that the block has to win back the last place in the order.
  addBlock(model, box([1, 1, 1]), "body:other");
  // The mark belongs to the shape, not to the body, and the move gives the body another shape.
  context.meshDerivedShapes.add(body.shape);
  const fields = { id: "step", name: "Move", kind: "move", suppressed: false, bodyId: body.id } as const;
  evaluateMove({ ...fields, dx: 1, dy: 2, dz: 3 }, state, context);
  expect(rounded(context.boundsOf(body.shape))).toEqual([
    [1, 2, 3],
    [41, 22, 13],
  ]);
  expect(context.meshDerivedShapes.has(body.shape)).toBe(true);
  expect(state.order.at(-1)).toBe(body.id);
});
