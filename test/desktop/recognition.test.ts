/*
 * Imports a flange from a STEP file, has its features recognised and checks that the resulting
 * History can be edited, undone, redone and saved. `userAt` waits for the kernel and then wraps
 * the page in a few actions, so that the same checks serve the first window and the one that opens
 * the saved file. The volume of the body tells at every stage which shape is shown.
 */
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import { REAL_FILES } from "../support/judges/real-files.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

const FLANGE = join(REAL_FILES.importer, "cax-if/io1-cm-214.stp");
/**
 * The difference of 424.1 mm³ matches six holes widened from 7 to 8 mm over a depth of 6 mm: 6 ×
 * π/4 × (64 − 49) × 6.
 */
const [IMPORTED, WIDENED] = ["78,234.4 mm³", "77,810.3 mm³"];

async function userAt(page: Page) {
  await page.waitForSelector("[data-kernel-status=ready]");
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  return {
    press: (name: string | RegExp) => button(name).click(),
    steps: () => page.locator(".kor-step-title").allInnerTexts(),
    seesBodyOf: async (volume: string): Promise<void> => {
      await page.getByRole("treeitem", { name: "io1", exact: true }).click();
      await page.getByText(volume).filter({ visible: true }).waitFor();
    },
    panelIsClosed: () => page.locator("[data-recognize-panel]").waitFor({ state: "detached" }),
  };
}

it("gives an imported flange a History in which its holes can be widened", { timeout: 600_000 }, async () => {
  const home = createAppHome();
  const { page, ended } = await home.start();
  const { press, steps, seesBodyOf, panelIsClosed } = await userAt(page);
  await dropFiles(page, FLANGE);
  await press("Toggle history panel");
  await press("Toggle items panel");
  await seesBodyOf(IMPORTED);

  await press("Recognize Features");
  // Escape is pressed only once rebuilding has begun, to show that breaking off midway leaves the
  // History with nothing but the import.
  await page.getByText("Rebuilding: ").first().waitFor();
  await page.keyboard.press("Escape");
  await panelIsClosed();
  expect(await steps()).toEqual(["Import 1"]);

  await press("Recognize Features");
  await page.locator("[data-recognized=hole-2]").hover();
  await page.locator("[data-recognized=hole-2][data-focused]").waitFor();
  await press(/^Apply/u);
  await panelIsClosed();
  expect((await steps()).at(-1)).toBe("Replace io1");
  await press("Hole Ø7 ×6");
  await page.getByLabel("Diameter").fill("8");
  await page.keyboard.press("Enter");
  await seesBodyOf(WIDENED);
  for (const [name, volume] of [
    ["Undo", IMPORTED],
    ["Redo", WIDENED],
  ] as const) {
    // Two undos must end at the imported volume, and two redos at that of the wider holes.
    await press(name);
    await press(name);
    await seesBodyOf(volume);
  }

  const file = join(home.folder, "Flange.orvk");
  home.answerDialog(file);
  await page.keyboard.press("Control+s");
  await page.waitForSelector("role=heading[level=1][name='Flange']");
  await press("Close");
  expect(await ended).toBe(0);
  const user = await userAt((await home.start([file])).page);
  await user.seesBodyOf(WIDENED);
});
