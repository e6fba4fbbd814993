import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { onTestFinished } from "vitest";

/** Puts the bytes into a folder of their own, which is gone after the test. */
export function judgedFile(name: string, bytes: Uint8Array | string): string {
  const folder = mkdtempSync(join(tmpdir(), "korvath-judged-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  writeFileSync(join(folder, name), bytes);
  return join(folder, name);
}

/** What a program prints about the file, its last argument; throws when it fails. It keeps its settings beside it. */
export const runJudge = (program: string, ...args: readonly [...string[], string]): string =>
  execFileSync(program, args, {
    encoding: "utf8",
    stdio: "pipe",
    maxBuffer: 2 ** 28,
    // Some wait for ever at a file that they can't read.
    timeout: 100_000,
    env: {
      PATH: process.env["PATH"],
      HOME: dirname(args.at(-1) ?? ""),
      QT_QPA_PLATFORM: "offscreen",
      LC_ALL: "C.UTF-8",
    },
  });
