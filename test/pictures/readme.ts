/** Draws the pictures of the README anew: `npm run pictures`. */
import { readFileSync } from "node:fs";
import { test, vi } from "vitest";

import { Modeller } from "../support/program/modeller.ts";

// Each test loads an example and waits for the program to settle before each picture, which can
// take minutes.
vi.setConfig({ testTimeout: 900_000 });

/**
 * The path is relative, so this has to run from the root of the repository. The fixed window and
 * view give the pictures of both examples the same size and direction.
 */
async function openExample(name: string): Promise<Modeller> {
  const { features, ...fields } = JSON.parse(readFileSync(`examples/${name}.orvk`, "utf8"));
  const user = await Modeller.inProjectOf(features, {}, fields);
  await user.page.setViewportSize({ width: 1440, height: 900 });
  await user.lookFrom("iso");
  return user;
}

async function draw(user: Modeller, name: string): Promise<void> {
  // The pointer goes into the corner and the focus is dropped, so that no hover effect, focus ring
  // or text cursor gets into the picture.
  await user.page.mouse.move(0, 0);
  await user.page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
  await user.rest();
  await user.page.screenshot({ path: `docs/${name}.png` });
}

test("a part and its sketches", async () => {
  const user = await openExample("gearbox-cover");
  await draw(user, "korvath");
  await user.run("Printability");
  // Without waiting for this text the picture could show the panel before its results are there.
  await user.page.getByText(/^Up to date/u).waitFor();
  await draw(user, "printability");
  await user.run("Printability");
  await user.step("Bearing seats").first().click();
  // A sketch opens in the middle of what the panels leave of the view.
  await user.button("Toggle items panel").click();
  await user.button("Toggle history panel").click();
  await user.run("Edit Sketch");
  await user.page.getByText(/constrained$/u).waitFor();
  await draw(user, "sketch");
});

test("a mechanism that comes apart", async () => {
  const user = await openExample("mechanism");
  await user.run("Exploded View");
  await user.button("Generate steps").click();
  // This button appears once the steps exist, so the picture isn't taken before the parts have
  // moved.
  await user.button(/^Show step 1/u).waitFor();
  await draw(user, "exploded");
});
