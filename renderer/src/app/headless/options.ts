/*
 * Turns the command line into checked options, or into the word for a text to show instead.
 * Whatever makes no sense throws an error whose message is meant for the user. The help text takes
 * its lists from the same constants as the checks, so the two can't drift apart.
 */
import { parseArgs } from "node:util";

import { LONGEST_TIMER_MS } from "#foundation/basics/values/longest-timer.ts";
import type { ApiCapability } from "#interface/agent-api/session/session-host.ts";

import { isLogLevel, LOG_LEVELS, type LogLevel } from "./log.ts";

const CAPABILITIES: readonly ApiCapability[] = [
  "document.read",
  "document.write",
  "view.write",
  "filesystem.read",
  "filesystem.write",
];

export interface HeadlessOptions {
  /** The project to open first. */
  readonly project?: string;
  readonly logLevel: LogLevel;
  /** How long the kernel may work on one thing, in milliseconds; absent means as long as it takes. */
  readonly kernelTimeoutMs?: number;
  readonly capabilities: ReadonlySet<ApiCapability>;
}

export const HELP = `korvath-headless [options] [project.orvk]

Serves the agent API without a window: one JSON-RPC 2.0 request per line on standard input, one answer per line on
standard output, in the same order. Ask "api.describe" for what it can do. File paths are relative to this folder.

Options:
  --log <level>            ${LOG_LEVELS.join(", ")}; written to standard error (default: warn)
  --kernel-timeout <ms>    stops a computation that takes longer (default: none)
  --capabilities <list>    what clients may do, separated by commas (default: all of
                           ${CAPABILITIES.join(", ")})
  --help                   shows this text
  --version                shows the version

Exit codes: 0 all requests were answered, 1 the program or the project could not be started, 2 wrong options,
3 the CAD kernel failed for good.
`;

/** What the user asked for; throws an error for them when that makes no sense. */
export function readOptions(args: readonly string[]): HeadlessOptions | "help" | "version" {
  // Unknown options and missing values already throw here, even when --help is given as well.
  const { values, positionals } = parseArgs({
    args: [...args],
    allowPositionals: true,
    options: {
      log: { type: "string", default: "warn" },
      "kernel-timeout": { type: "string" },
      capabilities: { type: "string" },
      help: { type: "boolean" },
      version: { type: "boolean" },
    },
  });
  // Asked before the values are checked, so "--log loud --help" still shows the help.
  if (values.help === true) return "help";
  if (values.version === true) return "version";
  const { log: logLevel, "kernel-timeout": timeout, capabilities } = values;
  const [project, ...others] = positionals;
  if (others.length > 0) throw new Error(`Only one project can be opened, not also ${others.join(", ")}`);
  if (!isLogLevel(logLevel)) throw new Error(`--log takes ${LOG_LEVELS.join(", ")}, not "${logLevel}"`);
  // Options that weren't given leave no key behind, rather than one that holds undefined.
  // Capabilities named twice count once in the set.
  return {
    ...(project !== undefined && { project }),
    logLevel,
    ...(timeout !== undefined && { kernelTimeoutMs: readTimeout(timeout) }),
    capabilities: new Set(capabilities === undefined ? CAPABILITIES : capabilities.split(",").map(readCapability)),
  };
}

function readTimeout(text: string): number {
  // "1e3" is read as 1000, while "1.5", "abc" and the empty text, which becomes 0, are refused.
  // The upper limit matters because Node fires a timer with too long a delay almost at once.
  const ms = Number(text);
  if (Number.isInteger(ms) && ms > 0 && ms <= LONGEST_TIMER_MS) return ms;
  throw new Error(`--kernel-timeout takes milliseconds, not "${text}"`);
}

/**
 * Spaces around a name are allowed, as in "document.read, view.write". An empty entry, such as one
 * after a trailing comma, is refused.
 */
function readCapability(text: string): ApiCapability {
  const capability = CAPABILITIES.find((name) => name === text.trim());
  if (capability) return capability;
  throw new Error(`--capabilities takes a list of ${CAPABILITIES.join(", ")}, not "${text}"`);
}
