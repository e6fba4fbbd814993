// oxlint-disable no-await-in-loop -- frames come one after another
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";

import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { report } from "#test/support/bench/report.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { createAppHome } from "#test/support/program/start-app.ts";
import { agentIn } from "#test/support/program/window-agent.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";

import { projectText } from "./unsaved-work.ts";

const PARTS = Array.from({ length: 200 }, (_, n) => `p${n}`);
/**
 * Pictures in each watch, and how often orbiting and playing take turns.
 */
const [FRAMES, ROUNDS] = [20, 4];

/**
 * Squares of 8 on a grid with a pitch of 10, 20 to a row, so that neighbours stay 2 apart; part 37
 * sits at [170, 10].
 */
const features = PARTS.flatMap((id, n) => [
  sketchStep(`s${n}`, rectangle([(n % 20) * 10, Math.floor(n / 20) * 10], 8, 8)),
  extrudeStep(id, `s${n}`),
]);
const assembly = {
  components: PARTS.map((id) => ({ id, name: id, folderId: id })),
  joints: [jointOf("turn", "p0", "p1"), jointOf("slide", "p2", "p3", { kind: "slider" })],
  couplings: [],
  poses: [],
};
/**
 * A step for each part, with distances from 20 for `p0` to 219 for `p199`, so that no two parts
 * travel equally far.
 */
const view: ExplodeView = {
  id: "all",
  name: "All",
  steps: PARTS.map((id, n) => explodeStepOf(id, { id: `step-${n}`, distance: 20 + n })),
};
const items = {
  names: {},
  folders: PARTS.map((id) => ({ id, name: id, collapsed: true })),
  parent: Object.fromEntries(PARTS.map((id) => [`body:body:${id}`, id])),
};

interface FrameCost {
  /** Milliseconds from one picture to the next. */
  readonly ms: number;
  /** How many lists of triangles went to the graphics memory. */
  readonly meshes: number;
  /** Where the camera ended up. */
  readonly pose: string | undefined;
}

/** In the page, while it draws so many pictures. */
async function watchFrames(count: number): Promise<FrameCost> {
  const canvas = document.querySelector("canvas");
  if (!canvas) throw new Error("No view");
  // Kept so that the original method can be put back after the watch.
  const { bufferData } = Object.getOwnPropertyDescriptors(WebGL2RenderingContext.prototype);
  let meshes = 0;
  Object.defineProperty(WebGL2RenderingContext.prototype, "bufferData", {
    configurable: true,
    // A method with its own `this`, because the page calls it on its drawing context, which the
    // original needs in turn.
    value(this: WebGL2RenderingContext, ...given: readonly unknown[]) {
      // Index lists are bound to this target. Other uploads, such as those of vertex data, are
      // passed on without being counted.
      if (given[0] === this.ELEMENT_ARRAY_BUFFER) meshes += 1;
      Reflect.apply(bufferData.value ?? (() => {}), this, given);
    },
  });
  const times: number[] = [];
  let last = performance.now();
  for (let frame = 0; frame < count; frame += 1) {
    await new Promise(requestAnimationFrame);
    times.push(performance.now() - last);
    last = performance.now();
  }
  // Without this, each watch would wrap the wrapper of the one before and add to the cost of later
  // frames.
  Object.defineProperty(WebGL2RenderingContext.prototype, "bufferData", bufferData);
  // The median, which a single stalled frame doesn't shift: of 20 sorted times it is the eleventh.
  // With no frames at all it would be Infinity.
  const ms = times.toSorted((a, b) => a - b)[count >> 1] ?? Infinity;
  return { ms, meshes, pose: canvas.dataset["pose"] };
}

async function watchOrbit(page: Page): Promise<FrameCost> {
  await page.mouse.move(700, 300);
  await page.mouse.down();
  // Not awaited here, because the mouse has to move while the page counts its frames.
  const watched = page.evaluate(watchFrames, FRAMES);
  const ended = watched.then(() => true);
  // Resolves to false, so that the race below tells a finished move from the end of the watch.
  const moveTo = async (x: number): Promise<false> => {
    await page.mouse.move(x, 300);
    return false;
  };
  let x = 700;
  // Moves one pixel at a time for as long as the watch lasts. `ended` stands first in the race, so
  // it wins when both are settled.
  while (!(await Promise.race([ended, moveTo(x)]))) x += 1;
  await page.mouse.up();
  return watched;
}

test("plays an exploded view of 200 posed parts as smoothly as it orbits", { timeout: 300_000 }, async () => {
  const home = createAppHome();
  const project = { ...JSON.parse(projectText("Large")), features, assembly, explodeViews: [view], items };
  writeFileSync(join(home.folder, "large.orvk"), JSON.stringify(project));
  const { page } = await home.start(["large.orvk"]);
  const agent = await agentIn(page, "Large");
  await agent("pose.set", { values: { turn: 30, slide: 5 } });
  await agent("explode.show", { view: "all", progress: 0.5 });
  const play = page.getByRole("button", { name: /(?:Play|Pause) explode/u });
  const orbiting: FrameCost[] = [];
  const playing: FrameCost[] = [];
  // The first pictures still bring the model to the graphics memory.
  await page.evaluate(watchFrames, FRAMES);
  // A trial orbit whose result is dropped, so that what only the first one costs isn't measured.
  await watchOrbit(page);
  // In turn, so that both meet the same load.
  for (let round = 0; round < ROUNDS; round += 1) {
    orbiting.push(await watchOrbit(page));
    await play.click();
    playing.push(await page.evaluate(watchFrames, FRAMES));
    // The same button pauses, as its pattern fits both names; the next orbit then isn't measured
    // while the view plays.
    await play.click();
  }
  // The quietest round of each kind, as other load on the machine can only make frames slower.
  const least = (costs: readonly FrameCost[]) => Math.min(...costs.map(({ ms }) => ms));
  // Playing must move the parts without sending their triangles again.
  expect(playing.map(({ meshes }) => meshes)).toEqual(playing.map(() => 0));
  // Each orbit has to end at another pose. Had the drag not turned the camera, the reference would
  // be the cost of a still picture.
  expect(new Set(orbiting.map(({ pose }) => pose)).size).toBe(ROUNDS);
  report({
    what: "a frame of an exploded view that plays",
    ours: least(playing),
    reference: least(orbiting),
    referenceIs: "one of orbiting the same model",
    limit: 1.3,
  });
});
