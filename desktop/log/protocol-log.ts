import { appendFileSync, existsSync, mkdirSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";

const MAX_BYTES = 2 * 1024 ** 2;
const MAX_LINE = 4000;

type Level = "debug" | "info" | "warn" | "error";

/** Takes texts, and errors as they were caught. */
export type SourceLogger = Readonly<Record<Level, (message: unknown) => void>>;

/**
 * Keeps a file that tells support what the program did. It holds nothing secret, and never gets in the program's way.
 * Answers a logger for each part of the program.
 */
export function createProtocolLog(dataFolder: string): (source: string) => SourceLogger {
  const folder = join(dataFolder, "logs");
  const file = join(folder, "korvath.log");
  const older = join(folder, "korvath.1.log");
  const oldest = join(folder, "korvath.2.log");
  let hasFailed = false;

  const rotateIfNeeded = (newBytes: number): void => {
    if (!existsSync(file) || statSync(file).size + newBytes <= MAX_BYTES) return;
    rmSync(oldest, { force: true });
    if (existsSync(older)) renameSync(older, oldest);
    renameSync(file, older);
  };

  const logLine = (level: Level, source: string, text: string): void => {
    const message = text.length > MAX_LINE ? `${text.slice(0, MAX_LINE)} …` : text;
    if (level !== "debug") console[level](`[${source}] ${message}`);
    const event = message.replaceAll(/\r?\n/g, " ⏎ ");
    const line = `${localTime(new Date())} ${level.toUpperCase().padEnd(5)} ${source.padEnd(9)} ${event}\n`;
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      rotateIfNeeded(Buffer.byteLength(line));
      // It has to be there even if the program is replaced right afterwards.
      appendFileSync(file, line);
    } catch (error) {
      if (!hasFailed) process.stderr.write(`[log] cannot write ${file}: ${String(error)}\n`);
      hasFailed = true;
    }
  };

  return (source) => {
    const at = (level: Level) => (message: unknown) => logLine(level, source, String(message));
    return { debug: at("debug"), info: at("info"), warn: at("warn"), error: at("error") };
  };
}

/** Such as "2026-12-07 09:05:03.042". */
function localTime(time: Date): string {
  const inUtc = new Date(time.getTime() - time.getTimezoneOffset() * 60_000);
  return inUtc.toISOString().slice(0, -1).replace("T", " ");
}
