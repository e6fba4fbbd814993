// oxlint-disable no-await-in-loop -- each step depends on where the one before it led
/** Clicks, drags and types at random in the window, for ten minutes by `npm run soak`. */
import { mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";

import { headlessForTests } from "../support/program/headless-for-tests.ts";
import { beginProject, writeFiles } from "../support/program/random-project.ts";
import { FILES, RandomRequests } from "../support/program/random-requests.ts";
import { expectSameModel, rebuiltModel } from "../support/program/rebuilt-model.ts";
import { type AppHome, createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

/**
 * Past this time no further step or seed begins, but the project under way is still saved and
 * compared, for which the doubled timeout of the test leaves room.
 */
const SOAK_MS = 600_000;
const STEPS = 150;
const STEPS_PER_PROJECT = 50;
const KEYS = ["Enter", "Delete", "Tab", "Space", "ArrowDown", "Control+Z", "Control+Y", "Control+A", "Control+C"];
const SHORTCUTS = [...KEYS, "Escape", "Control+V", "Control+D", ..."abcdefghijklmnopqrstuvwxyz0123456789"];
const VALUES = ["1", "2", "3", "4", "6.5", "10", "24", "50"];
const TEXTS = ["5", "12.5", "0", "-3", "2 * 4", "abc", "1e9", "20 mm", ""];
/** These leave the project, or the program. */
const LEFT_OUT =
  /^(?:minimi[sz]e|maximi[sz]e|restore|quit|exit|new|home|open|save as)|close window|slicer|update|install/iu;

/**
 * A second program beside the window: it makes the projects that the window opens, and later
 * rebuilds what the window has saved.
 */
const { ask, folder } = headlessForTests();

/** The middles of the controls that a click would reach, those of an open dialog or menu alone if there is one. */
function reachableControls() {
  // Runs in the page, so it can use nothing from this module. elementFromPoint gives null outside
  // the viewport, and contains(null) is false, so controls that are scrolled away drop out like
  // covered ones.
  const reached = [...document.querySelectorAll("button, input, [role^=menuitem], [role=option], [role=treeitem]")]
    .map((control) => ({ control, box: control.getBoundingClientRect() }))
    .map(({ control, box }) => ({ control, x: box.x + box.width / 2, y: box.y + box.height / 2 }))
    .filter(({ control, x, y }) => control.contains(document.elementFromPoint(x, y)));
  const onTop = reached.filter(({ control }) => control.closest("[role=dialog], [role=menu], [role=listbox]"));
  return (onTop.length > 0 ? onTop : reached).map(({ control, x, y }) => ({
    x,
    y,
    name: control.getAttribute("aria-label") ?? control.textContent.trim(),
    isField: control.matches("input"),
  }));
}

/** The middle of a value on the cards of the History, scrolled into view, or of the button that leads there. */
function valueOfStep(share: number) {
  // `share` runs from 0 up to but not including 1: 0.5 of seven values picks index 3. Without any
  // values the lookup gives undefined, and the buttons below are tried instead.
  const values = [...document.querySelectorAll(".kor-card-params input, .kor-card-params [role=combobox]")];
  const value = values[Math.floor(share * values.length)];
  // Has to come before the measuring, as scrolling changes where the value is.
  value?.scrollIntoView({ block: "center" });
  const way = ["Expand all steps", "Toggle history panel"].map((name) => `[aria-label="${name}"]:enabled`);
  const control = value ?? way.map((selector) => document.querySelector(selector)).find(Boolean);
  const { x = 0, y = 0, width = 0, height = 0 } = control?.getBoundingClientRect() ?? {};
  const kind = value?.matches("input") ? "number" : value && "list";
  return { x: x + width / 2, y: y + height / 2, kind };
}

/**
 * Does one random thing and returns it in words, for the message of a failure. A single draw
 * decides what: a command in 20 % of the cases, a value of a step in 10 %, a control in 25 %, a
 * click or drag in 25 % and a key in the other 20 %. The choices come from `random`, so a seed can
 * repeat them as long as the page offers the same things.
 */
async function step(page: Page, random: RandomRequests, commands: readonly string[]): Promise<string> {
  const { mouse, keyboard } = page;
  // The model is in the middle.
  const reach = random.random() < 0.6 ? 0.35 : 1;
  // Spread around the point 600,400: with the smaller reach x lies between 442.5 and 757.5 and y
  // between 295 and 505, otherwise between 150 and 1050 and between 100 and 700.
  const place = () =>
    [600 + (random.random() - 0.5) * 900 * reach, 400 + (random.random() - 0.5) * 600 * reach] as const;
  const choice = random.random();
  if (choice < 0.2) {
    const command = random.pick(commands) ?? "";
    await keyboard.press("Control+F");
    await keyboard.type(command);
    await keyboard.press("Enter");
    if (random.random() < 0.4) return `command ${command}`;
    // Most tools want a face or two, and a size.
    const places = [place(), place(), place()].slice(Math.floor(random.random() * 4));
    // Between three places and none, as up to three were cut off the front; with none, the command
    // gets only the size.
    for (const [x, y] of places) await mouse.click(x, y);
    const size = random.pick(["", "", "1", "3", "12.5"]) ?? "";
    await keyboard.type(size);
    await keyboard.press("Enter");
    return `command ${command}, used at ${places.map((at) => at.map(Math.round).join()).join(" and ")} with ${size}`;
  }
  if (choice < 0.3) {
    const { x, y, kind } = await page.evaluate(valueOfStep, random.random());
    await mouse.click(x, y);
    if (!kind) return "open the History";
    const value = random.pick(kind === "list" ? ["ArrowDown", "ArrowUp"] : VALUES) ?? "";
    // An arrow key moves the choice in a list. In a number field everything is selected first, so
    // that typing replaces the old value.
    await keyboard.press(kind === "list" ? value : "Control+A");
    if (kind === "number") await keyboard.type(value);
    await keyboard.press("Enter");
    return `change the value at ${Math.round(x)},${Math.round(y)}: ${value}`;
  }
  if (choice < 0.55) {
    // Controls whose middle lies in the top 36 pixels are passed over too, not only those whose
    // names lead out of the project.
    const controls = (await page.evaluate(reachableControls)).filter(({ name, y }) => !LEFT_OUT.test(name) && y > 36);
    // The view cube has as many as all the others.
    const others = controls.filter(({ name }) => !name.endsWith(" view"));
    const control = random.pick(random.random() < 0.1 ? controls : others);
    if (!control) return "nothing to click";
    await mouse.click(control.x, control.y);
    if (!control.isField) return `click ${control.name}`;
    const text = random.pick(TEXTS) ?? "";
    await keyboard.press("Control+A");
    await keyboard.type(text);
    await keyboard.press("Enter");
    return `type ${text} into ${control.name}`;
  }
  if (choice < 0.8) {
    // In six of ten cases there is no target, and the button goes down and up on the spot.
    const [from, to] = [place(), random.random() < 0.4 ? place() : null];
    const button = random.pick(["left", "left", "left", "middle", "right"] as const) ?? "left";
    await mouse.move(...from);
    await mouse.down({ button });
    if (to) await mouse.move(...to, { steps: 3 });
    await mouse.up({ button });
    return `${button} button from ${from.map(Math.round).join()}${to ? ` to ${to.map(Math.round).join()}` : ""}`;
  }
  const key = random.pick(SHORTCUTS) ?? "Escape";
  await keyboard.press(key);
  return `key ${key}`;
}

/** What the window shows, where its keys go and which file it has, for a save that failed. */
async function describeWindow(page: Page, written: readonly string[]): Promise<string> {
  // The test's own folders are gone by the time that somebody reads this.
  const picture = join(mkdtempSync(join(tmpdir(), "korvath-soak-")), "window.png");
  await page.screenshot({ path: picture });
  // Only the opening tag, cut at its first ">", so that the content of a large element does not
  // fill the message.
  const [focus] = await page.evaluate(() => document.activeElement?.outerHTML.split(">", 1) ?? []);
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const [latest] = await bridge.evaluate(({ recentFiles }) => recentFiles.list());
  return [
    `Picture: ${picture}`,
    `Keys go to ${focus}`,
    `Latest project: ${latest?.path}`,
    `Written: ${written.join(", ")}`,
    await page.locator("body").innerText(),
  ].join("\n");
}

/** In the midst of whatever goes on; a dialog may prevent it. */
async function openAnother(page: Page, home: AppHome, file: string): Promise<string> {
  // Set before the shortcut, so that the answer is ready when the file dialog asks for it.
  home.answerDialog(file);
  await page.keyboard.press("Control+O");
  await page.waitForTimeout(500);
  // isVisible does not wait for the button to appear, hence the pause before it.
  const discard = page.getByRole("button", { name: "Don’t save" });
  if (await discard.isVisible()) await discard.click();
  await page.waitForTimeout(500);
  return `open ${file}`;
}

it.runIf(process.env["npm_lifecycle_event"] === "soak")(
  "stays usable whatever is clicked, and saves what opens again",
  { timeout: SOAK_MS * 2 },
  async () => {
    await writeFiles(ask, folder);
    const labels = (await ask("commands.list")).commands.map(({ label }: { label: string }) => label);
    const commands = labels.filter((label: string) => !LEFT_OUT.test(label));
    const end = Date.now() + SOAK_MS;
    // SOAK_SEED repeats a run from a seed that was reported; the later seeds count up from there.
    for (let seed = Number(process.env["SOAK_SEED"] ?? Date.now() % 1e9); Date.now() < end; seed++) {
      const random = new RandomRequests(ask, { $defs: {}, featureKinds: {}, methods: {} }, seed);
      console.log(`Seed ${seed}`);
      const home = createAppHome();
      const files: string[] = [];
      // Has the other program begin a random project and puts its text into a file of its own:
      // "Part 0.orvk", then "Part 1.orvk". `files` keeps them all, since the check of the save
      // looks for the one that changed.
      const writeProject = async (): Promise<string> => {
        const file = join(home.folder, `Part ${files.length}.orvk`);
        await beginProject(ask, random);
        writeFileSync(file, (await ask("project.save")).text);
        files.push(file);
        return file;
      };
      const { page, process: program, ended } = await home.start([await writeProject()]);
      // The first entry ends the loop of steps, and the check after it then fails with the seed
      // and all steps in its message.
      const errors: string[] = [];
      page.on("pageerror", ({ stack }) => errors.push(String(stack)));
      page.on("console", (message) => {
        // There is no catalogue to search for online parts.
        const isFault = message.type() === "error" && !message.text().includes("net::ERR_NAME_NOT_RESOLVED");
        if (isFault) errors.push(message.text());
      });
      await page.waitForSelector("[data-kernel-status=ready]");
      const steps: string[] = [];
      while (steps.length < STEPS && errors.length === 0 && Date.now() < end) {
        // True at 49, 99 and 149 steps. Such a round adds two entries, so 49 becomes 51, and a
        // full run ends with 151.
        if (steps.length % STEPS_PER_PROJECT === STEPS_PER_PROJECT - 1) {
          steps.push(await openAnother(page, home, await writeProject()));
        }
        // Set anew for each step, because any of them may open a file dialog.
        home.answerDialog(join(folder, random.pick(FILES) ?? ""));
        steps.push(await step(page, random, commands));
      }
      expect(errors, `Seed ${seed}: ${steps.join("; ")}`).toEqual([]);

      const isModal = () => page.locator("[aria-modal=true]").isVisible();
      // One that draws a picture stays until that is done.
      for (let count = 0; count < 12 || (count < 400 && (await isModal())); count++) {
        // Pressed at least twelve times, and up to 400 times while a modal dialog stays open,
        // which the pauses stretch to some 40 seconds.
        await page.keyboard.press("Escape");
        await page.waitForTimeout(100);
      }
      // Escape leaves the focus in a field, where no shortcut works.
      await page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
      await page.waitForSelector("[data-kernel-status=ready]");
      // The projects were written long before.
      const since = Date.now() - 500;
      const isSaved = (path: string): boolean => statSync(path).mtimeMs > since;
      // The dot marks unsaved changes, so reading this title waits until the window counts the
      // project as saved.
      const title = page.locator("h1").filter({ hasNotText: "•" });
      let name = "";
      try {
        await page.keyboard.press("Control+S");
        name = await title.innerText();
        await expect.poll(() => files.filter(isSaved), { timeout: 45_000 }).toHaveLength(1);
      } catch (error) {
        // Looks through both folders, so that the message also names a file that was written in
        // the wrong place.
        const places = [home.folder, folder].flatMap((place) => readdirSync(place).map((file) => join(place, file)));
        const shown = await describeWindow(page, places.filter(isSaved));
        throw new Error(`Seed ${seed} could not be saved: ${steps.join("; ")}\n${shown}`, { cause: error });
      }
      // The model in the window is compared with the one that the other program rebuilds from the
      // saved file, so a save that loses something shows up as a difference.
      const shown = await rebuiltModel(await agentIn(page, name));
      for (const file of files.filter(isSaved)) await ask("project.open", { text: readFileSync(file, "utf8") });
      expectSameModel(await rebuiltModel(ask), shown, `Seed ${seed}, rebuilt: ${steps.join("; ")}`);
      program.kill();
      await ended;
      const again = await home.start(files.filter(isSaved));
      await again.page.locator("h1").getByText(name, { exact: true }).waitFor();
      again.process.kill();
      await again.ended;
    }
  },
);
