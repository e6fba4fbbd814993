/*
 * Follows one clearance through the program, from a project file that the test writes itself to a
 * second start with the same file. Between the two, the gap between box and lid is pinned, made
 * into a check, broken with a slider, undone and tried over a range. The drag helper leaves the
 * mouse button down, so each caller decides whether the move is dropped with Escape or kept by
 * letting go. The saved file must bring back both the pin and the check.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";

import { createAppHome } from "../support/program/start-app.ts";
import { BOX_AND_LID, LID_PARAMETER } from "../support/values/box-and-lid.ts";

const PATIENTLY = { timeout: 120_000 };

/**
 * Takes the first match, since a locator that fits several elements makes waitFor fail.
 */
const shows = (place: Locator, text: string) => place.getByText(text).first().waitFor(PATIENTLY);

/**
 * Binds the lookups to one window; after the restart they have to be made anew for the new page.
 */
function userAt(page: Page) {
  // The `exact` option holds for plain strings; Playwright ignores it when the name is a pattern.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const panel = page.getByRole("region", { name: "Measure", exact: true });
  const graphics = page.getByRole("group", { name: "Measurement graphics" });

  /** Takes the knob to the slider's end, and keeps hold of it. */
  async function dragLidDown(): Promise<void> {
    const slider = page.getByRole("slider", { name: "lid slider" });
    await slider.scrollIntoViewIfNeeded();
    // What evaluate returns has to be serialisable, hence the plain object that toJSON makes of
    // the rectangle.
    const { x, y, width, height } = await slider.evaluate((input) => input.getBoundingClientRect().toJSON());
    await page.mouse.move(x + 0.4 * width, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width, y + height / 2, { steps: 5 });
    await shows(graphics, "≈ 0 mm");
  }
  return { button, panel, graphics, dragLidDown };
}

it(
  "measures the gap under a lid, keeps it as a check, and breaks that with a slider",
  { timeout: 600_000 },
  async () => {
    // The project is serialised in the test's own process, apart from the program, so the model is
    // registered here too.
    registerDocumentModel();
    const home = createAppHome();
    const file = join(home.folder, "Case.orvk");
    const head = { appVersion: "1", projectName: "Case", createdAt: "2026-01-01T00:00:00.000Z" };
    writeFileSync(file, serializeProject({ ...head, features: BOX_AND_LID, parameters: [LID_PARAMETER] }));
    const { page, ended } = await home.start([file]);
    const { button, panel, graphics, dragLidDown } = userAt(page);
    await page.getByRole("heading", { name: "Case" }).waitFor();

    await button("Measure").click();
    await button("Toggle items panel").click();
    await page.getByRole("treeitem", { name: /Box/u }).click(PATIENTLY);
    await page.getByRole("treeitem", { name: /Lid/u }).click({ modifiers: ["Shift"] });
    await shows(panel, "Clearance");
    await button("Pin").click();
    await button("Add Minimum distance as check").first().click();
    // The gap is 2 mm, as the graphics show further down, so a minimum of 0.5 is met at first.
    await page.getByRole("textbox", { name: "Min. gap" }).fill("0.5");
    await page.keyboard.press("Enter");
    await button("Checks, Checks: all 1 met").waitFor(PATIENTLY);
    await button("Toggle items panel").click();
    await button("Toggle parameters panel").click();

    await dragLidDown();
    // Escape comes while the button is still held. The release after it must not bring the dropped
    // value back, so the check is still met.
    await page.keyboard.press("Escape");
    await page.mouse.up();
    await shows(panel, "Clearance");
    await button("Checks, Checks: all 1 met").waitFor(PATIENTLY);

    await dragLidDown();
    await page.mouse.up();
    await button("Checks, Checks: 1 of 1 not met").waitFor(PATIENTLY);
    await shows(panel, "Bodies overlap");
    await button(/Box ↔ Lid overlap \(4800 mm³\)/u).click();
    await page.getByRole("button", { name: /overlap/u, pressed: true }).waitFor();
    // A single undo takes back the whole drag, however many moves it was made of.
    await page.keyboard.press("Control+Z");
    await button("Checks, Checks: all 1 met").waitFor(PATIENTLY);
    await shows(graphics, "2 mm");

    await button("Test range").click();
    const range = page.getByRole("region", { name: "Test range" });
    await range.getByRole("button", { name: /^Run/u }).click();
    const failed = range.getByRole("row").filter({ has: page.getByRole("img", { name: "Failed" }) });
    // textContent refuses more than one match, so this also requires that just one row has failed.
    expect(await failed.textContent(PATIENTLY)).toMatch(/^14.*Box ↔ Lid/u);

    await page.keyboard.press("Control+S");
    // Waits until the heading has lost its bullet, so that the window is not closed before the
    // save is through.
    await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
    await button("Close").click();
    await ended;

    const again = await home.start([file]);
    const reopened = userAt(again.page);
    await reopened.button("Checks, Checks: all 1 met").waitFor(PATIENTLY);
    await reopened.button("Measure").click();
    await shows(reopened.panel, "Box → Lid");
    await shows(reopened.graphics, "2 mm");
  },
);
