// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { byMouse } from "../support/program/hands.ts";
import { Modeller } from "../support/program/modeller.ts";
import type { Position } from "../support/program/sketcher.ts";

const PATIENTLY = { timeout: 120_000 };
const degrees = (radians: number): number => (radians * 180) / Math.PI;
/** Where the lid, 12 thick, comes within 0.2 of a corner that lies so from its hinge. */
const nears = (x: number, z: number): number => degrees(Math.atan2(z, x) - Math.asin(6.2 / Math.hypot(x, z)));

/**
 * Draws a rectangle in the front view from its corner at x and z, if asked with a hole in it, and
 * extrudes it by 40 as the named step. Width and height are typed, with Tab between them, so the
 * mouse need not be exact.
 */
async function block(user: Modeller, step: string, [x, z]: Position, [width, height]: Position, hole?: Position) {
  const { sketch } = user;
  await user.lookFrom("front");
  await sketch.tool("r");
  await sketch.click([x, z]);
  // The corner itself may lie under the tool's card; the typed sizes take only its direction.
  await sketch.hover([x + width / 2, z + height / 2]);
  await sketch.press(...String(width).split(""), "Tab");
  await sketch.type(String(height));
  if (hole) {
    await sketch.tool("c");
    await sketch.click(hole);
    await sketch.type("6");
  }
  await sketch.finish();
  // Picks the profile at its middle, which must lie clear of the hole: for the lid that is x = 18,
  // with the hole at -16.
  await user.click([x + width / 2, 0, z + height / 2]);
  await user.press("e");
  await user.enter("Extrude distance", 40);
  await user.finish(step);
}

it("hinges a lid, finds its limits, plays it and shows where it collides", { timeout: 1_200_000 }, async () => {
  let user = await Modeller.inNewProject();
  const { page } = user;
  // Reads `user` at each call, because it is replaced when the project is reopened; `page` stays
  // that of the first window.
  const angle = async () =>
    Number(await user.page.getByRole("textbox", { name: "Revolute 1 turn value" }).inputValue());
  const seesAngle = (value: number) => expect.poll(angle, PATIENTLY).toBeCloseTo(value, 2);
  await block(user, "Extrude 1", [0, -30], [60, 30]);
  // The lid fills z from 4 to 16, which leaves a gap of 4 above the block. Its hole at z = 10 lies
  // on the midline, and so 6 from either face.
  await block(user, "Extrude 2", [-24, 4], [84, 12], [-16, 10]);
  await user.lookFrom("iso");

  await user.run("Joint");
  // The lid's sketch is still shown, over the rim of its hole.
  await user.click([-13, 0, 10], [30, 0, -15]);
  await user.press("Enter");
  await user.lookFrom("front");
  const radius = 0.85 * 34;
  // A point on a circle of 28.9 about the hinge, halfway into the depth of 40, at the given turn
  // in degrees.
  const onRing = (turn: number): Vec3 => [
    -16 + radius * Math.cos((turn * Math.PI) / 180),
    20,
    10 + radius * Math.sin((turn * Math.PI) / 180),
  ];
  // Let go at 44, the lid is expected to settle at 45.
  await user.drag(onRing(0), onRing(20), onRing(44));
  await seesAngle(45);
  await page.getByRole("textbox", { name: "Pose name" }).fill("Open");
  await user.button("Save pose").click();

  await user.run("Find Joint Limits");
  const limits = await page.getByText(/^Limits .* … /u).innerText();
  // The block's lower left corner lies 16 right of the hinge and 40 below it. It is met at -68.20
  // - 8.27 = -76.47°, that is 283.53° the other way round. The precision of 0.8 allows about
  // 0.08°.
  expect(Number(/([\d.]+)°$/u.exec(limits)?.[1])).toBeCloseTo(360 + nears(16, -40), 0.8);
  await user.button(/Apply the proposed limits/u).click();
  await user.run("Motion Study");
  await page.getByRole("slider", { name: "Motion time" }).press("End");
  await byMouse(page).fill(page.getByRole("textbox", { name: "Revolute 1 turn value" }), "30");
  await user.press("Enter");
  await user.run("Record Motion Key");
  await user.button(/Motion to start/u).click();
  await seesAngle(0);
  await user.button(/Play motion/u).click();
  // The turn may run either way, so only its size is compared.
  await expect.poll(async () => Math.abs(await angle()), PATIENTLY).toBeGreaterThan(10);
  await user.button(/Pause motion/u).click();
  await user.button(/Check clearance over motion/u).click();
  await page.getByText(/^Clear over .*proven/u).waitFor();

  await user.button("Close the motion bar").click();
  await user.button("Rest").click();
  // Stands in the lid's way: its corner at x = -6, z = 30 is 10 right of the hinge and 20 above
  // it, which the lid nears at 47.34°.
  await block(user, "Extrude 3", [-26, 30], [20, 10]);
  await user.lookFrom("iso");
  await user.run("Check Clearance over Motion");
  await user.choose("Check over", "Study Motion 1");
  await user.button(/Check clearance over motion/u).click();
  await user.button(/Show the colliding pose/u).click();
  // The time of a collision is found to 0.005 s, in which the lid turns by less than a degree.
  await expect.poll(async () => Math.abs((await angle()) - nears(10, 20) - 0.5), PATIENTLY).toBeLessThanOrEqual(0.5);
  // Applying the pose makes this turn the new zero, so the angles stored before are expected less
  // by `rest` from here on.
  const rest = await angle();
  await user.button("Apply Pose").click();
  await user.step("Move/Rotate 1").waitFor();
  await user.rest();
  await seesAngle(0);
  const before = await user.save();
  let undone = 0;
  // Counts the undos until none is left, as the number of changes behind the steps is not known
  // here. The same number of redos must restore the saved steps, although a save lies between.
  for (; await user.button("Undo").isEnabled(); undone += 1) await user.press("Control+Z");
  expect(await user.save()).toEqual([]);
  for (let step = 0; step < undone; step += 1) await user.press("Control+Shift+Z");
  expect(await user.save()).toEqual(before);
  user = await user.reopen();
  await user.run("Joints");
  await user.button("Open Show").click();
  // With `rest` between about 47.3 and 48.3, the pose saved at 45 now reads between -2.3 and -3.3.
  await seesAngle(45 - rest);
  await user.run("Motion Study");
  await user.page.getByRole("slider", { name: "Motion time" }).press("End");
  await seesAngle(30 - rest);
});
