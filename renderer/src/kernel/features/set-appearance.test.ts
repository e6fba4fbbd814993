/*
 * Evaluates small models in one shared kernel session and checks which colours the body and its
 * faces end up with. A plain block is built once at load to obtain references to its top and one
 * side, and each test adds paint steps and cuts to the same block steps. The cases cover setting
 * and clearing styles, faces divided by a later cut, bodies made by mirroring, placing or scaling,
 * and a colour that must stay on its own half.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SetAppearanceFeature } from "#foundation/model/feature-kinds/document/appearance.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { blockStep, primitiveStep } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const session = await openKernelSession();
const block = [sketchStep("square", rectangle([0, 0], 20, 20)), extrudeStep("block", "square")];
const result = await session.evaluate(block);
/**
 * Either may be undefined as far as the types go, hence the checks at the start of the tests that
 * use them.
 */
const [top, side] = ["block:end:0", "block:side:0:line1"].map((key) => faceRef(result, "body:block", key));

/**
 * Without faces the property is left out altogether, which makes the step clear earlier face
 * styles.
 */
const paint = (id: string, color: string, faces?: SetAppearanceFeature["faces"]): SetAppearanceFeature => ({
  id,
  name: "Paint",
  kind: "setAppearance",
  suppressed: false,
  bodyId: "body:block",
  color,
  ...(faces && { faces }),
});

/**
 * Spans x = 8 to 12 and runs past the block at both ends in y, so the top falls into two parts, 0
 * to 8 and 12 to 20.
 */
const groove = primitiveStep("groove", "box", {
  targetBodyId: "body:block",
  center: [10, 10, -5],
  width: 4,
  depth: 60,
  height: 100,
  operation: "cut",
});

it("colours the body and styles its faces, until the next step clears them", async () => {
  if (!top || !side) throw new Error("The block lacks faces");
  // Neither the key nor the area fits a face of the block, so the reference can't be resolved.
  const gone = { ...side, key: "gone:side:0:x", signature: { ...side.signature, area: 1 } };
  const styled = paint("styled", "#112233", [
    { face: top, color: "#445566" },
    { face: side, material: "steel" },
    { face: gone, color: "#000000" },
  ]);
  const first = await session.evaluate([...block, styled]);
  expect(first.bodies).toMatchObject([
    { color: "#112233", faceStyles: { [top.key]: { color: "#445566" }, [side.key]: { material: "steel" } } },
  ]);
  // A lost face costs only a warning: the other two styles above are still applied.
  expect(first.warnings).toEqual({ styled: "1 face keeps the body appearance: the face is gone" });

  const second = await session.evaluate([...block, styled, paint("plain", "#FFFFFF")]);
  expect(second.bodies[0]?.color).toBe("#FFFFFF");
  expect(second.bodies[0]?.faceStyles).toBeUndefined();
});

it("keeps the colour of a face that a later step divides, also when one part gets a colour of its own", async () => {
  if (!top) throw new Error("The block lacks its top");
  // The paint comes before the groove, so the style is given to the whole top and has to pass to
  // both parts.
  const steps = [...block, paint("gold", "#112233", [{ face: top, color: "#CCAA00" }]), groove];
  const divided = await session.evaluate(steps);
  const [left, right] = [`${top.key}#1`, `${top.key}#2`];
  expect(divided.bodies[0]?.faceStyles).toEqual({ [left]: { color: "#CCAA00" }, [right]: { color: "#CCAA00" } });

  const blue = { face: faceRef(divided, "body:block", left), color: "#0000FF" };
  // Here the paint follows the groove, where the top's old key stands for both parts. The left one
  // also has a style under its own key, and that one has to win.
  const painted = await session.evaluate([...steps, paint("blue", "#112233", [{ face: top, color: "#CCAA00" }, blue])]);
  expect(painted.bodies[0]?.faceStyles).toEqual({ [left]: { color: "#0000FF" }, [right]: { color: "#CCAA00" } });
});

const onYZ = { kind: "plane", plane: "YZ", offset: 0 } as const;

/** The blue part of the top lies at x = 4, the golden one at x = 16. */
it.each<[what: string, step: FeatureRecord, bodyId: string, blue: number, gold: number]>([
  [
    "a mirror image",
    stepOf("mirror", "made", { bodyIds: ["body:block"], plane: onYZ, keepOriginal: true }),
    "body:made:0",
    -4,
    -16,
  ],
  [
    "a body that is mirrored in place",
    stepOf("mirror", "made", { bodyIds: ["body:block"], plane: onYZ, keepOriginal: false }),
    "body:block",
    -4,
    -16,
  ],
  [
    "an instance",
    stepOf("componentInstance", "made", {
      source: { kind: "bodies", bodyIds: ["body:block"] },
      placements: [{ translate: [50, 0, 0], rotate: { axis: [0, 0, 1], angle: 180 } }],
    }),
    "body:made:0",
    46,
    34,
  ],
  [
    "a larger copy",
    stepOf("scale", "made", { bodyIds: ["body:block"], factor: 2, center: [0, 0, 0], copy: true }),
    "body:made:0",
    8,
    32,
  ],
])("keeps the colours of faces on %s", async (_, step, bodyId, blue, gold) => {
  if (!top) throw new Error("The block lacks its top");
  const divided = await session.evaluate([...block, groove]);
  const left = faceRef(divided, "body:block", `${top.key}#1`);
  const colours = paint("colours", "#112233", [
    { face: top, color: "#CCAA00" },
    { face: left, color: "#0000FF" },
  ]);
  const { bodies } = await session.evaluate([...block, groove, colours, step]);
  const body = bodies.find(({ id }) => id === bodyId);
  // Pairs each colour with the rounded x of its face and drops faces without a colour. If two
  // faces shared a colour, the later one would win in the object built below.
  const painted = body?.faces.flatMap(({ key, centroid }) => {
    const color = body.faceStyles?.[key]?.color;
    return color === undefined ? [] : [[color, Math.round(centroid[0])]];
  });
  // Mirroring negates 4 and 16; the half turn and the shift by 50 give 50 - 4 = 46 and 50 - 16 =
  // 34; doubling gives 8 and 32.
  expect(Object.fromEntries(painted ?? [])).toEqual({ "#0000FF": blue, "#CCAA00": gold });
});

it("keeps the colour on its half of a face when a hole is drilled into the other", async () => {
  const cut = { targetBodyId: "body:block", operation: "cut" } as const;
  // The slot runs along x between y = 8 and 12 and is open at the top, which leaves a front and a
  // back half at z = 10.
  const halved = [...block, blockStep("slot", [-1, 8, 5], [21, 12, 11], cut)];
  // Finds the back half by its position, as its key may differ between the two evaluations.
  const backOf = ({ bodies }: Awaited<ReturnType<typeof session.evaluate>>) =>
    bodies[0]?.faces.find(({ centroid: [, y, z] }) => y > 12 && z === 10)?.key ?? "";
  const before = await session.evaluate(halved);
  const red = paint("red", "#112233", [{ face: faceRef(before, "body:block", backOf(before)), color: "#FF0000" }]);
  // Covers y = 2 to 6, so it lies wholly in the front half and doesn't touch the red one.
  const hole = primitiveStep("hole", "cylinder", { ...cut, center: [5, 4, 0], radius: 2, height: 10 });
  const after = await session.evaluate([...halved, red, hole]);
  // An exact match, so the front half must not pick up the red either.
  expect(after.bodies[0]?.faceStyles).toEqual({ [backOf(after)]: { color: "#FF0000" } });
});
