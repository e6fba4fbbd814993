// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { stepOf } from "../support/kernel/growing-model.ts";
import { blockStep, primitiveStep } from "../support/kernel/shown-model.ts";
import { byMouse } from "../support/program/hands.ts";
import { Modeller } from "../support/program/modeller.ts";
import { near } from "../support/values/near.ts";

/**
 * Stands on z = 0 at y = -20. The boss, 24 high, thus rises 14 above the plate's top at z = 10,
 * and the hole, 10 high, goes right through.
 */
const round = (name: string, x: number, radius: number, height: number, operation: "join" | "cut") =>
  primitiveStep(name, "cylinder", { center: [x, -20, 0], radius, height, operation, targetBodyId: "body:Plate" });

/**
 * Turns the ramp by 30° about its front upper edge, at y = 30 and z = 0, and lifts it by 10.
 * onRamp repeats this sum, so the two must change together.
 */
const TILT = { dx: 0, dy: 0, dz: 10, rx: 30, ry: 0, rz: 0, pivot: [0, 30, 0], copy: false };

/** A plate with a boss and a hole for M8, and behind it a ramp of 30°. */
const START = [
  blockStep("Plate", [-50, -30, 0], [50, 10, 10]),
  round("Boss", -40, 4, 24, "join"),
  round("Hole", -20, 3.4, 10, "cut"),
  blockStep("Ramp", [-50, 30, -5], [50, 80, 0]),
  stepOf("transform", "Tilt", { bodyId: "body:Ramp", ...TILT }),
];
/**
 * On the boss's side: 2.8 off its axis in x and in y is 3.96, near the radius of 4, and z = 18
 * lies between plate and top.
 */
const ON_BOSS: Vec3 = [-37.2, -22.8, 18];
/**
 * A point of the tilted top face, `up` measured along the slope. With x = 42 and up = 8 it is [42,
 * 36.93, 14].
 */
const onRamp = (x: number, up: number): Vec3 => [x, 30 + up * Math.cos(Math.PI / 6), 10 + up / 2];

const POCKETS = [
  ["Heat-Set Insert Pocket", "Insert Pocket 1", -38],
  ["Magnet Pocket", "Magnet Pocket 1", -22],
  ["Nut Trap", "Nut Trap 1", 28],
  ["Screw Pocket", "Screw Pocket 1", 42],
] as const;

/** In an order in which none covers the place of a later one. */
const GENERATORS = [
  ["Knob", "Knob 1", onRamp(42, 8)],
  ["Print-in-Place Hinge", "Hinge 1", onRamp(15, 8)],
  ["Living Hinge", "Living Hinge 1", onRamp(40, 30)],
  ["Snap-Fit", "Snap-Fit 1", onRamp(-45, 4)],
  ["Cable Grommet", "Grommet 1", onRamp(-10, 5)],
  ["Spur Gear", "Gear 1", onRamp(-30, 8)],
] as const;

/** The step, a row of its card, what is typed there, and the field that is to hold it. */
const EDITS = [
  ["Gear 2", "Face width", 4, "faceWidth"],
  ["Grommet 1", "Cable Ø", 4, "cableDiameter"],
  ["Snap-Fit 1", "Arm length", 12, "length"],
  ["Living Hinge 1", "Width", 20, "width"],
  ["Hinge 1", "Knuckles", 3, "knuckles"],
  ["Knob 1", "Grips", 8, "count"],
  ["Nut Trap 1", "Depth", 4, "depth"],
] as const;

/** After the trap, whose name begins alike. */
const NUT = "Nut 2";

/**
 * Needs the plate's boss and hole as START makes them. The nut comes from the library, is set down
 * on the plate and only then screwed onto the boss, which must already carry Thread 1.
 */
