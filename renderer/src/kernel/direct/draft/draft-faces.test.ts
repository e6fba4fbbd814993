/*
 * Checks drafts against exact volumes, from large angles down to 1e-7, and the two ways in which
 * tilting may be refused. Each successful draft must also give a valid solid that keeps the names
 * of its faces.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { addBlock, answerOrMessage, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { draftFaces, type DraftMessages } from "./draft-faces.ts";

const model = emptyModel();
const { context } = model;
const solids = solidMaker(context.oc);
const { box, ball, cut } = solids;
/**
 * Short words that tell the failures apart in the answers below.
 */
const messages: DraftMessages = { add: "refused", build: "apart", empty: "empty", prefix: "Draft failed" };

/** Leans the sides with these names inwards, upwards from the ground. */
function drafted(shape: TopoDS_Shape, angle: number, ...names: readonly string[]) {
  const body = addBlock(model, shape);
  const items = [...body.faces.entries()].flatMap(([index, { key }]) =>
    names.includes(key) ? [{ index, pull: [0, 0, 1], neutralPoint: [0, 0, 0], angle } as const] : [],
  );
  const { shape: result, faces } = draftFaces(context, body, items, messages);
  expect(faces.map(({ key }) => key).toSorted()).toEqual(body.faces.map(({ key }) => key).toSorted());
  expect(context.isSolidValid(result)).toBe(true);
  return context.volumeOf(result);
}

it.each([0.2, -0.2, 1e-3, 1e-4, -3e-5, 1e-7])("leans sides by %d exactly, however small that is", (angle) => {
  // The wedge under a leaning side is 50 high, 50 × tan(angle) wide and 100 long: about 25339 at
  // 0.2. A negative angle adds as much instead.
  const removed = (100 * 50 ** 2 * Math.tan(angle)) / 2;
  expect(drafted(box([200, 100, 50]), angle, "right")).toBeCloseTo(1e6 - removed, 5);
  expect(drafted(box([200, 100, 50]), angle, "right", "left")).toBeCloseTo(1e6 - 2 * removed, 5);
});

it("refuses a face that touches the pole of a ball, which would end the kernel", () => {
  const bitten = cut(box([20, 20, 20]), ball(5, [20, 20, 20]));
  expect(answerOrMessage(() => drafted(bitten, 0.1, "right"))).toBe("refused");
  expect(drafted(bitten, 0.1, "left")).toBeLessThan(8000);
});

it("tells when the sides don't meet any more", () => {
  const wedge = solids.prism(
    [
      [0, 0],
      [10, 0],
      [0, 10],
    ],
    20,
  );
  // At 0.6 both sides move in by 0.684 per unit of height, so their common edge reaches the
  // slanted side at about 7.3, well below the top at 20.
  expect(answerOrMessage(() => drafted(wedge, 0.6, "left", "front"))).toBe("apart");
});
