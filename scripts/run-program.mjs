/** Runs a program that was just built, and ends when it does. */
import { spawn } from "node:child_process";

const PARENT_CHECK_MS = 500;
/** Before anything is built. */
const parent = process.ppid;

/**
 * @param {string} path
 * @param {readonly string[]} args
 * @param {import("node:child_process").SpawnOptions} options
 */
export function runProgram(path, args, options = {}) {
  const child = spawn(process.execPath, [path, ...args], { ...options, stdio: "inherit" });
  child.once("exit", (code) => {
    process.exitCode = code ?? 1;
    clearInterval(parentCheck);
  });
  let isTold = false;
  const end = () => {
    isTold = true;
    child.kill("SIGTERM");
  };
  // Ctrl+C reaches the program too, which first asks about unsaved changes or ends its agents.
  process.on("SIGINT", () => {
    isTold = true;
  });
  process.on("SIGTERM", end);
  // When npm is killed, only the shell between it and this process hears of it.
  const parentCheck = setInterval(() => {
    if (process.env.npm_lifecycle_event && process.ppid !== parent && !isTold) end();
  }, PARENT_CHECK_MS);
}
