/*
 * Checks the turn that turnOfRebuilt finds between two evaluations of a hinge, one with three
 * knuckles and one with five. The turn is read off by applying it to one vector.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { near } from "#test/support/values/near.ts";

import { registerDocumentModel } from "../document-model.ts";

import { turnOfRebuilt } from "./turn-of-rebuilt.ts";

it("tells how a hinge was turned that got more knuckles in the same step", async () => {
  registerDocumentModel();
  const session = await openKernelSession();
  const leaf = async (changes: object) =>
    (await session.evaluate([partStep("pinHinge", { id: "hinge", length: 40, ...changes })])).bodies;
  const [before] = await leaf({ knuckles: 3 });
  // Undefined when no clear turn is found, which fails the comparison below.
  const turned = async (changes: object) => {
    const [after] = await leaf({ knuckles: 5, ...changes });
    return before && after && turnOfRebuilt(before, after)?.([1, 2, 3]);
  };
  // Rotation is about z, so 90 degrees takes [1, 2, 3] to [-2, 1, 3]; the flip is a half turn
  // about x, which negates y and z.
  expect([
    await turned({}),
    await turned({ rotation: 90 }),
    await turned({ rotation: 180, length: 50, leafWidth: 35 }),
    await turned({ flip: true }),
  ]).toEqual([near([1, 2, 3]), near([-2, 1, 3]), near([-1, -2, 3]), near([1, -2, -3])]);
});
