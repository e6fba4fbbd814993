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
const [FRAMES, ROUNDS] = [20, 4];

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
  /** Bytes that went to the graphics memory for a picture. */
  readonly uploaded: number;
}

/** In the page: draws so many pictures, each after one turn of the mouse if the camera is to orbit. */
async function watchFrames([count, orbits]: readonly [number, boolean]): Promise<FrameCost> {
  const canvas = document.querySelector("canvas");
  if (!canvas) throw new Error("No view");
  const { bufferData } = Object.getOwnPropertyDescriptors(WebGL2RenderingContext.prototype);
  const sizes: number[] = [];
  Object.defineProperty(WebGL2RenderingContext.prototype, "bufferData", {
    configurable: true,
    value(this: WebGL2RenderingContext, ...given: readonly unknown[]) {
      const [, data] = given;
      sizes.push(ArrayBuffer.isView(data) ? data.byteLength : Number(data));
      Reflect.apply(bufferData.value ?? (() => {}), this, given);
    },
  });
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const pointer = (type: string, at: number): void => {
    const place = { clientX: left + width / 2 + at, clientY: top + height / 4 };
    const button = { pointerId: 1, pointerType: "mouse", button: type === "pointermove" ? -1 : 1, buttons: 4 };
    canvas.dispatchEvent(new PointerEvent(type, { ...place, ...button, bubbles: true }));
  };
  if (orbits) pointer("pointerdown", 0);
  const times: number[] = [];
  let last = performance.now();
  for (let frame = 0; frame < count; frame += 1) {
    if (orbits) pointer("pointermove", frame);
    await new Promise(requestAnimationFrame);
    times.push(performance.now() - last);
    last = performance.now();
  }
  if (orbits) pointer("pointerup", count);
  Object.defineProperty(WebGL2RenderingContext.prototype, "bufferData", bufferData);
  const ms = times.toSorted((a, b) => a - b)[count >> 1] ?? Infinity;
  return { ms, uploaded: sizes.reduce((sum, size) => sum + size, 0) / count };
}

const watch = (page: Page, orbits: boolean) => page.evaluate(watchFrames, [FRAMES, orbits] as const);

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
  // In turn, so that both meet the same load.
  for (let round = 0; round < ROUNDS; round += 1) {
    orbiting.push(await watch(page, true));
    await play.click();
    playing.push(await watch(page, false));
    await play.click();
  }
  const least = (costs: readonly FrameCost[], of: keyof FrameCost) => Math.min(...costs.map((cost) => cost[of]));
  // Bodies that move take their matrices along, never their meshes.
  expect(least(playing, "uploaded")).toBeLessThan(1.3 * least(orbiting, "uploaded"));
  report({
    what: "a frame of an exploded view that plays",
    ours: least(playing, "ms"),
    reference: least(orbiting, "ms"),
    referenceIs: "one of orbiting the same model",
    limit: 1.3,
  });
});
