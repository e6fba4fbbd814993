// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { resolve } from "node:path";
import { expect, it } from "vitest";

import { isInSight } from "../support/program/in-sight.ts";
import { createAppHome } from "../support/program/start-app.ts";

/**
 * Values of data-chrome, the attribute by which the check finds the parts. All of them have to be
 * on screen when the whole list is checked, since a missing one is reported too.
 */
const PARTS = [
  "assistant-column",
  "section",
  "view-controls",
  "floating",
  "mode-island",
  "dock",
  "explode",
  "bottom-left",
  "bottom-right",
];

/** Runs in the page: the pairs of parts that cover each other, and "… is missing" for those that aren't there. */
function coveredParts(names: readonly string[]): readonly string[] {
  // The function is sent to the page as text, so it can use its argument and the document but
  // nothing else from this module. The boxes are relative to the window, which makes them
  // comparable whatever panel they belong to.
  const parts = names.map((name) => ({
    name,
    box: document.querySelector(`[data-chrome="${name}"]`)?.getBoundingClientRect(),
  }));
  return parts.flatMap(({ name, box }, index) => {
    if (!box) return [`${name} is missing`];
    return parts
      .slice(index + 1)
      .filter(({ box: other }) => {
        // A part that isn't there is reported when its own turn comes, so it is only passed over
        // here. As each part is compared with those after it, a pair is named once.
        if (!other) return false;
        // The shared stretch runs from the larger left edge to the smaller right edge: 0 to 100
        // and 90 to 200 share 100 - 90 = 10. For boxes apart from each other the result is
        // negative.
        const width = Math.min(box.right, other.right) - Math.max(box.left, other.left);
        const height = Math.min(box.bottom, other.bottom) - Math.max(box.top, other.top);
        // Both have to overlap, or parts that merely stand above each other would count. Up to one
        // pixel is let through, which covers borders that touch and rounded positions.
        return width > 1 && height > 1;
      })
      .map((other) => `${name} and ${other.name}`);
  });
}

it("has room for all panels at once, and for its toolbars in a small window", async () => {
  const { page } = await createAppHome().start([resolve("examples/mechanism.orvk")]);
  await page.setViewportSize({ width: 1280, height: 720 });
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.waitForSelector("[data-kernel-status=ready]");
  // The exact name matters, as "Section" would otherwise also find buttons that have the word
  // within a longer name.
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  const command = async (name: string): Promise<void> => {
    await page.keyboard.press("Control+F");
    await page.getByLabel("Search commands").fill(name);
    await page.getByRole("option").getByText(name, { exact: true }).click();
  };
  for (const toggle of ["Section", "Measure", "Explode", "Assistant"]) await press(toggle);
  await command("Visualization…");
  await command("Motion Study");
  // Once the bodies are there, which takes a busy machine its time.
  const measuresNothing = async (): Promise<boolean> => {
    // Selects again at every try, because a selection made before the bodies had arrived wouldn't
    // contain them.
    await page.keyboard.press("Control+A");
    return page.getByText("Select something to measure.").isVisible();
  };
  await expect.poll(measuresNothing, { timeout: 90_000 }).toBe(false);
  // The dock is left out while the motion bar is open and comes back with the full list below,
  // once that bar is closed.
  const besideDock = PARTS.filter((name) => name !== "dock");
  // Polled, since the layout may still be settling after the last click. An empty list means that
  // every part named is there and that none covers another.
  await expect.poll(() => page.evaluate(coveredParts, [...besideDock, "motion"])).toEqual([]);

  await press("Close the motion bar");
  await page.setViewportSize({ width: 1440, height: 900 });
  await press("Toggle items panel");
  await press("Toggle history panel");
  await expect.poll(() => page.evaluate(coveredParts, PARTS)).toEqual([]);
  await page.setViewportSize({ width: 1100, height: 720 });
  await expect.poll(() => page.evaluate(coveredParts, ["tools-column", "floating", "dock"])).toEqual([]);

  // Beside Items and History there is room for one more.
  await press("Assistant");
  await page.setViewportSize({ width: 1440, height: 900 });
  await command("Joints");
  await page.getByRole("button", { name: "Close Joints", exact: true }).waitFor();
  const dock = page.locator("[data-chrome=dock]");
  // The height of the content less the height that shows: 700 in a dock of 650 would give 50. Zero
  // means that the panels fit without scrolling.
  await expect.poll(() => dock.evaluate((panels) => panels.scrollHeight - panels.clientHeight)).toBe(0);
  await command("Joints");

  await page.setViewportSize({ width: 1024, height: 700 });
  const sideBySide = ["tools-column", "floating", "mode-island", "dock"];
  await expect.poll(() => page.evaluate(coveredParts, sideBySide)).toEqual([]);
  await press("Workspaces: Project sidebar");
  await page.setViewportSize({ width: 800, height: 600 });
  await expect.poll(() => page.evaluate(coveredParts, ["bottom-left", "bottom-right"])).toEqual([]);
  await expect.poll(() => page.evaluate(coveredParts, ["section", "floating"])).toEqual([]);

  // A panel that opens is seen, whatever stands above it.
  await press("Close Visualization");
  await press("Measure");
  await command("Part Library");
  const closeLibrary = page.getByRole("button", { name: "Close Part Library", exact: true });
  await expect.poll(() => closeLibrary.evaluate(isInSight)).toBe(true);
});

