import { Console } from "node:console";

/** From the fewest messages to the most. */
export const LOG_LEVELS = ["error", "warn", "info", "debug"] as const;
export type LogLevel = (typeof LOG_LEVELS)[number];

export const isLogLevel = (text: string): text is LogLevel => LOG_LEVELS.some((level) => level === text);

/** Sends whatever the program and its libraries have to say to standard error, since standard output is for answers. */
export function logToStandardError(level: LogLevel): void {
  const log = new Console(process.stderr);
  const unwanted = LOG_LEVELS.slice(LOG_LEVELS.indexOf(level) + 1);
  for (const name of unwanted) log[name] = () => {};
  log.log = log.info;
  globalThis.console = log;
}
