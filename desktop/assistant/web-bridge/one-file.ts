/*
 * Runs the bridge from a single file that carries its MCP server script as text. It refuses a
 * Node.js that is too old, writes the script into the data folder unless the arguments are only a
 * question, and then hands its path to the command line.
 */
import { createHash } from "node:crypto";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import { atomicWrite } from "../../files/atomic-write.ts";

import { bridgeDataFolder, isQuestion, runBridgeCli } from "./bridge-cli.ts";

/** Put in by the build, as this file is downloaded alone. */
declare const MCP_SERVER_TEXT: string;
declare const BUILD_LABEL: string;
declare const OLDEST_NODE: string;

const numbersOf = (version: string): readonly number[] => version.split(".").map(Number);

/**
 * Patch numbers don't count: 22.4.9 is older than 22.12, as 4 < 12, but 22.12.0 isn't.
 */
function isOlder(version: string, oldest: string): boolean {
  const [[major = 0, minor = 0], [oldestMajor = 0, oldestMinor = 0]] = [numbersOf(version), numbersOf(oldest)];
  return major < oldestMajor || (major === oldestMajor && minor < oldestMinor);
}

async function run(args: readonly string[]): Promise<void> {
  const { node } = process.versions;
  if (isOlder(node, OLDEST_NODE)) throw new Error(`The bridge needs Node.js ${OLDEST_NODE} or newer; this is ${node}.`);
  const folder = bridgeDataFolder(args);
  // Another text gets another name, so builds that share a folder don't overwrite each other's
  // script.
  const hash = createHash("sha256").update(MCP_SERVER_TEXT).digest("hex").slice(0, 12);
  const mcpServerScript = join(folder, `mcp-server-${hash}.mjs`);
  if (!isQuestion(args)) {
    await mkdir(folder, { recursive: true, mode: 0o700 });
    // Also where there is one: whatever it holds will be run.
    await atomicWrite(mcpServerScript, MCP_SERVER_TEXT);
  }
  const commandName = "node assistant-bridge.mjs";
  await runBridgeCli(args, { commandName, mcpServerScript, kind: "standalone", build: BUILD_LABEL });
}

// Setting exitCode instead of exiting lets Node.js finish writing the message.
run(process.argv.slice(2)).catch((error: unknown) => {
  console.error(errorText(error));
  process.exitCode = 1;
});