it("leaves the middle of a small window to the model while a tool runs", async () => {
  const { page } = await createAppHome().start();
  await page.setViewportSize({ width: 1280, height: 720 });
  await page.waitForSelector("[data-kernel-status=ready]");
  await page.getByRole("button", { name: "New project", exact: true }).click();
  await page.getByRole("button", { name: "Section", exact: true }).click();
  await page.keyboard.press("Control+F");
  await page.getByLabel("Search commands").fill("Offset Plane");
  await page.getByRole("option").getByText("Offset Plane", { exact: true }).click();
  const card = await page.locator("[data-chrome=card]").boundingBox();
  // The left edge of the card lies right of 640, the middle of the window. Without a card the
  // value is undefined, which fails the check as well.
  expect(card?.x).toBeGreaterThan(1280 / 2);
  const section = await page.locator("[data-chrome=section]").boundingBox();
  expect(section?.y).toBeLessThan(card?.y ?? 0);
  await page.getByRole("button", { name: "Toggle history panel", exact: true }).click();
  // Asked again after each change below. The names include the card, so the check also fails if
  // the tool's card has gone.
  const isFree = () => page.evaluate(coveredParts, ["card", "section", "view-controls", "dock"]);
  await expect.poll(isFree).toEqual([]);

  await page.keyboard.press("Escape");
  await page.keyboard.press("Control+4");
  await page.keyboard.press("r");
  await page.getByText("Click the first corner.").waitFor();
  await page.getByRole("button", { name: "Assistant", exact: true }).click();
  // The check that follows doesn't name the assistant, so without this wait it could pass on the
  // layout from before the column opened.
  await page.locator("[data-chrome=assistant-column]").waitFor();
  await expect.poll(isFree).toEqual([]);
  await page.setViewportSize({ width: 1366, height: 768 });
  await expect.poll(isFree).toEqual([]);

  // Nor are the tools of the sketch covered, or its constraints.
  await page.getByRole("button", { name: "Measure", exact: true }).click();
  await page.setViewportSize({ width: 1280, height: 720 });
  const sketchParts = ["tools-column", "aside-column", "card", "dock"];
  await expect.poll(() => page.evaluate(coveredParts, [...sketchParts, "floating"])).toEqual([]);
  await page.setViewportSize({ width: 1100, height: 720 });
  await expect.poll(() => page.evaluate(coveredParts, [...sketchParts, "floating"])).toEqual([]);

  // What it measures stays in sight where it was dragged to the foot of a larger window.
  const measure = page.getByRole("region", { name: "Measure", exact: true });
  await measure.getByText("Measure", { exact: true }).hover();
  await page.mouse.down();
  // Five pixels above the foot of a window 720 high. When the window shrinks to 600, this point is
  // 115 pixels below its edge, so the panel stays visible only if it is moved along.
  await page.mouse.move(900, 715);
  await page.mouse.up();
  await page.setViewportSize({ width: 1100, height: 600 });
  await expect.poll(() => measure.getByText("Current", { exact: true }).evaluate(isInSight)).toBe(true);
});

it("keeps messages off what is measured", async () => {
  const home = createAppHome();
  const { page } = await home.start();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.waitForSelector("[data-kernel-status=ready]");
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  await press("Bracket");
  await page.locator("[data-home-screen]").waitFor({ state: "detached" });
  await press("Toggle items panel");
  await press("Measure");
  await page.getByRole("treeitem", { name: "Bracket", exact: true }).click();
  // The answer has to be ready before the export asks for a file, as nobody is there to use the
  // dialog.
  home.answerDialog(resolve(home.folder, "bracket.stl"));
  await page.keyboard.press("Control+F");
  await page.getByLabel("Search commands").fill("Export STL (All Bodies)");
  await page.keyboard.press("Enter");
  await page.getByText("STL exported.").waitFor();
  // Looked at once, without polling: the message has just been seen, and a later try might find it
  // gone or the parts moved.
  expect(await page.evaluate(coveredParts, ["notices", "floating", "dock"])).toEqual([]);
});
