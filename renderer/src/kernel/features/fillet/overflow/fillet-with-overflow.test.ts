import { expect, it } from "vitest";

import { blendBlock, box, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { unmerged } from "#test/support/kernel/edited-part.ts";

const plate: MakeSolid = (make) => make.box([20, 30, 1]);
const disc: MakeSolid = (make) => make.cylinder(10, 1);
const rod: MakeSolid = (make) => make.cylinder(10, 20);

/** With a bevel, 1 wide, beside its right face. */
const bevelled: MakeSolid = (make) => {
  const outline = [
    [0, 0],
    [20, 0],
    [20, 9],
    [19, 10],
    [0, 10],
  ] as const;
  return make.prism(outline, 20);
};

/** The same, with the face beyond the bevel in two. */
const divided: MakeSolid = (make) => unmerged("fuse", bevelled(make), make.box([19, 5, 10], [0, 5, 0]));

// The ball touches the top and passes through the lower edge.
const CLIFF = 2 * Math.sqrt(3) - (Math.sqrt(3) / 2 + (2 * Math.PI) / 3);

it.each<[string, MakeSolid, string, BlendFields, removed: number]>([
  ["ends exactly at its far side", plate, "front|top", { kind: "fillet" }, 20 * CLIFF],
  ["does so when it is told to", plate, "front|top", { kind: "fillet", overflow: "cliff" }, 20 * CLIFF],
  ["is cut off there", plate, "front|top", { kind: "fillet", overflow: "notch" }, 20 * (CLIFF + 2 - Math.sqrt(3))],
  ["runs on the face beyond", bevelled, "right|round", { kind: "fillet", radius: 4 }, 20 * (roundedOff(4) - 0.5)],
  ["needs no way out when it fits", box, "front|top", { kind: "fillet", overflow: "notch" }, 20 * roundedOff(2)],
])("a fillet %s", async (_case, make, edge, fields, removed) => {
  const result = await blendBlock(make, [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 5);
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual(["f:round:0"]);
});

it("a fillet runs on over a bevel with more than four sides", { timeout: 60_000 }, async () => {
  const result = await blendBlock(divided, ["right|round"], { kind: "fillet", radius: 4, overflow: "smooth" });
  expect(result.removed).toBeCloseTo(20 * (roundedOff(4) - 0.5), 5);
});

it.each(["round#2|top", "round#1|round#2"])(
  "a fillet runs on over a bevel round a rod, from %s",
  { timeout: 60_000 },
  async (edge) => {
    const { body, removed } = await blendBlock(rod, ["round|top"], { kind: "chamfer", distance: 1 });
    const blend = { kind: "fillet", radius: 5, overflow: "smooth" } as const;
    const [onBevel, onRod] = [
      await blendBlock(() => body.shape, [edge], blend),
      await blendBlock(rod, ["round|top"], blend),
    ];
    expect(onBevel.removed + removed).toBeCloseTo(onRod.removed, 4);
  },
);

it("a fillet leans a round face as well", async () => {
  const result = await blendBlock(disc, ["round|top"], { kind: "fillet", overflow: "cliff" });
  expect(result.areaOf("bottom")).toBeCloseTo(100 * Math.PI, 5);
  expect(result.keys).toEqual(["bottom", "f:round:0", "top"]);
});

it.each<[string, MakeSolid, readonly string[], BlendFields, message: string]>([
  [
    "a fillet wider than both faces",
    (make) => make.box([3, 20, 3]),
    ["front|right", "right|top"],
    { kind: "fillet", radius: 4, overflow: "notch" },
    "Fillet failed: the fillet is wider than both faces of an edge (no overflow mode applies); try a smaller radius",
  ],
  [
    "a way out that leads nowhere",
    plate,
    ["front|top"],
    { kind: "fillet", overflow: "smooth" },
    "Fillet failed: the fillet runs over a face and no overflow fits (Smooth: the face the fillet runs over cannot be removed (its neighbours do not meet))",
  ],
])("refuses %s", async (_case, make, edges, fields, message) => {
  await expect(blendBlock(make, edges, fields)).rejects.toThrow(message);
});
