/*
 * Runs the Replace Face feature on small solids and compares the change in volume with one worked
 * out by hand. Each case names a solid, a point on the face to replace and a target, which is a
 * face of a second solid picked by a point on it. `replace` does the edit and gathers what the
 * tables check: growth, the surface now found under the old key, all keys and the warnings. A
 * second table runs on the drilled plate and expects errors.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { roundedOff } from "#test/support/kernel/blend-block.ts";
import { blended, drilled, editedPart, make, plate, ramp } from "#test/support/kernel/edited-part.ts";

const { PI } = Math;
const TOP: Vec3 = [30, 5, 10];
type Target = readonly [solid: () => TopoDS_Shape, point: Vec3];
/**
 * The target face is far off to the side of the plate, so only the plane in which it lies can
 * matter.
 */
const level = (z: number): Target => [() => make.box([5, 5, 5], [100, 0, z]), [102, 2, z]];
/** A short one of radius 25 along y, above or below the middle of the plate. */
const roller = (z: number): Target => [() => make.cylinder(25, 5, [20, 50, z], [0, 1, 0]), [20, 52, z + 25]];
const ball = (z: number): Target => [() => make.ball(50, [20, 15, z]), [20, 65, z]];
/** Between the roller's axis and its surface, across the plate. */
const ARCH = 20 * 15 + 625 * Math.asin(0.8);
/** The same for the ball. */
function dome(): number {
  // Sums the heights at the middles of squares of 0.1 by 0.1 over the 40 by 30 plate; each covers
  // 0.01, hence the division by 100.
  let sum = 0;
  for (let x = -19.95; x < 20; x += 0.1) for (let y = -14.95; y < 15; y += 0.1) sum += Math.sqrt(2500 - x * x - y * y);
  return sum / 100;
}

async function replace(solid: TopoDS_Shape, point: Vec3, [other, at]: Target, options: object) {
  const part = editedPart(solid);
  const face = part.face(...point);
  const growth = await part.grow("replaceFace", { faces: [face], target: part.faceOfOther(other(), at), ...options });
  // Finding the surface under the key from before the edit also proves that the replaced face has
  // kept its name.
  const surface = part.body.faces.find(({ key }) => key === stripDuplicateSuffix(face.key))?.surface;
  return { growth, surface, keys: part.keys(), warnings: part.warnings };
}

const FOLLOW = { follow: true };

// With the top at 10 and the roller's axis at 40, the near side gives 30 deep times (30 * 40 -
// ARCH), and the far side adds ARCH instead. With the axis at -12 the surface lies at 13 in the
// middle and at 3 along the borders, so that case both adds and trims. The wider hole of radius 4
// takes in the old one of radius 3, which removes (16 - 9) * PI over a thickness of 10.
it.each<[string, () => TopoDS_Shape, Vec3, Target, object, growth: number, surface: string]>([
  ["a plane above", drilled, TOP, level(15), {}, 5 * (1200 - 9 * PI), "plane"],
  [
    "a plane below, fillets and all",
    () => blended("fillet", plate(), 2),
    TOP,
    level(6),
    FOLLOW,
    -4 * (1200 - 4 * roundedOff(2)),
    "plane",
  ],
  ["a slope", drilled, TOP, [ramp, [20, 5, 15]], FOLLOW, 6000 - 2.5 * 9 * PI, "plane"],
  ["the near side of a cylinder", plate, TOP, roller(40), {}, 30 * (1200 - ARCH), "cylinder"],
  ["its far side", plate, TOP, roller(40), { flip: true }, 30 * (1200 + ARCH), "cylinder"],
  ["a cylinder that it crosses", plate, TOP, roller(-12), FOLLOW, 30 * (ARCH - 22 * 40), "cylinder"],
  ["a ball that it crosses", plate, TOP, ball(-38), FOLLOW, dome() - 48 * 1200, "sphere"],
  ["a ball above it", plate, TOP, ball(65), FOLLOW, 55 * 1200 - dome(), "sphere"],
  ["a cylinder, where it is slanted", ramp, [20, 5, 15], roller(0), FOLLOW, 30 * (ARCH - 600), "cylinder"],
  [
    "a wider hole beside its own",
    drilled,
    [10, 18, 5],
    [() => make.cylinder(4, 1, [10.5, 15, 30]), [10.5, 19, 30.5]],
    FOLLOW,
    -70 * PI,
    "cylinder",
  ],
])("puts a face onto %s", async (_case, solid, point, target, options, growth, surface) => {
  const result = await replace(solid(), point, target, options);
  // The volume under the ball is itself a numeric sum, so those cases are compared to one decimal
  // only.
  expect(result.growth).toBeCloseTo(growth, surface === "sphere" ? 1 : 2);
  expect(result.surface).toBe(surface);
  expect(result.keys.filter((key) => key.startsWith("z:"))).toEqual([]);
  expect(result.warnings).toEqual([]);
});

// The messages are matched as parts of the whole text. The roller at 40 is missed from the side
// wall because the normal at height 5 passes its axis at 35, more than the radius of 25.
it.each<[string, Vec3, Target, object]>([
  ["The replacing face is perpendicular to the face to replace", TOP, [plate, [0, 5, 5]], FOLLOW],
  ["The replacing face must be planar or cylindrical (it is sphere)", TOP, ball(65), {}],
  ["Only planar faces can be replaced", [10, 18, 5], level(15), {}],
  ["The face normal runs along the cylinder axis", TOP, [drilled, [10, 18, 5]], {}],
  ["The replacing cylinder does not lie in front of or behind the face", [0, 5, 5], roller(40), {}],
  ["The replacing face does not reach across the face along its normal", [0, 5, 5], ball(100), FOLLOW],
  [
    "The replacing face does not reach across the whole face",
    TOP,
    [() => make.ball(5, [20, 15, 30]), [20, 20, 30]],
    FOLLOW,
  ],
  ["Replace Face would remove the whole body", TOP, level(-5), {}],
])('answers "%s"', async (message, point, target, options) => {
  await expect(replace(drilled(), point, target, options)).rejects.toThrow(message);
});

it("refuses a face as its own target", async () => {
  const { face, grow } = editedPart(plate());
  await expect(grow("replaceFace", { faces: [face(...TOP)], target: face(...TOP) })).rejects.toThrow(
    "The replacing face cannot be one of the faces to replace",
  );
});
