import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

const BODY = "body:block";
/** Half of the rod lies in the plate. Its seam, at the right, runs along an edge of the first and free of the second. */
const behind: MakeSolid = (make) => make.fuse(make.cylinder(4, 40), make.box([30, 10, 30], [-15, 0, 5]));
const toTheLeft: MakeSolid = (make) => make.fuse(make.cylinder(4, 40), make.box([10, 30, 30], [-10, -15, 5]));

it.each<BlendFields>([
  { kind: "fillet", radius: 0.8 },
  { kind: "chamfer", distance: 2 },
])("blends the edges of a rod that is half sunk in a plate, whichever way it is turned: $kind", async (fields) => {
  const rules = [{ kind: "concave", bodyId: BODY }] as const;
  const [one, other] = [
    await blendBlock(behind, [], { ...fields, rules }),
    await blendBlock(toTheLeft, [], { ...fields, rules }),
  ];
  expect(one.removed).toBeCloseTo(other.removed, 4);
  expect(one.removed).toBeLessThan(-5);
  expect(one.keys.filter((key) => key.startsWith("f:"))).toHaveLength(4);
});
