/*
 * Measures what one tool call adds to an agent's turn, and reports it beside the mean time of a
 * `document.get` request sent straight to the window. Two scripted turns run on the same page, one
 * with a single call and one with 101, so that the costs which every turn has cancel out in the
 * difference.
 */
import { it } from "vitest";

import { writeAgentScript } from "../support/agents/agent-script.ts";
import { sendFromPage } from "../support/agents/page-turns.ts";
import { report } from "../support/bench/report.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

const CALLS = 100;

it("carries an agent's call to the window and back in a moment", async () => {
  const home = createAppHome();
  // One more than CALLS, since the shorter turn makes a call too: 101 − 1 leaves the 100 that the
  // difference is divided by.
  const calls = Array.from({ length: CALLS + 1 }, () => ({ call: "orvk_methods" }));
  const env = writeAgentScript(home.folder, { "Call once": calls.slice(0, 1), "Call often": calls });
  const { page } = await home.start([], env);
  await page.getByRole("button", { name: "New project" }).click();
  const ask = await agentIn(page, "Untitled");
  // Not timed, so that what only a first request costs stays out of the mean.
  await ask("document.get");
  const startedAt = performance.now();
  // oxlint-disable-next-line no-await-in-loop -- one after the other, as the agent does
  for (let count = 0; count < CALLS; count += 1) await ask("document.get");
  const reference = (performance.now() - startedAt) / CALLS;

  const once = await sendFromPage(page, "Call once", { untilEnd: true });
  const often = await sendFromPage(page, "Call often", { untilEnd: true });
  const ours = (Number(often.duration) - Number(once.duration)) / CALLS;
  report({
    what: "a call of an agent's tool",
    ours,
    reference,
    referenceIs: "a request of Agent Access",
    limit: 3,
    aim: 15,
  });
});
