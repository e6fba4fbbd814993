/*
 * Takes a template through a long session at the workbench, once by mouse and once by keys. The
 * body of the test is the same for both, and only the hands that press, fill and select differ. It
 * edits and repairs steps, renames and files the body, changes settings, saves, opens the file
 * again, merges the history and lets an agent in. Each part builds on the state that the one
 * before left behind, such as the number of steps, the units and the shortcut, so the order is
 * fixed.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { byKeys, byMouse } from "../support/program/hands.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { windowAgent } from "../support/program/window-agent.ts";

const WAYS = [
  { way: "mouse", handsFor: byMouse },
  { way: "keys", handsFor: byKeys },
];

it.for(WAYS)(
  "edits, repairs, files, saves and merges a template by $way",
  { timeout: 600_000 },
  async ({ handsFor }) => {
    const home = createAppHome();
    const { page } = await home.start();
    const hands = handsFor(page);
    const { keyboard } = page;
    const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
    const row = (name: string) => page.getByRole("treeitem", { name, exact: true });
    const press = (name: string | RegExp) => hands.press(button(name));
    const choose = (name: string | RegExp) => hands.press(page.getByRole("menuitem", { name, exact: true }));
    const onStep = async (step: string, action: string | RegExp): Promise<void> => {
      await press(`${step} options`);
      await choose(action);
    };
    // A text given as a string matches any part of an element's text, so the start of a line is
    // enough. Hidden copies of it are passed over.
    const sees = (text: string | RegExp) => page.getByText(text).filter({ visible: true }).first().waitFor();
    const type = async (text: string): Promise<void> => {
      await keyboard.type(text);
      await keyboard.press("Enter");
    };
    const steps = () => page.locator(".kor-step-title").allInnerTexts();
    // Pressing the row also leaves the body selected, which the commands after it rely on.
    const measures = async (body: string, text: string): Promise<void> => {
      await hands.press(row(body));
      await sees(`${body}: ${text}`);
    };

    await page.waitForSelector("[data-kernel-status=ready]");
    await press("Bracket");
    await page.locator("[data-home-screen]").waitFor({ state: "detached" });
    await press("Toggle items panel");
    await press("Toggle history panel");
    await measures("Bracket", "60 × 30 × 45 mm");

    // A bad formula gets a sentence, and Escape takes back the text alone.
    await press("Extrude 2");
    const distance = page.getByRole("combobox", { name: "Distance", exact: true });
    await hands.fill(distance, "2 * (");
    await keyboard.press("Enter");
    await page.locator(".kor-step").getByRole("alert").waitFor();
    await keyboard.press("Escape");
    // Only the typed text is gone: the field shows its old 40, and the step is still open for the
    // next attempt.
    expect(await distance.inputValue()).toBe("40");
    expect(await button("Extrude 2").getAttribute("aria-pressed")).toBe("true");
    // The formula gives 50 in place of 40, and the bracket grows by the same 10, from 45 to 55.
    await hands.fill(distance, "2 * (20 + 5)");
    await keyboard.press("Enter");
    await measures("Bracket", "60 × 30 × 55 mm");

    await onStep("Extrude 1", "Breakpoint after this step");
    // Before the later steps only the base plate exists: 60 × 30 × 5 = 9,000.
    await measures("Bracket", "60 × 30 × 5 mm · 9,000 mm³");
    await press("Roll forward");
    await onStep("Fillet 2", "Move up");
    // The history updates after the click, so the order is polled and not read once.
    await expect.poll(async () => (await steps()).slice(-2)).toEqual(["Fillet 2", "Hole 1"]);
    await measures("Bracket", "60 × 30 × 55 mm · 23,429 mm³");
    // Two holes of 5 mm through 5 mm are 196 mm³.
    await onStep("Hole 1", /^Suppress/u);
    await measures("Bracket", "60 × 30 × 55 mm · 23,625.3 mm³");

    // The slot loses its sketch and is given a copy of it.
    await onStep("Sketch 3", "Duplicate");
    // The template has nine steps, and the copy is the tenth. It must exist before the original is
    // deleted, as the repair needs it.
    await expect.poll(steps).toHaveLength(10);

    await onStep("Sketch 3", /^Delete/u);
    await press(/^Fix Extrude 3/u);
    await sees("Pick a replacement sketch profile");
    await hands.press(row("Sketch 4"));
    // The button stays for as long as the step is broken, so its absence means that the repair was
    // taken.
    await button(/^Fix Extrude 3/u).waitFor({ state: "detached" });
    // The same volume as before the deletion shows that the slot was cut again from the copy.
    await measures("Bracket", "60 × 30 × 55 mm · 23,625.3 mm³");

    // Rename and New folder act on the selected body, which the last measuring left selected.
    await choose("Edit");
    await choose("Rename");
    await hands.fill(page.getByRole("textbox", { name: "Name" }), "Angle");
    await keyboard.press("Enter");
    await sees("Angle: 60");
    await press("New folder");
    await hands.fill(page.getByRole("textbox", { name: "Name" }), "Printed");
    await keyboard.press("Enter");
    // Level 2 means that the body now lies inside the new folder and not beside it.
    await row("Angle").and(page.locator('[aria-level="2"]')).waitFor();

    await press("Open command search");
    await page.getByRole("dialog", { name: "Command search" }).waitFor();
    await type("settings");
    const settings = page.getByRole("dialog", { name: "Settings" });
    await settings.waitFor();
    await hands.press(settings.getByRole("radio", { name: "Light" }));
    await hands.select(settings.getByRole("combobox", { name: "Accent colour" }), "Violet");
    await hands.select(settings.getByRole("combobox", { name: "Display units" }), "Inches (in)");
    await hands.fill(settings.getByLabel("Find a command"), "merge history");
    await press(/^Shortcut for Merge History/u);
    // This shortcut already belongs to Save, so the settings have to name the conflict.
    await keyboard.press("Control+S");
    await settings.getByRole("alert").getByText("Save").waitFor();
    // While a shortcut is being recorded, Escape ends the recording alone. The next Escape, after
    // the recording is done, closes the dialog.
    await keyboard.press("Escape");
    await press(/^Shortcut for Merge History/u);
    await keyboard.press("Control+Alt+M");
    await keyboard.press("Escape");
    await settings.waitFor({ state: "detached" });
    // 60 mm / 25.4 = 2.362 inches.
    await sees(/Angle: 2\.36\d* × /u);

    // The answer has to be ready before Save opens the file dialog.
    home.answerDialog(join(home.folder, "Shelf.orvk"));
    await choose("File");
    await choose(/^Save Ctrl/u);
    // The home screen is asked for "Shelf" further down, so the list of recent files must be on
    // disk first.
    await expect.poll(() => existsSync(join(home.dataFolder, "korvath-recent-files.json"))).toBe(true);
    await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
    await choose("File");
    await choose(/^New/u);
    await page.getByRole("heading", { name: "Untitled" }).waitFor();
    await choose("File");
    await choose(/^Home/u);
    await press("Shelf");
    await page.locator("[data-home-screen]").waitFor({ state: "detached" });
    await row("Angle").and(page.locator('[aria-level="2"]')).waitFor();
    const before = await steps();
    // Ten steps less the deleted sketch. This also shows that the file kept the repaired history.
    expect(before).toHaveLength(9);

    // The shortcut recorded in the settings, which must still hold after another project was
    // opened.
    await keyboard.press("Control+Alt+M");
    await press("Merge");
    await expect.poll(steps).not.toContain("Extrude 1");
    // Still the same width in inches, so the merge changed the steps and not the body.
    await measures("Angle", "2.36");
    await press("Undo");
    await expect.poll(steps).toEqual(before);

    await choose("File");
    await hands.press(page.getByRole("menuitemcheckbox", { name: /^Agent Access/u }));
    await sees("Agent access on");
    // The agent can only be asked for once access has been turned on.
    const ask = await windowAgent(page);
    await ask("transaction.begin");
    await sees("is working");
    // The open transaction locks the window, and stopping the agent has to release it although it
    // never committed.
    await press(/^Stop /u);
    await page.locator("[data-chrome=agent-lock]").waitFor({ state: "detached" });
  },
);
