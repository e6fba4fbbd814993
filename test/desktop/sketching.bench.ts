/*
 * Measures how quickly the sketch overlay shows a change in a large sketch, for a move of the
 * pointer, a drag step and a turn of the wheel, and reports each median against a yardstick. The
 * sketch is put together as data, written into a project file and opened by the program.
 * timeOverlay is sent into the page, so it can use nothing of this module and gets what it needs
 * as arguments. The order of the measurements matters, because each relies on the tool and the
 * mouse button as the steps before left them.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { sketchStep } from "../support/kernel/solid-steps.ts";
import { sketcher } from "../support/program/sketcher.ts";
import { createAppHome } from "../support/program/start-app.ts";
import type { WrittenSketch } from "../support/sketch/written-sketch.ts";

import { projectText } from "./unsaved-work.ts";

/** Four lines with their constraints and a width, around a hole. */
function plate(n: number): Required<WrittenSketch> {
  // Ten plates to a row, 30 apart, with rows 20 apart, so plates of 24 by 14 do not touch. Plate
  // 47 starts at (210, 80).
  const [x, y] = [(n % 10) * 30, Math.floor(n / 10) * 20];
  const line = (from: string, to: string) => ({ kind: "line", a: from + n, b: to + n }) as const;
  return {
    points: {
      [`a${n}`]: [x, y],
      [`b${n}`]: [x + 24, y],
      [`c${n}`]: [x + 24, y + 14],
      [`d${n}`]: [x, y + 14],
      [`o${n}`]: [x + 8, y + 7],
    },
    curves: {
      [`ab${n}`]: line("a", "b"),
      [`bc${n}`]: line("b", "c"),
      [`cd${n}`]: line("c", "d"),
      [`da${n}`]: line("d", "a"),
      [`hole${n}`]: { kind: "circle", center: `o${n}`, radius: 4 },
    },
    constraints: [`horizontal ab${n}`, `vertical bc${n}`, `horizontal cd${n}`, `vertical da${n}`],
    dimensions: { [`w${n}`]: `distance ab${n} = 24` },
  };
}

const PLATES = Array.from({ length: 100 }, (_, n) => plate(n));
/**
 * Nothing is overwritten in merging, because the keys end in the number of their plate.
 */
const all = (part: "points" | "curves" | "dimensions") => Object.assign({}, ...PLATES.map((one) => one[part]));
const SKETCH = sketchStep("plates", {
  points: all("points"),
  curves: all("curves"),
  dimensions: all("dimensions"),
  constraints: PLATES.flatMap(({ constraints }) => constraints),
});

/**
 * In the page: the median time from an event until the overlay is rendered and laid out. A drag step counts from the
 * solver's answer, a turn of the wheel from the start of its frame. React renders in a microtask.
 */
async function timeOverlay(
  overlay: Element,
  [what, x, y]: readonly ["move" | "drag" | "zoom", number, number],
): Promise<number> {
  // oxlint-disable-next-line typescript/unbound-method -- it is called on a worker, and put back
  const { postMessage } = Worker.prototype;
  const times: number[] = [];
  const start = (run: number): Promise<number> =>
    new Promise((resolve) => {
      // The place differs from one run to the next, so that a move is not taken for standing
      // still: x grows by 1, and y goes through 0, 3 and so on to 18.
      const event = {
        bubbles: true,
        pointerId: 1,
        pointerType: "mouse",
        clientX: x + 5 + run,
        clientY: y + (run % 7) * 3,
      };
      if (what === "zoom") {
        let startedAt = 0;
        // Frame callbacks run in the order they were requested, so this one, requested before the
        // wheel event, notes the time ahead of those that the event causes.
        requestAnimationFrame(() => (startedAt = performance.now()));
        // Turning to and fro keeps the camera near its place over the 41 runs.
        overlay.dispatchEvent(new WheelEvent("wheel", { ...event, deltaY: run % 2 ? 20 : -20 }));
        new MutationObserver((_, observer) => {
          observer.disconnect();
          resolve(startedAt);
        }).observe(overlay, { attributeFilter: ["data-plane-to-view"] });
        return;
      }
      // Catches the worker that the drag step is sent to and resolves with the timeStamp of its
      // next message, which is on the same clock as performance.now().
      Worker.prototype.postMessage = function (this: Worker, message: unknown) {
        this.addEventListener("message", ({ timeStamp }) => resolve(timeStamp), { once: true });
        postMessage.call(this, message);
      };
      // For a move the time is settled before the event goes out; a later answer of the worker
      // cannot change it.
      if (what === "move") resolve(performance.now());
      overlay.dispatchEvent(new PointerEvent("pointermove", event));
    });
  for (let run = 0; run < 41; run += 1) {
    // A timeout set within a frame callback fires after that frame is drawn, so work left from the
    // last run is not counted.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    let hasChanged = false;
    const changes = new MutationObserver(() => (hasChanged = true));
    changes.observe(overlay, { attributes: true, childList: true, subtree: true });
    const startedAt = await start(run);
    await Promise.resolve();
    // Forces the layout, so that its cost falls within the measured time.
    overlay.getBoundingClientRect();
    // Changes may have reached the callback or still wait in the observer, so both are asked. Runs
    // that changed nothing would pull the median down and are left out.
    if (hasChanged || changes.takeRecords().length > 0) times.push(performance.now() - startedAt);
    changes.disconnect();
  }
  Worker.prototype.postMessage = postMessage;
  if (times.length < 30)
    throw new Error(`Only ${times.length} of the events (${what}) were shown in time to be measured`);
  // Of 41 times this takes index 20, of 30 index 15.
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? Infinity;
}

test("a sketch of 500 curves, 400 constraints and 100 dimensions", { timeout: 600_000 }, async () => {
  const home = createAppHome();
  writeFileSync(
    join(home.folder, "plates.orvk"),
    JSON.stringify({ ...JSON.parse(projectText("Plates")), features: [SKETCH] }),
  );
  const { page } = await home.start(["plates.orvk"]);
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole("heading", { name: "Plates" }).waitFor();
  await page.waitForSelector("[data-kernel-status=ready]");
  const hand = sketcher(page);
  const overlay = page.locator("[data-sketch-overlay]");
  await hand.tool("l");
  // A plate has 5 points with 2 coordinates and a radius, so 11 unknowns, less 4 constraints and 1
  // width. That leaves 6, and 600 for 100 plates.
  await page.getByText("600 degrees of freedom").waitFor();
  // The corner c54: plate 54 starts at (120, 100), and c lies 24 and 14 further.
  const corner = await hand.placeOf([144, 114]);
  await hand.click([144, 114]);
  reportAgainstYardstick(
    "a move of the pointer, with snapping",
    await overlay.evaluate(timeOverlay, ["move", ...corner] as const),
    8,
  );
  await hand.press("Escape");
  // The events sent from within the page do not move the real mouse, so it still stands on the
  // corner and takes hold of it.
  await page.mouse.down();
  reportAgainstYardstick(
    "a drag step, from its answer",
    await overlay.evaluate(timeOverlay, ["drag", ...corner] as const),
    16,
  );
  await page.mouse.up();
  await hand.placeOf([0, 0]);
  reportAgainstYardstick(
    "a frame of the camera",
    await overlay.evaluate(timeOverlay, ["zoom", ...corner] as const),
    16,
  );
});
