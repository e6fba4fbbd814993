/** Starts the program as it runs when installed, after setting up and building what that needs. */
import { spawn } from "node:child_process";
import { fileURLToPath } from "node:url";

/** Taken off, as the build would read them as its own. */
const args = process.argv.splice(2);
/** Where the user is: npm and the set-up change to the project's folder. */
const cwd = process.env.INIT_CWD ?? process.cwd();
await import("./set-up.mjs");
await import("./set-up-file-dialogs.mjs");
await import("./build.mjs");

const program = fileURLToPath(new URL("../dist/desktop/main.js", import.meta.url));
const child = spawn(process.execPath, [program, ...args], {
  cwd,
  stdio: "inherit",
  env: { ...process.env, KORVATH_FORCE_PRODUCTION: "1" },
});
child.once("exit", (code) => {
  process.exitCode = code ?? 1;
});
// Ctrl+C reaches the program too, which first asks about unsaved changes.
process.on("SIGINT", () => {});
