/*
 * Starts a shell that runs Node with `runProgram`, kills the shell alone once the program has
 * printed, and then waits for the output pipe to close, which it can't do while any process still
 * holds it.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { resolve } from "node:path";
import { expect, test } from "vitest";

test(
  "ends a program that npm runs once npm is killed, although only the shell between them hears of it",
  { timeout: 30_000 },
  async () => {
    const helper = resolve("scripts/run-program.mjs");
    const script = `import(${JSON.stringify(helper)}).then(({ runProgram }) =>
    runProgram("-e", ["console.log(1); setTimeout(() => {}, 60_000)"]))`;
    // The command after the semicolon leaves the shell something to do; without it a shell may
    // replace itself with Node, and nothing would stand between.
    const shell = spawn("sh", ["-c", `node -e '${script}'; true`], {
      env: { ...process.env, npm_lifecycle_event: "start" },
      stdio: ["ignore", "pipe", "inherit"],
    });
    await once(shell.stdout, "data");
    shell.kill("SIGTERM");
    // The program holds the other end.
    await once(shell.stdout, "close");
    expect(shell.signalCode).toBe("SIGTERM");
  },
);
