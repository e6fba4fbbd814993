/*
 * Checks that a rounded rim with a shallow notch loses the same volume at the notch whether the
 * rim has ends or runs all round the body. Each volume comes from a full fillet step whose result
 * must also have a closed mesh.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { blended, editedPart, make } from "#test/support/kernel/edited-part.ts";

import { hasClosedMesh } from "../../combine/has-closed-mesh.ts";
import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

const RIM: readonly Vec3[] = [
  [6, 5, 3],
  [6, 35, 3],
];
/**
 * The notch has a radius of 0.8 about the rim's height of 3, so its lowest point lies at 2.2 and
 * it parts the rim at y = 20.
 */
const box = make.box([6, 40, 3]);
const withNotch = (solid: TopoDS_Shape) => make.cut(solid, make.cylinder(0.8, 4, [3, 20, 3], [1, 0, 0]));

/** What a fillet of 1 takes off. */
async function roundedOff(solid: TopoDS_Shape, ...points: readonly Vec3[]): Promise<number> {
  const { body, context, state, edge } = editedPart(solid);
  const edges = points.map((point) => edge(...point));
  const before = context.volumeOf(solid);
  const step = { id: "f", name: "Fillet", suppressed: false, kind: "fillet", radius: 1, edges } as const;
  await evaluateFilletChamfer(step, state, context);
  expect(hasClosedMesh(context, body.shape)).toBe(true);
  return before - context.volumeOf(body.shape);
}

/**
 * Subtracting what the same rim loses without a notch leaves only the notch's share, which makes
 * bodies with different rims comparable. The notched rim needs a point on either side, the whole
 * one just a single point.
 */
const offNotch = async (solid: TopoDS_Shape): Promise<number> =>
  (await roundedOff(withNotch(solid), ...RIM, [6, 20, 2.2])) - (await roundedOff(solid, [6, 5, 3]));

it("mitres the corners of a shallow notch in a rim that goes all round as in one with ends", async () => {
  const allRound = blended("fillet", box, 1, [0, 0, 1], [6, 0, 1], [0, 40, 1], [6, 40, 1]);
  expect(await offNotch(allRound)).toBeCloseTo(await offNotch(box), 4);
});
