/*
 * Joins the agent host, its tool server and the web bridge into one set of handlers for the
 * window. A tool call of an agent goes out through notify with an id, and waits in calls until the
 * window hands its result to "assistant.respondTool" under the same id. Payloads of a session
 * reach the window while it is subscribed. When the page goes, close ends the subscriptions, the
 * waiting calls and the sessions, and a later request waits for that end before it reaches the
 * host.
 */
import { join } from "node:path";

import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import { createWindowRequests } from "../loopback/window-requests.ts";

import { AssistantHarnessHost, isSessionId } from "./host/harness-host.ts";
import type { HarnessHostOptions } from "./host/harness-options.ts";
import { toolFailure } from "./tool-failure.ts";
import { AssistantToolServer, TOOL_TIMEOUT_MS } from "./tool-server.ts";
import { createBridgeSwitch } from "./web-bridge/bridge-switch.ts";

type AssistantKind = Extract<keyof BridgeHandlers, `harness.${string}` | `assistant.${string}` | `webBridge.${string}`>;

interface AssistantServices {
  readonly handlers: Pick<BridgeHandlers, AssistantKind>;
  /** The page that has opened the sessions has gone. */
  readonly forgetPage: () => void;
  readonly stop: () => Promise<void>;
}

/** Runs the user's agent programs for the window, and has the window answer the calls of their tools. */
export function createAssistant(
  notify: NotifyPage,
  dataFolder: string,
  options: Omit<HarnessHostOptions, "dataDir" | "tools">,
): AssistantServices {
  const calls = createWindowRequests<unknown>(TOOL_TIMEOUT_MS);
  const tools = new AssistantToolServer(async (request) => {
    const answer = await calls.ask(async (id) => {
      const isHeard = await notify("assistant.onToolRequest", id, request);
      if (!isHeard) throw new Error("The Korvath window is not available.");
    });
    return answer ?? toolFailure("The app did not answer in time.");
  });
  const host = new AssistantHarnessHost({ ...options, dataDir: join(dataFolder, "assistant"), tools });
  const webBridge = createBridgeSwitch(dataFolder, options);
  const subscriptions = new Map<unknown, () => void>();
  let closing: Promise<void> = Promise.resolve();
  const unsubscribe = (sessionId: unknown): boolean => {
    subscriptions.get(sessionId)?.();
    return subscriptions.delete(sessionId);
  };
  const close = (): Promise<void> => {
    for (const sessionId of subscriptions.keys()) unsubscribe(sessionId);
    // Calls that still wait get a failure now, since the page that would have answered them is
    // gone; without this they would last until the time limit.
    calls.answerAll(toolFailure("The app window closed."));
    return (closing = host.close());
  };

  return {
    forgetPage: () => void close(),
    async stop() {
      await Promise.all([close(), webBridge.stop()]);
    },
    handlers: {
      ...webBridge.handlers,
      async "harness.request"(request) {
        await Promise.all([tools.start(), closing]);
        return host.request(request);
      },
      async "harness.subscribe"(sessionId) {
        if (!isSessionId(sessionId)) throw new Error("Invalid assistant session.");
        // The new subscription comes first because host.subscribe throws for an unknown session,
        // and the former one then stays as it was. Ending the former one before the new one is
        // stored keeps a single subscription for each session, so the window doesn't hear a
        // payload twice.
        const end = host.subscribe(sessionId, (payload) => void notify("harness.onPayload", sessionId, payload));
        unsubscribe(sessionId);
        subscriptions.set(sessionId, end);
        return true;
      },
      "harness.unsubscribe": async (sessionId) => unsubscribe(sessionId),
      "assistant.respondTool": async (id, result) => calls.answer(id, result),
    },
  };
}
