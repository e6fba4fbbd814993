// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { decodePng } from "#foundation/formats/heightmap/read-png.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord, ProjectDocument } from "#foundation/model/document/project-document.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

import { byMouse } from "./hands.ts";
import { sketcher, type Sketcher } from "./sketcher.ts";
import { createAppHome, type AppHome, type RunningApp } from "./start-app.ts";

const PATIENCE_MS = 120_000;
const FILE_NAME = "Part.orvk";
const VIEW_KEYS = { iso: "Control+1", front: "Control+2", top: "Control+4", bottom: "Control+5" };

/** Runs in the page. */
const nextFrames = (): Promise<unknown> =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** A user's hands on the modelling tools. Each call waits until the camera rests and the kernel has answered. */
export class Modeller {
  readonly page: Page;
  readonly sketch: Sketcher;
  /** Where the project is saved. */
  readonly file: string;
  readonly #home: AppHome;
  readonly #app: RunningApp;

  private constructor(home: AppHome, app: RunningApp) {
    this.page = app.page;
    this.sketch = sketcher(app.page);
    this.file = join(home.folder, FILE_NAME);
    this.#home = home;
    this.#app = app;
  }

  static async #start(home: AppHome, args: readonly string[], env?: NodeJS.ProcessEnv): Promise<Modeller> {
    const user = new Modeller(home, await home.start(args, env));
    user.page.setDefaultTimeout(PATIENCE_MS);
    await user.page.setViewportSize({ width: 1920, height: 900 });
    // Each picture of a moving camera costs a machine without a graphics card dearly.
    await user.page.emulateMedia({ reducedMotion: "reduce" });
    await user.page.waitForSelector("[data-kernel-status=ready]");
    return user;
  }

  /** With Items and History open. */
  static async inNewProject(): Promise<Modeller> {
    const user = await Modeller.#start(createAppHome(), []);
    await user.button("New project").click();
    await user.page.locator("[data-home-screen]").waitFor({ state: "detached" });
    await user.#openPanels();
    return user;
  }

  /** In a saved project that has these steps. */
  static inProjectOf(
    features: readonly FeatureRecord[],
    env?: NodeJS.ProcessEnv,
    fields: Readonly<Record<string, unknown>> = {},
  ): Promise<Modeller> {
    registerDocumentModel();
    const home = createAppHome();
    const project = { appVersion: "1", projectName: "Part", features, createdAt: "2026-01-01T00:00:00.000Z" };
    writeFileSync(join(home.folder, FILE_NAME), serializeProject({ ...project, ...fields }));
    return Modeller.#openFile(home, env);
  }

  static async #openFile(home: AppHome, env?: NodeJS.ProcessEnv): Promise<Modeller> {
    const user = await Modeller.#start(home, [FILE_NAME], env);
    await user.#openPanels();
    await user.page.locator(".kor-step-title").first().waitFor();
    return user;
  }

  async #openPanels(): Promise<void> {
    for (const toggle of [this.button("Toggle items panel"), this.button("Toggle history panel")]) {
      if ((await toggle.getAttribute("aria-pressed")) !== "true") await toggle.click();
    }
  }

  button(name: string | RegExp): Locator {
    return this.page.getByRole("button", { name, exact: true });
  }

  /** A row of the Items panel; the body's where its component has the same name. */
  item(name: string): Locator {
    const rows = this.page.getByRole("treeitem").filter({ has: this.page.getByText(name, { exact: true }) });
    return rows.last();
  }

  /** The title of a card in the History panel. */
  step(name: string): Locator {
    return this.page.locator(`.kor-step-title[aria-label="${name}"]`);
  }

  async rest(): Promise<void> {
    await this.page.evaluate(nextFrames);
    await this.page.locator("canvas[aria-busy=false]").waitFor();
    await this.page.evaluate(nextFrames);
  }

  async press(...keys: readonly string[]): Promise<void> {
    for (const key of keys) {
      await this.page.keyboard.press(key);
      await this.rest();
    }
  }

  /** "iso" also frames the bodies. */
  lookFrom(view: keyof typeof VIEW_KEYS): Promise<void> {
    return this.press(VIEW_KEYS[view]);
  }

  /** Through the command search. */
  async run(command: string): Promise<void> {
    await this.press("Control+F");
    await this.page.getByLabel("Search commands").pressSequentially(command);
    await this.page.getByRole("option").getByText(command, { exact: true }).first().click();
    await this.rest();
  }

  async #screenPlaceOf(point: Vec3): Promise<readonly [number, number]> {
    await this.rest();
    const canvas = this.page.getByRole("application");
    const { x = 0, y = 0, width = 1, height = 1 } = (await canvas.boundingBox()) ?? {};
    const matrix = viewProjection(JSON.parse((await canvas.getAttribute("data-pose")) ?? ""), width / height);
    const [left = -1, top = -1] = projectToScreen(matrix, point, width, height) ?? [];
    return [x + left, y + top];
  }

  /** Of what the window shows at these points of the model, from 0 to 1. */
  async brightness(...points: readonly Vec3[]): Promise<readonly number[]> {
    const { values, width } = await decodePng(await this.page.screenshot());
    const found: number[] = [];
    for (const point of points) {
      const [x, y] = await this.#screenPlaceOf(point);
      found.push(values[Math.round(y) * width + Math.round(x)] ?? 0);
    }
    return found;
  }

  /** Fails when a panel, a card or a value covers the point. */
  async #placeOf(point: Vec3): Promise<readonly [number, number]> {
    const place = await this.#screenPlaceOf(point);
    const canvas = this.page.getByRole("application");
    const isFree = await canvas.evaluate((view, at) => document.elementFromPoint(...at) === view, place);
    if (!isFree) throw new Error(`${point.join(", ")} is covered or out of view`);
    return place;
  }

  /** On what the view shows at these points of the model. */
  async click(...points: readonly Vec3[]): Promise<void> {
    for (const point of points) await this.page.mouse.click(...(await this.#placeOf(point)));
    await this.rest();
  }

  async drag(start: Vec3, ...way: readonly Vec3[]): Promise<void> {
    const places = [];
    for (const point of [start, ...way]) places.push(await this.#screenPlaceOf(point));
    for (const [index, place] of places.entries()) {
      await this.page.mouse.move(...place);
      if (index === 0) await this.page.mouse.down();
    }
    await this.page.mouse.up();
    await this.rest();
  }

  /** Clicks rows of the Items panel, adding each to the selection. */
  async select(...names: readonly string[]): Promise<void> {
    for (const [index, name] of names.entries()) {
      await this.item(name)
        .getByText(name)
        .click({ modifiers: index === 0 ? [] : ["Control"] });
    }
    await this.rest();
  }

  /** Types into a value of the view. */
  async enter(label: string, value: number): Promise<void> {
    await this.button(new RegExp(`${label}: `, "u")).click();
    await this.page.keyboard.type(String(value));
    await this.press("Enter");
  }

  /** An option of the tool's card, whether it is a row of buttons or a list. */
  async choose(name: string, option: string): Promise<void> {
    const control = this.page.getByLabel(name, { exact: true }).first();
    await control.waitFor();
    const radio = control.getByRole("radio", { name: option, exact: true });
    if ((await radio.count()) > 0) await radio.click();
    else await byMouse(this.page).select(control, option);
    await this.rest();
  }

  /** Ends the tool, which must leave a step of this name. */
  async finish(step: string): Promise<void> {
    await this.button(/Commit tool/u).click();
    await this.step(step).waitFor();
    await this.press("Escape");
  }

  async changeDimension(sketch: string, dimension: string, value: number): Promise<void> {
    await this.step(sketch).dblclick();
    await this.page.locator("[data-sketch-overlay=resting]").waitFor();
    await this.rest();
    await this.page.locator(`[data-dimension=${dimension}]`).dblclick();
    await this.sketch.type(String(value));
    await this.sketch.finish();
    await this.rest();
  }

  /** As the readout tells them, in a History without a failing step. */
  async volumes(...bodies: readonly string[]): Promise<number[]> {
    await this.rest();
    const failures = await this.page.locator(".kor-step[data-failing]").allInnerTexts();
    if (failures.length > 0) throw new Error(failures.join("\n"));
    const volumes: number[] = [];
    for (const body of bodies) {
      await this.select(body);
      const text = await this.page.getByText("mm³").filter({ visible: true }).innerText();
      volumes.push(Number(/([\d,.]+) mm³/u.exec(text)?.[1]?.replaceAll(",", "")));
      await this.press("Escape");
    }
    return volumes;
  }

  /** Answers the steps in the file. */
  async save(): Promise<readonly FeatureRecord[]> {
    // Asked for a project that is new or recovered.
    this.#home.answerDialog(this.file);
    await this.press("Control+S");
    await vi.waitUntil(() => existsSync(this.file), PATIENCE_MS);
    await this.page.locator("h1").filter({ hasNotText: "•" }).waitFor();
    const { features }: ProjectDocument = JSON.parse(readFileSync(this.file, "utf8"));
    return features;
  }

  /** Where the next export goes. */
  exportTo(fileName: string): string {
    const file = join(this.#home.folder, fileName);
    this.#home.answerDialog(file);
    return file;
  }

  /** Saves, ends the program, and starts it anew with the file. */
  async reopen(): Promise<Modeller> {
    await this.save();
    await this.button("Close").click();
    await this.#app.ended;
    return Modeller.#openFile(this.#home);
  }

  /** Kills the program once its recovery copy holds the text, and takes that over at the next start. */
  async recover(text: string): Promise<Modeller> {
    const copy = join(this.#home.dataFolder, "korvath-recovery.json");
    await vi.waitUntil(
      () => existsSync(copy) && String(JSON.parse(readFileSync(copy, "utf8")).text).includes(text),
      PATIENCE_MS,
    );
    this.#app.process.kill("SIGKILL");
    await this.#app.ended;
    const user = await Modeller.#start(this.#home, []);
    await user.button("Recover").click();
    await user.page.locator("[data-home-screen]").waitFor({ state: "detached" });
    await user.#openPanels();
    return user;
  }
}
