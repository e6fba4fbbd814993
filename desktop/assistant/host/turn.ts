/*
 * Runs one turn of an agent program, from the check of its executable to the final event. A token
 * issued for the thread lets the tool server call back; it goes into the command that turnCommand
 * builds and is revoked when the turn ends, is stopped or fails to start. While the process runs,
 * readLine turns its JSON lines into trace entries, conversation ids and events. When it exits,
 * end settles the outcome, closes the trace and emits the last event, after which the returned
 * promise resolves.
 */
import { join } from "node:path";
import { stripVTControlCharacters } from "node:util";

import { isRecord } from "#foundation/basics/values/value-tests.ts";

import { atomicWrite } from "../../files/atomic-write.ts";
import type { AgentProgram } from "../programs/agent-program.ts";
import { AGENT_PROGRAMS } from "../programs/agent-programs.ts";
import { hashFile } from "../programs/hash-file.ts";

import type { FoundProgram } from "./found-programs.ts";
import type { HarnessHostOptions } from "./harness-options.ts";
import { type AgentExit, runAgent } from "./run-agent.ts";
import { isNativeId } from "./thread-bindings.ts";
import { openTurnTrace } from "./turn-trace.ts";

export interface TurnSession extends FoundProgram {
  readonly threadId: string;
  /** The thread's own folder. */
  readonly workspace: string;
  readonly systemPrompt: string;
  /** What the agent program calls the conversation; null until it has said so. */
  readonly nativeId: string | null;
}

export interface TurnRequest {
  readonly turnId: string;
  readonly prompt: string;
  readonly model?: string;
  readonly effort?: string;
}

interface TurnEvents {
  readonly emit: (payload: object) => void;
  /** Null when the agent program has lost the conversation. */
  readonly onNativeId: (id: string | null) => void;
  /**
   * Called once the outcome is settled, right before the final event is emitted.
   */
  readonly beforeEnd: () => void;
}

const MAX_DETAIL_CHARS = 4000;
const DETAIL_LINES = 6;

/**
 * Gives the agent a message. Resolves once it has it, with a promise of the end; fails when it could not even be
 * started as intended.
 */
export async function startTurn(
  options: HarnessHostOptions,
  session: TurnSession,
  request: TurnRequest,
  stopping: AbortSignal,
  { emit, onNativeId, beforeEnd }: TurnEvents,
): Promise<{ readonly ended: Promise<void> }> {
  const { identity, launch, threadId, workspace, systemPrompt, nativeId } = session;
  const { turnId, prompt } = request;
  const hash = await hashFile(launch.identityFile).catch(() => null);
  // A file that can't be read gives null and is refused like a changed one. This comes before the
  // token is issued, so there is nothing to revoke yet.
  if (hash !== identity.canonicalExecutableHash) {
    throw new Error("The agent CLI changed since it was found; refresh the list.");
  }

  const program = AGENT_PROGRAMS[identity.provider];
  const token = options.tools.issue(threadId);
  const revokeToken = (): void => options.tools.revoke(token);
  // An agent that was stopped may take seconds to end.
  stopping.addEventListener("abort", revokeToken);
  const hideToken = (text: string): string => text.replaceAll(token, "<token>");
  try {
    const { args, env } = await turnCommand(options, session, request, program, token);
    const trace = await openTurnTrace(options.traceDir, turnId, {
      provider: identity.provider,
      version: identity.version,
      threadId,
      resumed: nativeId !== null,
      systemPrompt,
      prompt,
    });
    const startedAt = Date.now();
    const end = ({ exitCode, hasFailed, errors }: AgentExit): void => {
      revokeToken();
      // A stop wins over a failure: a process ended by the stop may exit with an error, yet the
      // turn counts as interrupted.
      const type = stopping.aborted ? "turn.interrupted" : hasFailed ? "turn.failed" : "turn.completed";
      const words = hideToken(stripVTControlCharacters(errors)).trim();
      trace.end({ turn: type, exitCode, elapsedMs: Date.now() - startedAt, stderr: words.slice(-MAX_DETAIL_CHARS) });
      if (type === "turn.failed" && words.includes(program.lostConversation)) onNativeId(null);
      // Takes the last six lines first, then at most 4000 characters from their start. Of ten
      // lines, the fifth to the tenth remain.
      const detail = words.split("\n").slice(-DETAIL_LINES).join("\n").slice(0, MAX_DETAIL_CHARS);
      beforeEnd();
      const hasDetail = type === "turn.failed" && detail !== "";
      emit({ type, turn_id: turnId, exit_code: exitCode, ...(hasDetail && { detail }) });
    };
    const readLine = (line: string): void => {
      // The token is masked before the line reaches the trace, the parser and the events, so none
      // of them gets it.
      const text = hideToken(line.trim());
      // Others are banners and warnings.
      if (!text.startsWith("{")) return;
      trace.line(text);
      const record = parseRecord(text);
      if (!record) return;
      const id = program.nativeIdOf(record);
      if (isNativeId(id)) onNativeId(id);
      emit(record);
    };

    // A stop during the awaits above starts no process. The turn still goes through end, which
    // revokes the token, closes the trace and emits turn.interrupted, with no turn.started before
    // it.
    if (stopping.aborted) return { ended: Promise.resolve({ exitCode: null, hasFailed: false, errors: "" }).then(end) };
    const running = runAgent({
      launch,
      args,
      // Some work there, and not in the folder in which they are started.
      env: { ...(options.env ?? process.env), ...env, PWD: workspace },
      workspace,
      // Otherwise it may be a command of the program, such as one that forgets the conversation.
      prompt: prompt.startsWith("/") ? `\n${prompt}` : prompt,
      platform: options.platform ?? process.platform,
      stopping,
      onLine: readLine,
      onLimit: (code, message) => emit({ type: "error", code, message }),
    });
    emit({ type: "turn.started", turn_id: turnId });
    return { ended: running.then(end) };
  } catch (error) {
    revokeToken();
    throw error;
  }
}

async function turnCommand(
  { dataDir, tools, mcpServerCommand, mcpServerScript, env: userEnv, platform }: HarnessHostOptions,
  { identity, workspace, systemPrompt, nativeId }: TurnSession,
  { model, effort }: TurnRequest,
  program: AgentProgram,
  token: string,
): Promise<ReturnType<AgentProgram["turn"]>> {
  const env = { ORVK_TOOL_URL: tools.url, ORVK_TOOL_TOKEN: token };
  const toolServer = { command: mcpServerCommand, script: mcpServerScript, env };
  const toolServerFile = join(workspace, "orvk-mcp.json");
  const orvk = { type: "stdio", command: mcpServerCommand, args: [mcpServerScript], env };
  // Holds the token of this turn, hence the owner-only mode, and is written anew for each turn. It
  // must be there before the agent starts, since Claude's arguments name it.
  await atomicWrite(toolServerFile, JSON.stringify({ mcpServers: { orvk } }), { mode: 0o600 });
  const turn = program.turn({ workspace, systemPrompt, nativeId, model, effort, toolServer, toolServerFile });
  const home = join(dataDir, `${identity.provider}-home`);
  const homeEnv = await program.makeHome?.(home, userEnv ?? process.env, platform ?? process.platform);
  // Variables of the home win over those of the turn. Without makeHome, homeEnv is undefined and
  // the spread adds nothing.
  return { ...turn, env: { ...turn.env, ...homeEnv } };
}

function parseRecord(text: string): Readonly<Record<string, unknown>> | null {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}
