/** What the real agent programs printed in two turns each: one that builds, and one that continues it. */
import { readFileSync } from "node:fs";

import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

/** With the host's own records, as the window gets them. */
export const recordedTurns = (provider: AgentProvider): readonly Readonly<Record<string, unknown>>[] =>
  readFileSync(new URL(`recorded/${provider}.jsonl`, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .map((line) => JSON.parse(line));
