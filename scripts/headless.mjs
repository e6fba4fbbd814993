/** Starts the program without a window, after building it. */
import { spawn } from "node:child_process";
import { fileURLToPath } from "node:url";

/** Taken off, as the build would read them as its own. */
const args = process.argv.splice(2);
/** Where the user is: npm runs scripts at the top. */
const folder = process.env.INIT_CWD ?? process.cwd();
await import("./install-packages.mjs");
await import("./build-headless.mjs");

const program = fileURLToPath(new URL("../dist/headless/korvath-headless.cjs", import.meta.url));
const child = spawn(process.execPath, [program, ...args], { cwd: folder, stdio: "inherit" });
child.once("exit", (code) => {
  process.exitCode = code ?? 1;
});