async function threadAndScrewOn(user: Modeller): Promise<void> {
  await user.click(ON_BOSS);
  await user.run("Thread");
  await user.finish("Thread 1");
  // On the wall of the hole, 2.4 off its axis both ways (3.39 of 3.4) and 1.5 below the plate's
  // top.
  await user.click([-22.4, -17.6, 8.5]);
  await user.run("Thread");
  await user.choose("Thread geometry", "Cosmetic");
  await user.choose("Thread length", "Length");
  await user.finish("Thread 2");
  await editCard(user, "Thread 2", "Thread length", 7);

  await user.run("Part Library");
  await user.choose("Hex nut size", "M8");
  await user.button("Insert hex nut").click();
  await user.choose("Thread", "Modelled");
  await user.click([-30, 0, 10]);
  await user.finish(NUT);
  await user.button("Close Part Library").click();

  await user.select(NUT);
  await user.run("Screw On");
  await user.click(ON_BOSS);
  // The arrow stands beside the boss, as deep as the nut has gone.
  await user.drag([-40, -32.5, 12], [-40, -32.5, 10.5], [-40, -32.5, 9]);
  await user.finish("Screw On 1");
}

/**
 * Unfolds the step's card, types the value, confirms it and folds the card again. The row is
 * sought by its label among the cards of all steps, not just this one, so a card left open could
 * answer to a label meant for another.
 */
async function editCard(user: Modeller, step: string, label: string, value: number): Promise<void> {
  const fold = user.step(step).locator("svg").first();
  await fold.click();
  await byMouse(user.page).fill(user.page.locator(".kor-step").getByLabel(label, { exact: true }), String(value));
  await user.press("Enter");
  await fold.click();
}

it("threads a plate, fits it out from the library, and keeps it all", { timeout: 1_800_000 }, async () => {
  const user = await Modeller.inProjectOf(START);
  await user.item("Ramp").waitFor();
  await user.lookFrom("iso");
  // Taken before any command runs; the undoing further down has to come back to exactly these
  // volumes.
  const plain = await user.volumes("Plate", "Ramp");

  for (const [command, step, x] of POCKETS) {
    // A bare spot of the plate's top, away from the pockets, which all lie at y = 0.
    await user.click([10, -24, 10]);
    await user.run(command);
    await user.click([x, 0, 10]);
    await user.finish(step);
  }
  for (const [command, step, place] of GENERATORS) {
    await user.run(command);
    await user.click(place);
    await user.finish(step);
  }
  // The mating gear is made for the selected gear, so Gear 1 has to be picked first.
  await user.select("Gear 1");
  await user.run("Add Mating Gear");
  await user.finish("Gear 2");
  for (const [step, label, value] of EDITS) await editCard(user, step, label, value);
  // Last, since each later step would rebuild and draw the threads again.
  await threadAndScrewOn(user);

  const saved = await user.save();
  const stored = (step: string) => saved.find(({ name }) => name === step);
  // Looks in the saved steps, so a value that was merely shown in its row would not pass.
  for (const [step, , value, field] of EDITS) expect(stored(step)).toHaveProperty(field, value);
  for (const [, step, place] of GENERATORS) {
    const center = near(place, 0);
    expect(stored(step)).toMatchObject({ plane: { face: { bodyId: "body:Ramp" } }, center });
  }
  expect(stored("Thread 2")).toHaveProperty("length.length", 7);
  // A precision of 0 allows a difference of up to 0.5, here 9.3 to 10.3, as the arrow is dragged
  // by hand.
  expect(stored("Screw On 1")).toMatchObject({ advance: expect.closeTo(9.8, 0) });

  const BODIES = ["Plate", "Ramp", NUT, "Gear 2"];
  const made = await user.volumes(...BODIES);
  expect(made[0]).toBeLessThan((plain[0] ?? 0) - 300);
  // One undo for each added step, one for each of the EDITS, and one more for the length typed
  // into Thread 2. If every finished command is stored as one step, that is 15 + 7 + 1 = 23.
  const changes = saved.length - START.length + EDITS.length + 1;
  for (let count = 0; count < changes; count += 1) await user.page.keyboard.press("Control+Z");
  // The first pocket was added first, so its row is the last to go and marks the end of the
  // undoing.
  await user.step(POCKETS[0][1]).waitFor({ state: "detached" });
  expect(await user.volumes("Plate", "Ramp")).toEqual(plain);
  for (let count = 0; count < changes; count += 1) await user.page.keyboard.press("Control+Shift+Z");
  await user.rest();

  const reopened = await user.reopen();
  // Exact equality: the bodies of the reopened file must have the very volumes they had before.
  expect(await reopened.volumes(...BODIES)).toEqual(made);
  await reopened.step("Gear 1").locator("svg").first().click();
  await reopened.page.getByText("With Gear 2: centre distance 45 mm (placed 45), ratio 2").waitFor();
});
