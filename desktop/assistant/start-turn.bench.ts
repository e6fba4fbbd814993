/*
 * Measures the longest stall of the event loop during an agent's turn, and next to it the stall
 * while plain Node is spawned. Both are taken alternately in one process, and their medians go to
 * the report. The agent is a short shell script, stretched to a large file, that hands over to a
 * scripted one.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, symlinkSync, truncateSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { setTimeout as delay } from "node:timers/promises";
import { expect, it, onTestFinished } from "vitest";

import { SCRIPTED_AGENT, writeAgentScript } from "../../test/support/agents/agent-script.ts";
import { AssistantClient } from "../../test/support/agents/assistant-client.ts";
import { buildToolServerScript } from "../../test/support/agents/tool-server-script.ts";
import { report } from "../../test/support/bench/report.ts";
import { removeFolder } from "../../test/support/files/remove-folder.ts";

/** As large as the programs are, each of which is read before it is started. */
const PROGRAM_BYTES = 330 * 1024 ** 2;
const TURNS = 9;

/** How long the process heard nothing while it did that, in milliseconds. */
async function longestPause(act: () => Promise<unknown>): Promise<number> {
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  // It measures from its second tick on.
  await delay(10);
  await act();
  delays.disable();
  // The histogram counts in nanoseconds.
  return delays.max / 1e6;
}

/**
 * Of nine values this takes the fifth, of an even number the upper middle one. An empty list gives
 * Infinity, which can't pass for a good result.
 */
const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Infinity;

it("never keeps the main process busy while it starts an agent", async () => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-start-"));
  const program = join(folder, "claude");
  writeFileSync(program, `#!/bin/sh\nexec node "${SCRIPTED_AGENT}" "$@"\n`, { mode: 0o755 });
  // Fills the file up with zero bytes. The shell doesn't get to run them, since exec has replaced
  // it by then.
  truncateSync(program, PROGRAM_BYTES);
  // PATH holds this folder alone, so the script's "node" has to be found here.
  symlinkSync(process.execPath, join(folder, "node"));
  const { SCRIPTED_AGENT: script } = writeAgentScript(folder, { Go: ["Done"] });
  const env = { HOME: folder, PATH: folder, SCRIPTED_AGENT: script };
  const client = new AssistantClient(folder, { env, mcpServerScript: await buildToolServerScript(folder) });
  onTestFinished(async () => {
    await client.assistant.stop();
    await removeFolder(folder);
  });
  const { sessionId } = await client.openSession();

  const [ours, others]: [number[], number[]] = [[], []];
  for (let turn = 0; turn < TURNS; turn += 1) {
    /* oxlint-disable no-await-in-loop -- in turn, so that both meet the same load */
    others.push(await longestPause(() => once(spawn(process.execPath, ["--version"]), "close")));
    // A turn that doesn't complete fails the test, so a quick failure can't count as a short
    // pause.
    ours.push(
      await longestPause(async () =>
        expect(await client.runTurn(sessionId, "Go", `${turn}`)).toMatchObject({ type: "turn.completed" }),
      ),
    );
    /* oxlint-enable no-await-in-loop */
  }
  report({
    what: "the main process's longest pause while a turn starts",
    ours: median(ours),
    reference: median(others),
    referenceIs: "while any program starts",
    limit: 3,
    aim: 50,
  });
});
