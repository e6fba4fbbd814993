import { StringDecoder } from "node:string_decoder";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { createLineReader } from "#foundation/basics/text/line-reader.ts";

import type { HarnessLaunch } from "../programs/find-program.ts";
import { killTree } from "../programs/kill-tree.ts";
import { startProgram } from "../programs/start-program.ts";

const MAX_TURN_MS = 30 * 60_000;
const MAX_TURN_OUTPUT_BYTES = 32 * 1024 ** 2;
const KEPT_ERRORS = 8192;

export interface AgentRun {
  readonly launch: HarnessLaunch;
  readonly args: readonly string[];
  readonly env: NodeJS.ProcessEnv;
  readonly workspace: string;
  readonly prompt: string;
  readonly platform: NodeJS.Platform;
  /** Ends the program and all that it has started. */
  readonly stopping: AbortSignal;
  readonly onLine: (line: string) => void;
  /** The program is ended because it does too much; the sentence says of what. */
  readonly onLimit: (code: "turnTimeLimit" | "outputLimit", message: string) => void;
}

export interface AgentExit {
  /** Null when it was ended by a signal, or never started. */
  readonly exitCode: number | null;
  readonly hasFailed: boolean;
  /** The end of what it wrote to its standard error, or why it could not be started. */
  readonly errors: string;
}

/** Gives an agent program one message, and resolves once it has ended. It is running when this returns. */
export async function runAgent(run: AgentRun): Promise<AgentExit> {
  const { launch, args, env, workspace, prompt, platform, stopping, onLine, onLimit } = run;
  let errors = "";
  let isOverLimit = false;
  let outputBytes = 0;
  let timer: NodeJS.Timeout | undefined;
  try {
    const child = startProgram(launch, args, { env, cwd: workspace, platform });
    const stop = (): void => void killTree(child, platform);
    const stopAtLimit: AgentRun["onLimit"] = (code, message) => {
      if (isOverLimit) return;
      isOverLimit = true;
      onLimit(code, message);
      stop();
    };
    stopping.addEventListener("abort", stop, { once: true });
    timer = setTimeout(
      stopAtLimit,
      MAX_TURN_MS,
      "turnTimeLimit",
      "The turn ran longer than 30 minutes and was stopped.",
    );

    const lines = createLineReader(onLine);
    const decoder = new StringDecoder("utf8");
    child.stdout.on("data", (chunk: Buffer) => {
      outputBytes += chunk.length;
      if (outputBytes <= MAX_TURN_OUTPUT_BYTES) lines.read(decoder.write(chunk));
      else stopAtLimit("outputLimit", "The agent CLI wrote too much output and was stopped.");
    });
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      errors = (errors + text).slice(-KEPT_ERRORS);
    });
    // A program that has ended doesn't read it.
    child.stdin.on("error", () => {}).end(prompt);
    const exitCode = await new Promise<number | null>((resolve, reject) => {
      child.once("error", reject).once("close", resolve);
    });
    lines.read(decoder.end());
    lines.end();
    return { exitCode, hasFailed: exitCode !== 0 || isOverLimit, errors };
  } catch (error) {
    return { exitCode: null, hasFailed: true, errors: errorText(error) };
  } finally {
    clearTimeout(timer);
  }
}
