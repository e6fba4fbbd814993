import { accessSync, constants } from "node:fs";
import { delimiter, join, resolve } from "node:path";

import { runProcess } from "#desktop/processes/run-process.ts";
import type { RunFfmpeg } from "#interface/agent-api/session/session-host.ts";

import { withChildProcesses } from "./child-processes.ts";

/** Timers know no longer times: a long video may take hours. */
const LONGEST_TIMEOUT_MS = 2 ** 31 - 1;
const PROGRAM = process.platform === "win32" ? "ffmpeg.exe" : "ffmpeg";

/** The user's own ffmpeg, which the environment names or the search path holds; null when there is none. */
export function findFfmpeg(environment: NodeJS.ProcessEnv = process.env): RunFfmpeg | null {
  const named = environment["VOVAROVAD_FFMPEG"];
  const folders = (environment["PATH"] ?? "").split(delimiter).filter((folder) => folder !== "");
  const program = named ? resolve(named) : folders.map((folder) => join(folder, PROGRAM)).find(isProgram);
  return program === undefined
    ? null
    : (args) => withChildProcesses(() => runProcess(program, args, process.cwd(), LONGEST_TIMEOUT_MS));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
