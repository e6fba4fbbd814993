import { mkdtempSync, rmSync, symlinkSync, truncateSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { expect, it, onTestFinished } from "vitest";

import { SCRIPTED_AGENT, writeAgentScript } from "#test/support/agents/agent-script.ts";
import { AssistantClient } from "#test/support/agents/assistant-client.ts";
import { buildToolServerScript } from "#test/support/agents/tool-server-script.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";

/** As large as the programs are, each of which is read before it is started. */
const PROGRAM_BYTES = 330 * 1024 ** 2;
const TURNS = 7;

it("never keeps the main process busy while it starts an agent", async () => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-start-"));
  const program = join(folder, "claude");
  writeFileSync(program, `#!/bin/sh\nexec node "${SCRIPTED_AGENT}" "$@"\n`, { mode: 0o755 });
  truncateSync(program, PROGRAM_BYTES);
  symlinkSync(process.execPath, join(folder, "node"));
  const { SCRIPTED_AGENT: script } = writeAgentScript(folder, { Go: ["Done"] });
  const env = { HOME: folder, PATH: folder, SCRIPTED_AGENT: script };
  const client = new AssistantClient(folder, { env, mcpServerScript: await buildToolServerScript(folder) });
  onTestFinished(async () => {
    await client.assistant.stop();
    rmSync(folder, { recursive: true, maxRetries: 20, retryDelay: 100 });
  });
  const { sessionId } = await client.openSession();

  const pauses: number[] = [];
  for (let turn = 0; turn < TURNS; turn += 1) {
    const delays = monitorEventLoopDelay({ resolution: 1 });
    delays.enable();
    // oxlint-disable-next-line no-await-in-loop -- one turn at a time
    expect(await client.runTurn(sessionId, "Go", `${turn}`)).toMatchObject({ type: "turn.completed" });
    delays.disable();
    pauses.push(delays.max / 1e6);
  }
  const median = pauses.toSorted((a, b) => a - b)[TURNS >> 1] ?? Infinity;
  reportAgainstYardstick("the longest pause of the main process while a turn starts", median, 50);
});
