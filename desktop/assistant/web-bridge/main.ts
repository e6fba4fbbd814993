/*
 * Runs the bridge's command line with the script lying beside it.
 */
import { join } from "node:path";

import { runBridgeCli } from "./bridge-cli.ts";

await runBridgeCli(process.argv.slice(2), {
  commandName: "korvath-assistant-bridge",
  mcpServerScript: join(import.meta.dirname, "mcp-server.js"),
});
