/*
 * Has an agent carve a medallion in the window, saves it on closing and opens it in a second
 * start, where the list of reliefs must be the same. The second window then serves to check which
 * requests an agent may make once there are unsaved changes.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { makeMedallion } from "../support/program/medallion.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

import { projectText } from "./unsaved-work.ts";

it.skipIf(lacksJudge("admesh", "prusa-slicer"))(
  "an agent carves a medallion, which opens again unchanged",
  { timeout: 300_000 },
  async () => {
    const home = createAppHome();
    const file = join(home.folder, "medallion.orvk");
    writeFileSync(file, projectText("Medallion"));
    const first = await home.start([file]);
    const ask = await agentIn(first.page, "Medallion");
    await makeMedallion(ask);
    // However many requests the medallion took, they must have left a single relief worker
    // running.
    expect(first.page.workers().filter((worker) => worker.url().includes("relief.worker"))).toHaveLength(1);
    const reliefs = await ask("relief.list");
    await first.page.click("[aria-label=Close]");
    await first.page.click("button:text-is('Save')");
    expect(await first.ended).toBe(0);

    const { page } = await home.start([file]);
    const askAgain = await agentIn(page, "Medallion");
    expect(await askAgain("relief.list")).toEqual(reliefs);
    await page.click("[aria-label='Toggle items panel']");
    await page.getByText("Rosette").first().waitFor();
    // Agents may not discard unsaved changes.
    const text = Object(await askAgain("project.save")).text;
    expect(await askAgain("project.open", { text })).toMatchObject({ projectName: "Medallion" });
    // The deletion is an unsaved change, so the request for a new project is now refused, whereas
    // opening a project just before it went through.
    await askAgain("relief.delete", { reliefId: "relief-1" });
    expect(await askAgain("project.new")).toMatchObject({ code: "confirmationRequired" });
  },
);
