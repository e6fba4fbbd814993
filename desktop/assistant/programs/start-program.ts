import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";

import type { HarnessLaunch } from "./find-program.ts";

interface StartOptions {
  readonly env: NodeJS.ProcessEnv;
  readonly cwd?: string;
  readonly platform: NodeJS.Platform;
}

/** Starts a program that `killTree` can end with all that it starts. May throw at once, such as for a NUL in a text. */
export const startProgram = (
  launch: HarnessLaunch,
  args: readonly string[],
  { env, cwd, platform }: StartOptions,
): ChildProcessWithoutNullStreams =>
  spawn(launch.command, [...launch.prefixArgs, ...args], {
    env: { ...env, ...launch.env },
    cwd,
    stdio: "pipe",
    windowsHide: true,
    // It then leads a process group of its own.
    detached: platform !== "win32",
  });
