import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "rolldown";

/** Builds the script that agents start to reach the program's tools into the folder, and answers its path. */
export async function buildToolServerScript(folder: string): Promise<string> {
  const file = join(folder, "mcp-server.mjs");
  const input = fileURLToPath(new URL("../../../desktop/assistant/mcp-server.ts", import.meta.url));
  await build({ input, platform: "node", logLevel: "silent", output: { file } });
  return file;
}
