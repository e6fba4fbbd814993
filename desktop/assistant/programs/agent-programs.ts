/*
 * Maps each provider to its program, so that callers run a turn without knowing which one it is.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { AgentProgram } from "./agent-program.ts";
import { claude } from "./claude.ts";
import { codex } from "./codex.ts";
import { opencode } from "./opencode.ts";

export const AGENT_PROGRAMS: Readonly<Record<AgentProvider, AgentProgram>> = { codex, claude, opencode };
