/** Starts the bridge that lets the web app use this computer's agent programs, after building it. */
import { fileURLToPath } from "node:url";

import { runProgram } from "./run-program.mjs";

/** Taken off, as the build would read them as its own. */
const args = process.argv.splice(2);
/** Where the user is: npm runs scripts at the top. */
const folder = process.env.INIT_CWD ?? process.cwd();
await import("./install-packages.mjs");
await import("./build.mjs");

const program = fileURLToPath(new URL("../dist/desktop/korvath-assistant-bridge.js", import.meta.url));
runProgram(program, args, { cwd: folder });
