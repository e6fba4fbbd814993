/*
 * Drives the emboss tool by clicks and typed values and checks the volumes and step fields that
 * result. The bodies are built before the sketches, because one sketch lies on the plate's top
 * face.
 */
import { expect, it } from "vitest";

import { faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const bodies = await showModel(
  blockStep("plate", [30, 0, 0], [70, 20, 10]),
  primitiveStep("pin", "cylinder", { radius: 10, height: 20 }),
  primitiveStep("ball", "sphere", { center: [0, 50, 0], radius: 5 }),
);
const model = await bodies.with(
  sketchStep("dots", circles([40, 10, 2], [60, 10, 3]), { kind: "face", face: bodies.face("plate", "plate:top") }),
  sketchStep("label", rectangle([-3, 5], 6, 4), { kind: "plane", plane: "XZ", offset: 15 }),
  sketchStep("above", circles([50, 10, 1]), onXY(30)),
);
const whole = (featureId: string) => ({ kind: "sketchProfile", featureId }) as const;

it("raises all regions of a whole sketch on the sketch's own face, or engraves one of them", async () => {
  const tool = startTool(model, "emboss", whole("dots"), faceOf("ball", "surface"));
  // The ball's face is not accepted, so the sketch's own face is used. At the default depth of 1
  // the circles add 4π + 9π.
  expect((await tool.commit()).body("plate").volume).toBeCloseTo(8000 + 13 * Math.PI);
  // The areas are about 12.6 and 28.3, so this finds the circle of radius 2.
  const small = model.result.sketches[0]?.profiles.find(({ area }) => area < 15);
  const engraved = tool
    .click({ ...whole("dots"), regionKey: small?.key ?? "" })
    .type("Emboss height", 2)
    .choose("Emboss or engrave", "Engrave");
  expect((await engraved.commit()).body("plate").volume).toBeCloseTo(8000 - 8 * Math.PI);
  expect(engraved.click(whole("dots")).step?.["profile"]).toStrictEqual({ kind: "sketch", featureId: "dots" });
});

it("waits for a face, and wraps around a cylinder", async () => {
  expect(refusal(model, "emboss", faceOf("pin", "side"))).toBe("Select the sketch profiles to emboss, then a face.");
  const waiting = startTool(model, "emboss", { kind: "feature", featureId: "label" });
  expect(waiting.step).toBeNull();
  expect(waiting.click(faceOf("ball", "surface"))).toBe(waiting);
  const wrapped = waiting.click(faceOf("pin", "side")).type("Around axis", 190).type("Along axis", 3);
  // 190° is the same turn as −170°.
  expect(wrapped.step).toMatchObject({ rotation: -170, shift: 3 });
  // The 6 by 4 label keeps its area of 24 on the radius of 10; raised by 1, its mean radius is
  // 10.5, hence the factor 1.05.
  expect((await wrapped.commit()).body("pin").volume).toBeCloseTo(2000 * Math.PI + 24 * 1.05, 1);
  const flat = wrapped.click(whole("above")).click(faceOf("plate", "top")).type("Rotation", 360);
  // The first four keys are id, name, suppressed and kind. A full turn counts as none, and a
  // planar face takes no shift.
  expect(Object.keys(flat.step ?? {}).slice(4)).toEqual(["profile", "face", "depth"]);
});

it.each([
  [0.01, 0.05],
  [-0.02, -0.05],
  [-1.234, -1.234],
])("takes a depth of %d as %d", (typed, depth) => {
  expect(startTool(model, "emboss", whole("dots")).type("Emboss height", typed).step).toMatchObject({ depth });
});
