/*
 * Builds what a test with real agents stands on, and takes it down afterwards. The model server
 * starts first, because its address is written into the home's settings, and the tool server's
 * script is then built into that home. Clients made later share both, so a second one finds what
 * the first left on disk.
 */
import { join } from "node:path";
import { onTestFinished } from "vitest";

import type { AgentScript } from "../support/agents/agent-script.ts";
import { AssistantClient } from "../support/agents/assistant-client.ts";
import { type ModelServer, startModelServer } from "../support/agents/model-server.ts";
import { buildToolServerScript } from "../support/agents/tool-server-script.ts";
import { removeFolder } from "../support/files/remove-folder.ts";

import { type AgentHome, makeAgentHome } from "./agent-home.ts";

interface Setting {
  readonly home: AgentHome;
  readonly model: ModelServer;
  /** As after each start of the program. */
  readonly startProgram: () => AssistantClient;
}

/** The real programs in a home of their own, with a model that answers what the script says. */
export async function setUp(script: AgentScript, onFinished = onTestFinished): Promise<Setting> {
  const model = await startModelServer(script);
  const home = makeAgentHome(model.url);
  const mcpServerScript = await buildToolServerScript(home.folder);
  const clients: AssistantClient[] = [];
  // The clients stop first: agents still running could otherwise call a closed server or write
  // into the folder while it is removed.
  onFinished(async () => {
    await Promise.all(clients.map(({ assistant }) => assistant.stop()));
    model.close();
    await removeFolder(home.folder);
  });
  return {
    home,
    model,
    startProgram() {
      const traceDir = join(home.folder, "traces");
      const client = new AssistantClient(home.folder, { env: home.env, mcpServerScript, traceDir });
      // Kept, so that a test which starts several has all of them stopped.
      clients.push(client);
      return client;
    },
  };
}
