/*
 * Runs the agent API over standard input and output: it starts the headless app, opens the project
 * if one was given, then hands each line to one session and writes the answer back as JSON. The
 * session works on the same document store that the project was opened into, so requests see that
 * project.
 */
import { readFile } from "node:fs/promises";

import { handleJsonRpcText } from "#interface/agent-api/errors/json-rpc.ts";
import { AgentApiSession } from "#interface/agent-api/session/agent-api-session.ts";
import { projectFileActions } from "#interface/project-file/project-file-actions.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";

import { headlessHost } from "./headless-host.ts";
import { serveLines } from "./line-server.ts";
import type { HeadlessOptions } from "./options.ts";
import { startHeadless } from "./start-headless.ts";

/** Answers requests until the input ends. */
export async function serve(kernel: KernelClient, { project, capabilities }: HeadlessOptions): Promise<void> {
  startHeadless(kernel);
  if (project !== undefined) {
    await projectFileActions.open(await readFile(project, "utf8"));
    // No line is read before the store has settled, so the first request does not meet a
    // half-opened project.
    await documentStore.getState().whenSettled();
  }
  const session = new AgentApiSession(documentStore, kernel, headlessHost(capabilities));
  await serveLines(process.stdin, process.stdout, async (line) => {
    const response = await handleJsonRpcText(session, line);
    return response && JSON.stringify(response);
  });
  session.dispose();
}
