/** What the real agent programs printed in turns with a model that did as it was told. */
import { readFileSync } from "node:fs";

import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

type Records = readonly Readonly<Record<string, unknown>>[];

/** A turn that builds and one that continues it, with the host's own records, as the window gets them. */
export const recordedTurns = (provider: AgentProvider): Records => readRecords(provider);

/** A turn in which the model's server refuses the key. */
export const recordedRefusal = (provider: AgentProvider): Records => readRecords(`${provider}-refused`);

const readRecords = (name: string): Records =>
  readFileSync(new URL(`recorded/${name}.jsonl`, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .map((line) => JSON.parse(line));
