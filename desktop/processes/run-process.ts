import { type ChildProcess, spawn, spawnSync } from "node:child_process";

import { errorText } from "#foundation/basics/text/error-text.ts";

export interface ProcessRun {
  /** Null when it was never started, or ended by a signal. */
  readonly code: number | null;
  /** The end of all that it printed. */
  readonly output: string;
  readonly timedOut: boolean;
}

const KEPT_OUTPUT = 16_384;
/** From the request to end until it is killed. */
const GRACE_MS = 5000;

const isWindows = process.platform === "win32";
const running = new Set<ChildProcess>();

export function killRunningProcesses(): void {
  for (const child of running) signalAll(child, "SIGKILL");
}

// Their own process groups would let them outlive the program.
process.on("exit", killRunningProcesses);

/** Runs a program to its end or to the time limit. Never fails. */
export const runProcess = (command: string, args: readonly string[], cwd: string, timeoutMs: number) =>
  new Promise<ProcessRun>((resolve) => {
    const child = spawn(command, args, { cwd, detached: !isWindows, windowsHide: true, stdio: "pipe" });
    running.add(child);
    let output = "";
    let timedOut = false;
    let timer = setTimeout(() => {
      timedOut = true;
      signalAll(child, "SIGTERM");
      timer = setTimeout(() => {
        signalAll(child, "SIGKILL");
        end(null);
      }, GRACE_MS);
    }, timeoutMs);
    function end(code: number | null): void {
      clearTimeout(timer);
      running.delete(child);
      resolve({ code, output, timedOut });
    }
    const keep = (text: string): void => {
      output = (output + text).slice(-KEPT_OUTPUT);
    };
    child.on("close", end);
    child.on("error", (error) => {
      keep(`\n${errorText(error)}`);
      end(null);
    });
    child.stdin.destroy();
    for (const stream of [child.stdout, child.stderr]) stream.setEncoding("utf8").on("data", keep);
  }).catch((error: unknown): ProcessRun => ({ code: null, output: `\n${errorText(error)}`, timedOut: false }));

/** The program and all that it started: a launcher's child would keep the pipes open. */
function signalAll({ pid }: ChildProcess, signal: "SIGTERM" | "SIGKILL"): void {
  if (pid === undefined) return;
  try {
    if (isWindows) spawnSync("taskkill", ["/PID", String(pid), "/T", "/F"], { windowsHide: true });
    else process.kill(-pid, signal);
  } catch {
    // They have ended already.
  }
}
