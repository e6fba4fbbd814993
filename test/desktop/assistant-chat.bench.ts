/*
 * Measures how long the page is busy when an answer arrives in a chat that is already long. A
 * project with 400 saved messages is opened, a scripted agent sends 40 more answers, and the
 * page's tasks are recorded until the last text shows. The median of the longest 40 is reported
 * against the length of a frame.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { writeAgentScript, type AgentStep } from "../support/agents/agent-script.ts";
import { tasksDuring } from "../support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { createAppHome } from "../support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

const FRAME_MS = 16;
const ANSWERS = 40;
const at = "2026-01-01T00:00:00.000Z";

const ANSWER = "The **plate** has:\n- four holes of `5 mm`\n- a rim\n\n| a | b |\n|---|---|\n| 1 | 2 |\n";
const EVENTS = Array.from({ length: 400 }, (_, n) => ({
  kind: "message",
  id: `${n}`,
  role: n % 2 ? "assistant" : "user",
  text: ANSWER,
  at,
}));
const SESSION = {
  id: "s",
  name: "Long",
  provider: "claude",
  createdAt: at,
  updatedAt: at,
  state: "idle",
  events: EVENTS,
};

test("a new event in a chat of 400 rows", async () => {
  const home = createAppHome();
  const project = { ...JSON.parse(projectText("Long")), assistantSessions: [SESSION] };
  writeFileSync(join(home.folder, "long.orvk"), JSON.stringify(project));
  // The pause after each answer lets it arrive by itself, and its number makes each text
  // different.
  const answers = Array.from({ length: ANSWERS }, (_, n): readonly AgentStep[] => [`${ANSWER} ${n}`, { wait: 50 }]);
  const { page } = await home.start(
    ["long.orvk"],
    writeAgentScript(home.folder, { Go: [{ wait: 3000 }, ...answers.flat(), "The end"] }),
  );
  await page.getByRole("button", { name: "Assistant", exact: true }).click();
  const prompt = page.getByLabel("Agent prompt");
  await prompt.fill("Go");
  await page.getByRole("button", { name: "Send" }).click();
  await page.getByRole("button", { name: "Stop", exact: true }).waitFor();
  // The chat has opened, and the agent not yet begun.
  await page.waitForTimeout(1500);
  // The script waits 3000 ms before its first answer and the test only 1500, so recording starts
  // ahead of the answers.
  const tasks = await tasksDuring(page, () => page.getByText("The end").waitFor());
  // Microseconds become milliseconds, longest first. Index 20 is then read; with 20 tasks or fewer
  // it is missing, and Infinity is reported.
  const times = tasks.map(({ tdur = 0 }) => tdur / 1000).toSorted((a, b) => b - a);
  // The longest tasks are those that take the answers in: half of them took longer.
  reportAgainstYardstick("a new event in a chat of 400 rows", times[ANSWERS / 2] ?? Infinity, FRAME_MS);
});
