/*
 * Turns command-line arguments into a running bridge. Help and version are printed at once without
 * a server. Otherwise the options are read, the bridge is started and its address printed, and the
 * process then lives until a signal stops it. A failed start ends it with exit code 1.
 */
import { homedir } from "node:os";
import { join, resolve } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import { BRIDGE_DEFAULT_PORT, DEFAULT_ALLOWED_ORIGINS } from "../../contract/bridge-address.ts";
import { LOOPBACK } from "../../loopback/local-request.ts";

import { AssistantBridgeServer, type BridgeOptions } from "./bridge-server.ts";

interface CliOptions extends Pick<BridgeOptions, "mcpServerScript" | "kind" | "build"> {
  /** How the user calls it. */
  readonly commandName: string;
}

const helpText = (
  commandName: string,
): string => `VovaroVAD Korvath assistant bridge: lets the web app use your own Claude Code,
Codex or OpenCode CLI on this computer. Keep it running while you use the assistant.

  ${commandName} [options]

  --port <n>            port (default ${BRIDGE_DEFAULT_PORT})
  --host <address>      bind address (default 127.0.0.1: this computer only)
  --allow-origin <url>  a web-app origin besides the defaults (repeatable)
  --allow-host <name>   a host name the bridge answers to (remote use; repeatable)
  --data-dir <dir>      where conversations are kept`;

/** All that the user gives for the option. */
const valuesOf = (args: readonly string[], option: string): readonly string[] =>
  args.flatMap((arg, index) => (arg === option ? args.slice(index + 1, index + 2) : []));

/**
 * True for arguments that runBridgeCli answers with a text, without starting anything.
 */
export const isQuestion = (args: readonly string[]): boolean =>
  ["--help", "-h", "--version"].some((option) => args.includes(option));

/**
 * The first --data-dir counts, and a relative one is resolved against the current folder.
 */
export const bridgeDataFolder = (args: readonly string[]): string =>
  resolve(valuesOf(args, "--data-dir")[0] ?? join(homedir(), ".vovarovad", "korvath-assistant-bridge"));

/** Runs the bridge in a terminal until it is told to end. */
export async function runBridgeCli(args: readonly string[], options: CliOptions): Promise<void> {
  const { commandName, mcpServerScript, kind, build } = options;
  if (args.includes("--help") || args.includes("-h")) return console.log(helpText(commandName));
  if (args.includes("--version")) return console.log(build ?? "dev");

  const [host = LOOPBACK] = valuesOf(args, "--host");
  // The first value wins: "--port 5000 --port 6000" gives 5000. An option at the very end has no
  // value after it, so the default applies.
  const [port = String(BRIDGE_DEFAULT_PORT)] = valuesOf(args, "--port");
  // An unset or empty variable leaves the field out below, since spreading undefined or an empty
  // text adds nothing.
  const { KORVATH_ASSISTANT_TEST_HARNESS: testHarness } = process.env;
  const bridge = new AssistantBridgeServer({
    host,
    port: Number(port),
    allowedOrigins: [...DEFAULT_ALLOWED_ORIGINS, ...valuesOf(args, "--allow-origin")],
    allowedHostNames: valuesOf(args, "--allow-host"),
    dataDir: bridgeDataFolder(args),
    mcpServerCommand: process.execPath,
    mcpServerScript,
    ...(testHarness && { testHarness: resolve(testHarness) }),
    ...(kind && { kind }),
    ...(build !== undefined && { build }),
    // A code of eight characters such as ABCDEFGH is shown as "ABCD EFGH".
    onPairingCode: (code) => console.log(`Pairing code for the web app: ${code.slice(0, 4)} ${code.slice(4)}`),
  });
  // A terminal that is closed says so by the last one.
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    // The handler is gone after its first use, so a second Ctrl+C ends the process at once if
    // stopping takes too long. The process exits even when stopping fails.
    process.once(signal, () => void bridge.stop().finally(() => process.exit(0)));
  }
  try {
    const { url } = await bridge.start();
    console.log(`VovaroVAD Korvath assistant bridge on ${url}`);
    console.log("Keep this running while you use the assistant in the web app.");
    if (host !== LOOPBACK) {
      console.log("Warning: reachable from other devices on this network. Keep the pairing code private.");
    }
  } catch (error) {
    console.error(errorText(error));
    process.exit(1);
  }
}
