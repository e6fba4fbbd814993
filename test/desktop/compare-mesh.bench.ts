/*
 * Times the comparison of a drilled plate with a much finer mesh of itself, from the key press to
 * the verdict in the page. The mesh is made from the same steps in a kernel session of the test's
 * own, written as STL and dropped on the window. The stopwatch runs inside the page, while the
 * page's tasks are recorded from outside until the drawing afterwards is over.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { triangleCount, triangleOf } from "#foundation/geometry/triangles/indexed-mesh.ts";

import { tasksDuring } from "../support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { binaryStl } from "../support/files/sample-meshes.ts";
import { openKernelSession } from "../support/kernel/kernel-session.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "../support/kernel/solid-steps.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

/** Until the view has drawn what came, and the recovery copy is written. */
const AFTERMATH_MS = 5000;

/**
 * A grid of 15 by 15 whose centres run from 10 to 150 both ways; n = 16 gives [20, 20, 3].
 */
const HOLES = Array.from({ length: 225 }, (_, n) => [10 + 10 * (n % 15), 10 + 10 * Math.floor(n / 15), 3] as const);
const STEPS = [
  sketchStep("outline", rectangle([0, 0], 160, 160)),
  extrudeStep("plate", "outline", { distance: 5 }),
  sketchStep("discs", circles(...HOLES)),
  extrudeStep("holes", "discs", { operation: "cut", distance: 5 }),
];

async function fineStl(): Promise<Uint8Array> {
  const session = await openKernelSession();
  const exported = await session.exportMesh(STEPS, { tolerance: 0.005, angularTolerance: 0.1 });
  const triangles = exported.flatMap(({ mesh }) =>
    Array.from({ length: triangleCount(mesh) }, (_, at) => triangleOf(mesh, at)),
  );
  // Guards the size of the load: a coarser mesh would make the comparison quicker without the
  // program being any better.
  expect(triangles.length).toBeGreaterThanOrEqual(110_000);
  return binaryStl(triangles);
}

/** In the page: the time from the next key to the verdict. Asking from outside would wait for pictures too. */
function watchForVerdict(): { readonly time: Promise<number> } {
  let start = 0;
  // Capturing at the window starts the clock before handlers further down run, and `once` keeps
  // later keys from setting it anew.
  addEventListener("keydown", () => (start = performance.now()), { capture: true, once: true });
  const time = new Promise<number>((resolve) => {
    // The observer is never disconnected; resolving the promise a second time changes nothing.
    new MutationObserver(() => {
      if (document.body.textContent.includes("Within tolerance")) resolve(performance.now() - start);
    }).observe(document.body, { childList: true, subtree: true });
  });
  // Wrapped in an object because `evaluateHandle` awaits a bare promise, and the key that starts
  // the clock is pressed only after it returns.
  return { time };
}

test("a plate with 225 holes is compared with its own fine mesh", { timeout: 300_000 }, async () => {
  const home = createAppHome();
  writeFileSync(
    join(home.folder, "plate.orvk"),
    JSON.stringify({ ...JSON.parse(projectText("Plate")), features: STEPS, viewState: { panels: { items: true } } }),
  );
  writeFileSync(join(home.folder, "plate.stl"), await fineStl());
  const { page } = await home.start(["plate.orvk"]);
  page.setDefaultTimeout(120_000);
  await page.locator("[data-row-key^='body:']").waitFor();
  await dropFiles(page, join(home.folder, "plate.stl"));
  await page.getByText(/^Imported /u).waitFor();
  await page.waitForTimeout(AFTERMATH_MS);
  await page.keyboard.press("Control+F");
  await page.keyboard.type("Compare with Mesh");
  await page.getByRole("option", { name: /^Compare with Mesh/u, disabled: false }).waitFor();

  // Set up after the command's name is typed, so that the next key is the Enter that runs it.
  const watch = await page.evaluateHandle(watchForVerdict);
  let took = 0;
  const tasks = await tasksDuring(page, async () => {
    await page.keyboard.press("Enter");
    took = await watch.evaluate(({ time }) => time);
    // Still within the recording, so that the work after the verdict counts towards the longest
    // task.
    await page.waitForTimeout(AFTERMATH_MS);
  });
  reportAgainstYardstick("comparing a plate of 225 holes with its fine mesh, with heat maps", took, 3000);
  // `tdur` is a task's processor time in microseconds, so 50,000 becomes 50 ms. A task without it
  // counts as 0.
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  reportAgainstYardstick("processor time of the page's longest task meanwhile", longest, 50);
});
