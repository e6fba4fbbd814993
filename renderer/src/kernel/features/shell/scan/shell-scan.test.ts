/*
 * Shells a scanned vase by calling the evaluation directly, and measures the walls that come out,
 * as there is no exact volume to compare with. Each test makes its own vase, because a shell
 * changes the body it is given.
 */
import { expect, it } from "vitest";

import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { scannedVase } from "#test/support/kernel/scanned-vase.ts";

import { evaluateShell } from "../evaluate-shell.ts";

async function vaseToHollow() {
  const { state, context, warnings, body } = await scannedVase();
  // These stay the shape and faces from before the shell, while `body.shape` and `body.faces` give
  // the new ones once it has run. The comparisons below rely on that.
  const { shape, faces } = body;
  const shell = (open: number, fields: Partial<ShellFeature> = {}) => {
    const record = faces[open];
    if (!record) throw new Error("no face");
    const face = { bodyId: body.id, key: record.key, signature: { ...record, adjacentFaces: 0 } };
    const walls = { id: "s", name: "Shell", kind: "shell", suppressed: false, thickness: 1.5 } as const;
    return Promise.resolve(evaluateShell({ ...walls, bodyId: body.id, faces: [face], ...fields }, state, context));
  };
  return { body, context, warnings, shape, faces, shell, bottom: faces.findIndex(({ normal }) => normal?.[2] === -1) };
}

it("hollows a scan through its flat bottom, with walls nowhere thinner than asked", async () => {
  const { body, context, warnings, shape, faces, shell, bottom } = await vaseToHollow();
  await shell(bottom);
  expect([context.isSolidValid(body.shape), warnings]).toEqual([true, []]);
  expect(body.faces.map(({ key }) => key)).toEqual(expect.arrayContaining(faces.map(({ key }) => key)));

  // The opened face is left out: the room passes through it, so inner faces close to the opening
  // would count as walls that are too thin.
  const walled = compoundOf(
    context.oc,
    context.facesOf(shape).filter((_, face) => face !== bottom),
  );
  // Distances to a shape of so many faces take time, so only inner faces at every twentieth
  // position are measured.
  const inner = body.faces.filter(({ key }, face) => key.startsWith("s:inner") && face % 20 === 0);
  const thicknesses = inner.map(({ centroid }) => pointToShapeDistance(context.oc, centroid, walled));
  expect(Math.min(...thicknesses)).toBeGreaterThan(1.45);
  expect(Math.max(...thicknesses)).toBeLessThan(2.2);
  expect(context.volumeOf(body.shape)).toBeLessThan(0.5 * context.volumeOf(shape));
});

it("says when the opened face is too small for an opening, and refuses walls outside at once", async () => {
  const { warnings, faces, shell, bottom } = await vaseToHollow();
  await expect(shell(bottom, { direction: "outside" })).rejects.toThrow("can only grow inwards");
  // A face on the side, near a height of 20, is too small for the room to get out through it. The
  // hollow is still cut, so this gives a warning and no error.
  await shell(faces.findIndex(({ centroid }) => Math.abs(centroid[2] - 20) < 3));
  expect(warnings).toEqual([expect.stringContaining("The hollow has no opening")]);
});
