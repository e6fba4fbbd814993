/*
 * Takes an enclosure through the exploded view: steps are generated, the paths checked, the lid's
 * distance dragged in the view and the whole played. The distance field is what the test reads
 * after each action, so a cancelled drag, undo, redo and reopening are all judged by the same
 * number.
 */
import { expect, it } from "vitest";

import { enclosure, enclosureParts } from "../support/kernel/enclosure.ts";
import { Modeller } from "../support/program/modeller.ts";

const PATIENTLY = { timeout: 120_000 };

it("takes a case apart, proves that it comes apart, and plays it", { timeout: 600_000 }, async () => {
  const shot = process.env["SHOTS"];
  // Replaced when the project is reopened. The helpers below read the variable at each call, so
  // they go on with the new window.
  let user = await Modeller.inProjectOf(enclosure(), {}, enclosureParts);
  // Takes pictures only when SHOTS names a folder; otherwise it does nothing.
  const snap = async (name: string) => shot && (await user.page.screenshot({ path: `${shot}/${name}.png` }));
  await user.lookFrom("iso");
  await user.run("Exploded View");
  await snap("1-open");
  await user.button("Generate steps").click();
  const lid = user.button(/^Show step 2: Lid/u);
  await lid.waitFor();
  await snap("2-generated");
  await user.button("Check paths").click();
  await user.page.getByText("Every part leaves freely").waitFor();
  await lid.click();
  await user.rest();
  await snap("3-selected");
  const distance = async () => Number(await user.page.getByRole("textbox", { name: "Distance of Lid" }).inputValue());
  const before = await distance();

  const knob = user.page.locator("[data-explode-knob]");
  // Measured once for both drags, which works because the cancelled one puts the knob back where
  // it was.
  const { x = 0, y = 0, width = 0, height = 0 } = (await knob.boundingBox()) ?? {};
  // Leaves the mouse button down, so that the caller can cancel the drag or let go.
  const drag = async () => {
    await user.page.mouse.move(x + width / 2, y + height / 2);
    await user.page.mouse.down();
    await user.page.mouse.move(x + width / 2, y + height / 2 - 40, { steps: 5 });
  };
  await drag();
  // Pressed before the button is released, so that the release has nothing left to apply.
  await user.press("Escape");
  await user.page.mouse.up();
  await user.rest();
  expect(await distance()).toBe(before);
  await drag();
  await snap("4-dragging");
  await user.page.mouse.up();
  await expect.poll(distance, PATIENTLY).toBeGreaterThan(before + 3);
  const dragged = await distance();
  await user.press("Control+Z");
  await expect.poll(distance, PATIENTLY).toBe(before);
  await user.press("Control+Shift+Z");
  await expect.poll(distance, PATIENTLY).toBe(dragged);

  // Back to the start first, so that playing has the whole way to go before "Exploded" appears.
  await user.button(/Explode to start/u).click();
  await user.button(/Play explode/u).click();
  await user.page.getByText("Exploded", { exact: true }).waitFor();
  await snap("5-played");
  user = await user.reopen();
  await user.run("Exploded View");
  await user.button(/^Show step 2: Lid/u).click();
  await expect.poll(distance, PATIENTLY).toBe(dragged);
  await snap("6-reopened");
});
