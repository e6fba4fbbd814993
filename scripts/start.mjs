/** Starts the program as it runs when installed, after setting up and building what that needs. */
import { fileURLToPath } from "node:url";

import { runProgram } from "./run-program.mjs";

/** Taken off, as the build would read them as its own. */
const args = process.argv.splice(2);
/** Where the user is: npm and the set-up change to the project's folder. */
const cwd = process.env.INIT_CWD ?? process.cwd();
await import("./set-up.mjs");
await import("./set-up-file-dialogs.mjs");
await import("./build.mjs");

const program = fileURLToPath(new URL("../dist/desktop/main.js", import.meta.url));
runProgram(program, args, { cwd, env: { ...process.env, KORVATH_FORCE_PRODUCTION: "1" } });
