import { accessSync, constants } from "node:fs";
import { delimiter, join, resolve } from "node:path";

import { runProcess } from "#desktop/processes/run-process.ts";
import { LONGEST_TIMER_MS } from "#foundation/basics/values/longest-timer.ts";
import type { RunFfmpeg } from "#interface/agent-api/session/session-host.ts";

import { withChildProcesses } from "./child-processes.ts";

const PROGRAM = process.platform === "win32" ? "ffmpeg.exe" : "ffmpeg";

/** The user's own ffmpeg, which the environment names or the search path holds; null when there is none. */
export function findFfmpeg(): RunFfmpeg | null {
  const named = process.env["VOVAROVAD_FFMPEG"];
  const folders = (process.env["PATH"] ?? "").split(delimiter).filter((folder) => folder !== "");
  const program = named ? resolve(named) : folders.map((folder) => join(folder, PROGRAM)).find(isProgram);
  return program === undefined
    ? null
    : // A long video may take hours.
      (args) => withChildProcesses(() => runProcess(program, args, process.cwd(), LONGEST_TIMER_MS));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
