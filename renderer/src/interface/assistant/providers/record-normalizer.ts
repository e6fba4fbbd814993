/*
 * Chooses the record normalizer that fits an agent's stream.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import { claudeRecordNormalizer } from "./claude-records.ts";
import { codexRecordNormalizer } from "./codex-records.ts";
import { openCodeRecordNormalizer } from "./opencode-records.ts";
import type { RecordNormalizer } from "./provider-record.ts";

/**
 * Holds factories, not finished normalizers: OpenCode's remembers labels by call id, and a shared
 * one would mix up conversations.
 */
const NORMALIZERS: Readonly<Record<AgentProvider, () => RecordNormalizer>> = {
  codex: codexRecordNormalizer,
  claude: claudeRecordNormalizer,
  opencode: openCodeRecordNormalizer,
};

/** A fresh one for each conversation that is listened to. */
export const createRecordNormalizer = (provider: AgentProvider): RecordNormalizer => NORMALIZERS[provider]();
