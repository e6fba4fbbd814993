// oxlint-disable no-await-in-loop -- frames and evaluations come one after another
import { copyFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { expect, test } from "vitest";

import type { SentRequest } from "#kernel/protocol/feature-transport.ts";
import type { KernelResponse } from "#kernel/protocol/messages.ts";

import { report } from "../support/bench/report.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { createAppHome } from "../support/program/start-app.ts";

const FRAME_MS = 16;
/** Previews may take this much longer than bare evaluations: 80 % of their rate. */
const PREVIEW_LIMIT = 1 / 0.8;

/**
 * In the page, with the mouse button down on the arrow: drags it up and down, and then has the kernel's worker evaluate
 * the same previews back to back, while the window has nothing to do. That in turns, since the browser optimizes the CAD
 * library while it is used, and whatever comes later is faster; the first turn only warms up.
 */
async function dragAndReplay([clientX, startY]: readonly [number, number]) {
  const canvas = document.querySelector("canvas");
  const value = document.querySelector("[aria-label*='Extrude distance']");
  if (!canvas || !value) throw new Error("No extrusion is shown");

  let sent: { readonly worker: Worker; readonly request: SentRequest; readonly at: number }[] = [];
  const { postMessage } = Object.getOwnPropertyDescriptors(Worker.prototype);
  const watchRequests = (): void => {
    sent = [];
    Object.defineProperty(Worker.prototype, "postMessage", {
      value(this: Worker, request: SentRequest, ...rest: readonly unknown[]) {
        if (request.type === "evaluate") sent.push({ worker: this, request, at: performance.now() });
        Reflect.apply(postMessage.value ?? (() => {}), this, [request, ...rest]);
      },
    });
  };

  // A mouse reports 125 times a second.
  const scriptTimes: number[] = [];
  let clientY = startY;
  const move = async (): Promise<void> => {
    clientY = startY - 50 + 50 * Math.cos(scriptTimes.length / 9.7);
    const startedAt = performance.now();
    const pointer = { pointerId: 1, pointerType: "mouse", buttons: 1, shiftKey: true, bubbles: true };
    canvas.dispatchEvent(new PointerEvent("pointermove", { ...pointer, clientX, clientY }));
    await Promise.resolve();
    scriptTimes.push(performance.now() - startedAt);
  };
  let [frames, stale] = [0, 0];
  const drag = async (): Promise<typeof sent> => {
    watchRequests();
    const moving = setInterval(() => void move(), 8);
    for (let last = { clientY, text: value.textContent }; sent.length < 12; frames += 1) {
      await new Promise(requestAnimationFrame);
      if (Math.abs(clientY - last.clientY) > 2 && value.textContent === last.text) stale += 1;
      last = { clientY, text: value.textContent };
    }
    clearInterval(moving);
    Object.defineProperty(Worker.prototype, "postMessage", postMessage);
    return sent;
  };

  let lastJob = 1e6;
  const replay = ({ worker, request }: (typeof sent)[number]): Promise<void> =>
    new Promise((resolve, reject) => {
      if (request.type !== "evaluate") return;
      const jobId = (lastJob += 1);
      // Another distance, so that the worker has no answer ready.
      const steps = request.features.steps.map((step) =>
        typeof step === "number"
          ? step
          : { number: jobId, record: { ...step.record, distance: Number(step.record.distance) + 0.01 } },
      );
      worker.addEventListener("message", ({ data }: MessageEvent<KernelResponse>) => {
        if (!("jobId" in data) || data.jobId !== jobId || data.type === "progress") return;
        if (data.type === "result") resolve();
        else reject(new Error(JSON.stringify(data)));
      });
      worker.postMessage({ ...request, jobId, features: { steps, forget: [] } }, []);
    });

  let [previewMs, bareMs] = [0, 0];
  const turns = 6;
  for (let turn = 0; turn <= turns; turn += 1) {
    const previews = await drag();
    const [first, second, ...others] = previews;
    if (!first || !second) throw new Error("No preview was asked for");
    // Behind these come the last preview of the drag, and then the one of where it ended.
    await replay(first);
    await replay(second);
    const startedAt = performance.now();
    for (const preview of others) await replay(preview);
    if (turn === 0) continue;
    bareMs += (performance.now() - startedAt) / others.length / turns;
    previewMs += ((previews.at(-1)?.at ?? 0) - first.at) / (previews.length - 1) / turns;
  }
  const scriptMs = scriptTimes.toSorted((a, b) => a - b)[scriptTimes.length >> 1] ?? Infinity;
  return { frames, stale, scriptMs, previewMs, bareMs };
}

/**
 * In the page. Without a graphics card a picture of the example takes the processor many times as long as a preview,
 * and that is all one would measure. There the triangles are left undrawn; scenes are still composed and uploaded.
 */
function spareSoftwareRenderer(): boolean {
  const gl = document.querySelector("canvas")?.getContext("webgl2");
  const info = gl?.getExtension("WEBGL_debug_renderer_info");
  if (!gl || !info || !/swiftshader|llvmpipe/iu.test(String(gl.getParameter(info.UNMASKED_RENDERER_WEBGL))))
    return false;
  for (const name of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"]) {
    Object.defineProperty(gl, name, { value() {} });
  }
  return true;
}

test("dragging an extrusion on the example", async () => {
  const home = createAppHome();
  copyFileSync("examples/gearbox-cover.orvk", join(home.folder, "cover.orvk"));
  const { page } = await home.start(["cover.orvk"]);
  const view = await page.getByRole("application").boundingBox();
  if (!view) throw new Error("There is no view");
  // Nothing is there to be clicked until the model is built.
  await expect
    .poll(
      async () => {
        await page.mouse.click(view.x + 0.52 * view.width, view.y + 0.47 * view.height);
        return page.getByText("Face area").count();
      },
      { interval: 600, timeout: 60_000 },
    )
    .toBe(1);
  await page.keyboard.press("e");
  const value = page.getByRole("button", { name: "Extrude distance" });
  await value.click();
  await page.keyboard.type("5\n");
  await page.getByRole("button", { name: "Taper angle" }).waitFor();
  // The view makes room below the card as soon as the first preview has come.
  const stands = async (): Promise<string> => JSON.stringify(await value.boundingBox());
  await expect
    .poll(async () => {
      const before = await stands();
      await delay(1000);
      return before === (await stands());
    })
    .toBe(true);
  await value.hover();
  const box = await value.boundingBox();
  if (!box) throw new Error("There is no value");
  // The value stands a little above the arrow's head.
  const head = [box.x + box.width / 2, box.y + box.height + 22] as const;
  await page.mouse.move(...head);
  await page.mouse.down();
  // A press becomes a drag only some way off; until then the handle rightly stands still.
  await page.mouse.move(head[0], head[1] - 20);
  await page.mouse.move(...head);
  if (await page.evaluate(spareSoftwareRenderer)) console.log("no graphics card: measured without drawing triangles");

  const { frames, stale, scriptMs, previewMs, bareMs } = await page.evaluate(dragAndReplay, head);
  console.log(`the handle lagged in ${stale} of ${frames} frames`);
  expect.soft(stale).toBe(0);
  reportAgainstYardstick("a move of the dragged handle", scriptMs, FRAME_MS);
  report({
    what: "from one preview to the next",
    ours: previewMs,
    reference: bareMs,
    referenceIs: "a bare evaluation",
    limit: PREVIEW_LIMIT,
  });
});
