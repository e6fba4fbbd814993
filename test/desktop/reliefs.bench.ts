/*
 * Measures how long the page's longest task is while an agent has a relief of 2000 × 2000 samples
 * denoised. The relief is computed here, written into a project file and opened by the program,
 * and the request then runs inside the recording of tasks. A long task on the page would keep the
 * window from reacting.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { tasksDuring } from "../support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";
import { reliefOf, roundLoop } from "../support/values/reliefs.ts";

import { projectText } from "./unsaved-work.ts";

test("the window stays free while the largest relief is denoised", { timeout: 600_000 }, async () => {
  const relief = reliefOf(2000, 2000, (i, j) => Math.sin(i / 9) * Math.cos(j / 7), {
    px: 0.2,
    outline: [roundLoop(200, 200, 199, 720)],
  });
  // JSON has no form for the bytes of a typed array, so the samples go into the file as base64
  // text.
  const heights = Buffer.from(relief.heights.buffer).toString("base64");
  // Hidden, since drawing six million triangles without a graphics card is not what is measured here.
  const reliefs = [{ ...relief, id: "relief-1", name: "Waves", heights, hidden: true }];
  const home = createAppHome();
  writeFileSync(join(home.folder, "waves.orvk"), JSON.stringify({ ...JSON.parse(projectText("Waves")), reliefs }));
  const { page } = await home.start(["waves.orvk"]);
  const ask = await agentIn(page, "Waves");
  expect(await ask("relief.list")).toHaveLength(1);
  const tasks = await tasksDuring(page, async () => {
    // Checked within the recording, so that a request that fails cannot pass for a quick one.
    expect(await ask("relief.denoise", { reliefId: "relief-1" })).toMatchObject({ nx: 2000 });
  });
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  reportAgainstYardstick(
    "processor time of the page's longest task while 2000 × 2000 samples are denoised",
    longest,
    100,
  );
});
