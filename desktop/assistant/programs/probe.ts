/*
 * Runs a program once and gathers what it prints. The child is started, its input closed, both
 * outputs are collected and its end is awaited, while a timer kills the whole process tree when
 * the time is up. A failed start becomes a result too, with its message in stderr.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";

import type { HarnessLaunch } from "./find-program.ts";
import { killTree } from "./kill-tree.ts";
import { startProgram } from "./start-program.ts";

export interface ProbeResult {
  /** Null when it was never started, or ended by a signal. */
  readonly exitCode: number | null;
  readonly stdout: string;
  readonly stderr: string;
  readonly timedOut: boolean;
}

const USUAL_OUTPUT = 64 * 1024;

/** Asks a program something that it answers at once. Never fails. */
export async function captureProcess(
  launch: HarnessLaunch,
  args: readonly string[],
  timeoutMs: number,
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
  maxOutput = USUAL_OUTPUT,
): Promise<ProbeResult> {
  const texts = { stdout: "", stderr: "" };
  let timedOut = false;
  let timer: NodeJS.Timeout | undefined;
  try {
    const child = startProgram(launch, args, { env, platform });
    timer = setTimeout(() => {
      timedOut = true;
      void killTree(child, platform);
    }, timeoutMs);
    // It need not read this.
    child.stdin.on("error", () => {}).end();
    for (const [name, limit] of [["stdout", maxOutput] as const, ["stderr", USUAL_OUTPUT] as const]) {
      child[name].setEncoding("utf8").on("data", (text: string) => {
        // The limit is tested before a chunk is added, so a text may exceed it by part of a chunk.
        // Later chunks are dropped but still read, so the child doesn't block on a full pipe.
        if (texts[name].length < limit) texts[name] += text;
      });
    }
    const exitCode = await new Promise<number | null>((resolve, reject) => {
      child.once("error", reject).once("close", resolve);
    });
    return { exitCode, ...texts, timedOut };
  } catch (error) {
    return { exitCode: null, ...texts, stderr: texts.stderr || errorText(error), timedOut };
  } finally {
    clearTimeout(timer);
  }
}
