/*
 * Runs the primitive tool against a real model: it starts from selections, clicks, chooses and
 * types, then checks either the proposed step or the volumes and faces after committing. `free`
 * starts with nothing selected and `onTop` with the top of the plate. Tests share both, which
 * works because each action returns another tool and leaves the earlier one usable.
 */
import { expect, it } from "vitest";

import { vecDistance, vecDot } from "#foundation/basics/math/vec3.ts";
import { PRIMITIVE_SHAPE_LABELS } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { faceOf, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";

/**
 * The plate has a volume of 16,000. The grain is only 0.2 mm wide, so a quarter of its face, 0.05,
 * falls below the smallest base radius and tests the clamping.
 */
const model = await showModel(
  blockStep("plate", [0, 0, 0], [40, 20, 20]),
  blockStep("grain", [50, 0, 0], [50.2, 0.2, 0.2]),
  primitiveStep("pin", "cylinder", { center: [80, 0, 0], radius: 5, height: 10 }),
);
const VOLUME = model.result.bodies.reduce((sum, { volume }) => sum + volume, 0);
const top = faceOf("plate", "top");
const slanted = { kind: "datum", featureId: "slanted" } as const;
const free = startTool(model, "primitive");
/**
 * The curved side of the pin comes first in the selection and has to be passed over in favour of
 * the plate.
 */
const onTop = startTool(model, "primitive", faceOf("pin", "side"), top);

it("stands at the origin as a new body, or joins the selected face in a size that fits it", async () => {
  // The first four keys are skipped; the others must come in exactly this order.
  expect(
    Object.keys(free.step ?? {})
      .slice(4)
      .join(" "),
  ).toBe("shape plane center width depth height operation");
  expect((await free.commit()).body("made").volume).toBeCloseTo(8000);
  expect(onTop.step).toMatchObject({ center: [20, 10, 20], width: 10 });
  // The face is 40 by 20, so the radius is 5 and the height 10: the cylinder adds 250π.
  expect((await onTop.choose("Shape", "Cylinder").commit()).body("plate").volume).toBeCloseTo(16_000 + 250 * Math.PI);
});

it("stands on the construction plane that was just made, which is selected as a step", () => {
  expect(startTool(model, "primitive", { kind: "feature", featureId: "slanted" }).step).toMatchObject({
    plane: { featureId: "slanted" },
  });
});

it("cuts into the face, unless the user chose the side", async () => {
  // The proposed box is 10 mm wide and takes 1,000 out of 16,000, which shows that it went into
  // the face.
  expect((await onTop.choose("Operation", "Cut").commit()).body("plate").volume).toBeCloseTo(15_000);
  expect(onTop.choose("Side", "Outward").choose("Operation", "Cut").step).not.toHaveProperty("flip");
});

it("moves to what is clicked, and proposes an operation until one is chosen", () => {
  // The click is near the corner, not on it, yet the centre is expected at the corner itself.
  const corner = free.click({ ...top, point: [38, 19, 20] });
  expect(corner.step).toMatchObject({ center: [40, 20, 20], operation: "join", targetBodyId: "body:plate" });
  expect(corner.click(slanted).step).toMatchObject({ plane: { featureId: "slanted" }, operation: "new" });
  const cut = corner.choose("Operation", "Cut");
  expect(cut.click(faceOf("pin", "top")).step).toMatchObject({
    operation: "cut",
    targetBodyId: "body:pin",
    flip: true,
  });
  // The plane has no body beneath it, so the chosen cut keeps its target, but the flip that came
  // with a face is gone.
  expect(cut.click(slanted).step).toMatchObject({ operation: "cut", targetBodyId: "body:plate" });
  expect(cut.click(slanted).step).not.toHaveProperty("flip");
  // A curved face cannot carry the shape, so the very same tool comes back.
  expect(cut.click(faceOf("pin", "side"))).toBe(cut);
});

it.each(["grain", "plate"].flatMap((id) => Object.values(PRIMITIVE_SHAPE_LABELS).map((shape) => [id, shape] as const)))(
  "builds on a face of the %s a %s that is sound as proposed",
  async (id, shape) => {
    const tool = startTool(model, "primitive", faceOf(id, "top"));
    const { result } = await tool.choose("Shape", shape).commit();
    expect(result.bodies.reduce((sum, { volume }) => sum + volume, 0)).toBeGreaterThan(VOLUME);
    // Going through another shape and back must lose nothing, since the radius survives both
    // changes.
    expect(tool.choose("Shape", shape).choose("Shape", "Box").step).toEqual(tool.step);
  },
);

it("has the arrows of a box on the faces that they move, also below a slanted plane", async () => {
  const tool = free.click(slanted).choose("Side", "Below").type("Width", 7).type("Depth", 11).type("Height", 3);
  const { faces } = (await tool.commit()).body("made");
  const arrows = tool.handles.filter((handle) => handle.kind === "linear");
  expect(arrows).toHaveLength(3);
  for (const { base, dir } of arrows) {
    // Finds the face that looks the way the arrow points. On a box the arrow has to start at the
    // centre of that face.
    const face = faces.find(({ normal }) => normal && vecDot(normal, dir) > 0.999);
    expect(face && vecDistance(base, face.centroid)).toBeCloseTo(0);
  }
});

it("stacks boxes of the same sixteenths of an inch without a step between them", async () => {
  const strip = await showModel(blockStep("strip", [0, 0, 0], [30.1625, 11.1125, 5]));
  // A sixteenth of an inch is 1.5875 mm, so these are 19 and 7 of them. Coarser rounding would
  // leave a ledge and more than six faces.
  const tool = startTool(strip, "primitive", faceOf("strip", "top")).type("Width", 30.1625).type("Depth", 11.1125);
  expect((await tool.commit()).body("strip").faces).toHaveLength(6);
});

it("lets only the top of a cone shrink to nothing", () => {
  // The typed -2 ends at 0, while a height of 0 is raised to 0.1.
  const cone = free.choose("Shape", "Cone").type("Top radius", -2).type("Height", 0);
  expect(cone.step).toMatchObject({ radius: 10, radius2: 0, height: 0.1 });
});
