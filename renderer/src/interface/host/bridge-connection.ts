/*
 * Connects the page to the bridge over HTTP: questions go out as single requests, while everything
 * the bridge says unasked comes in through one long event stream. `followEvents` starts with the
 * connection and hands each event to `hear`, which spreads it to the listeners of a session or of
 * tools. Its promise settles once, and tells `onStopped` whether the bridge has gone or the page
 * merely stopped listening.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { createLineReader } from "#foundation/basics/text/line-reader.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { AssistantHostBridge, HostAnswer, ToolRequest } from "./assistant-bridge.ts";
import { BRIDGE_URL } from "./bridge-address.ts";
import { askBridge, bearer, isPaired } from "./bridge-request.ts";

interface ConnectionEvents {
  readonly onOpened: (hostSessionId: string) => void;
}

type PayloadListener = (payload: unknown) => void;
type ToolListener = (id: string, request: ToolRequest) => void;

const PAUSE_MS = 1000;
/** On the same computer a bridge answers at once, unless it was killed. */
const MOST_FAILURES = 5;
const UNAUTHORIZED = 401;

/** The window's way to agent programs through a bridge that it has paired with. */
export function connectBridge(token: string, { onOpened }: ConnectionEvents): AssistantHostBridge {
  const payloadListeners = new Map<string, Set<PayloadListener>>();
  const toolListeners = new Set<ToolListener>();
  const closing = new AbortController();
  const ask = (route: string, body: object) => askBridge(route, body, token);

  const hear = (event: string, data: unknown): void => {
    // Events of an unexpected shape are dropped without an error, as one thrown here would break
    // off the reading of the stream.
    if (!isRecord(data)) return;
    const { sessionId, payload, id, request } = data;
    if (event === "harness" && isString(sessionId)) {
      for (const listener of payloadListeners.get(sessionId) ?? []) listener(payload);
    } else if (event === "tool" && isString(id) && isToolRequest(request)) {
      for (const listener of toolListeners) listener(id, request);
    }
  };
  // Kept as a promise, so a listener that is added after the bridge has stopped still hears of it.
  const stopped = followEvents(token, closing.signal, hear);

  return {
    harness: {
      async request(request) {
        const answer = await ask("request", request);
        const { kind, hostSessionId } = answer;
        // Reported before the caller gets the answer, so the session is already noted when the
        // caller first uses it.
        if (isString(hostSessionId)) onOpened(hostSessionId);
        return { ...answer, kind: isString(kind) ? kind : "" } satisfies HostAnswer;
      },
      async subscribe(sessionId, listener) {
        const listeners = payloadListeners.get(sessionId) ?? new Set();
        // The listener is in place before the bridge is asked, so payloads that overtake the
        // answer aren't lost. If the bridge refuses, it is taken out again.
        payloadListeners.set(sessionId, listeners.add(listener));
        const leave = (): void => void listeners.delete(listener);
        try {
          await ask("subscribe", { sessionId });
        } catch (error) {
          leave();
          throw error;
        }
        return () => {
          leave();
          ask("unsubscribe", { sessionId }).catch(() => {});
        };
      },
    },
    onToolRequest(listener) {
      toolListeners.add(listener);
      return () => void toolListeners.delete(listener);
    },
    async respondTool(id, result) {
      try {
        await ask("toolResult", { id, result });
      } catch (error) {
        // Such as a result that is too large; the agent would wait for it.
        const content = [{ type: "text", text: errorText(error) }];
        await ask("toolResult", { id, result: { content, isError: true } });
      }
    },
    close: () => closing.abort(),
    onStopped(listener) {
      void stopped.then((hasStopped) => (hasStopped ? listener() : undefined));
    },
  };
}

const isToolRequest = (value: unknown): value is ToolRequest =>
  isRecord(value) && isString(value["threadId"]) && isString(value["name"]);

/**
 * Listens until the connection is closed, the bridge has stopped, or another page listens in its place. Answers whether
 * the bridge has stopped.
 */
async function followEvents(
  token: string,
  signal: AbortSignal,
  hear: (event: string, data: unknown) => void,
  failures = 0,
): Promise<boolean> {
  // Not by an `EventSource`, which can't send the token.
  const response = await fetch(`${BRIDGE_URL}/v1/events`, { headers: bearer(token), signal }).catch(() => null);
  // Has to come before the test for failures: closing makes the fetch fail too, and would
  // otherwise pass for a bridge that has stopped.
  if (signal.aborted) return false;
  // With failures counted from 0, the sixth unanswered attempt in a row gives up, after five
  // pauses of a second. Any response sets the count back to 0.
  if (response?.status === UNAUTHORIZED || (!response && failures === MOST_FAILURES)) return true;
  let event = "";
  const lines = createLineReader((line) => {
    // The name stays until the next "event: " line, so it has to arrive before its data.
    if (line.startsWith("event: ")) event = line.slice("event: ".length);
    if (line.startsWith("data: ")) hear(event, JSON.parse(line.slice("data: ".length)));
  });
  try {
    const decoder = new TextDecoder();
    // `stream: true` holds back a character whose bytes are split between two chunks until the
    // rest arrives.
    for await (const chunk of response?.body ?? []) lines.read(decoder.decode(chunk, { stream: true }));
    // The stream ended in order. If the bridge still knows the page, another page has taken over
    // the events, and listening again would take them back.
    if (response) return !(await isPaired(token));
  } catch {
    // The connection broke; what comes meanwhile waits there.
  }
  if (signal.aborted) return false;
  await new Promise((resolve) => void setTimeout(resolve, PAUSE_MS));
  return followEvents(token, signal, hear, response ? 0 : failures + 1);
}
