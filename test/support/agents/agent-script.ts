/** Tells the stand-in for an agent program (`scripted-agent.mjs`) what to do about which message. */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export type AgentStep =
  /** The agent says this. */
  | string
  /** It calls one of the program's tools, such as "orvk_call", and waits for the result. */
  | { readonly call: string; readonly arguments?: unknown }
  /** It prints a record, or a line that is none. */
  | { readonly print: unknown }
  /** Codex runs this JavaScript, which can call all of its tools. Only its model can ask for that. */
  | { readonly run: string }
  /** For so many milliseconds. */
  | { readonly wait: number }
  /** It writes this to its standard error, and ends. */
  | { readonly fail: string; readonly code?: number };

/** By a part of the user's message; the one found last in the prompt counts. */
export type AgentScript = Readonly<Record<string, readonly AgentStep[]>>;

export const SCRIPTED_AGENT = fileURLToPath(new URL("scripted-agent.mjs", import.meta.url));

/** Answers the environment in which the program runs the scripted agent. The folder's script may be written anew. */
export function writeAgentScript(folder: string, script: AgentScript) {
  const file = join(folder, "agent-script.json");
  writeFileSync(file, JSON.stringify(script));
  return { KORVATH_ASSISTANT_TEST_HARNESS: SCRIPTED_AGENT, SCRIPTED_AGENT: file };
}
