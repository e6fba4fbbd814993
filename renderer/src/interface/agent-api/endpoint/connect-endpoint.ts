/*
 * Passes the JSON-RPC texts that the host's automation bridge receives to one API session, and
 * hands back each answer under the id that came with the text. The endpoint store follows along:
 * it counts a request before it runs and learns the method once the text is parsed. The returned
 * function stops listening before it disposes of the session, so no request reaches a session that
 * has ended.
 */
import { getHost } from "#interface/host/get-host.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";

import { handleJsonRpcText } from "../errors/json-rpc.ts";
import { AgentApiSession } from "../session/agent-api-session.ts";
import { appSessionHost } from "../session/app-session-host.ts";

import { automationEndpointStore, showAutomationStatus } from "./endpoint-store.ts";

/** Serves the requests of agents outside the program. Answers the function that ends that. */
export function connectAutomationEndpoint(kernel: KernelClient): () => void {
  const { automation } = getHost();
  if (!automation) return () => {};
  const { getState, setState } = automationEndpointStore;
  const onStop = (): void => void getState().setEnabled(false);
  const host = appSessionHost({ kind: "external", label: "External agent", onStop });
  const session = new AgentApiSession(documentStore, kernel, host);

  const serve = async (id: string, body: string): Promise<void> => {
    // Clearing `lastMethod` first keeps the previous method from showing for a text that names
    // none, such as "{".
    setState({ requestCount: getState().requestCount + 1, lastMethod: null });
    const response = await handleJsonRpcText(session, body, (lastMethod) => setState({ lastMethod }));
    // A notification has no response, but the bridge is still answered for its id, with an empty
    // body.
    await automation.respond(id, response ? JSON.stringify(response) : "");
  };

  const stopListening = automation.onRequest((id, body) => void serve(id, body));
  // The page may have been loaded again while the endpoint was on.
  automation.status().then(showAutomationStatus, () => {});
  return () => {
    stopListening();
    session.dispose();
  };
}
