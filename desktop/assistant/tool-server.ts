/*
 * Takes tool calls of running agents over HTTP and passes them on to a function given by the
 * owner. Each turn gets a token from issue, and its requests carry that token until revoke or stop
 * drops it. A request must pass the checks of origin, token, route, size and shape before it is
 * forwarded, and the answer goes back as JSON.
 */
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { ToolRequest } from "../contract/desktop-bridge.ts";
import { checkToken, createToken } from "../loopback/bearer-token.ts";
import { closeServer, listen } from "../loopback/listen.ts";
import { hangUpSoon, LOOPBACK, namesThisServer, readBody, sendJson } from "../loopback/local-request.ts";

const MAX_BODY_BYTES = 8 * 1024 ** 2;
/** A call may wait for the user. */
export const TOOL_TIMEOUT_MS = 6 * 60_000;

/** Answers a call of a tool; what it means is up to the window. */
export type ForwardTool = (request: ToolRequest) => Promise<unknown>;

/** Where the tool servers of running agents hand in their calls. */
export class AssistantToolServer {
  readonly #forward: ForwardTool;
  /**
   * Thread ids by token. One thread may hold several tokens, and revoking one leaves the others.
   */
  readonly #threads = new Map<string, string>();
  readonly #server = createServer((request, response) => {
    this.#serve(request, response).catch(() => response.destroy());
  });
  #starting: Promise<unknown> | null = null;

  constructor(forward: ForwardTool) {
    this.#forward = forward;
  }

  /** Empty until it has started. */
  get url(): string {
    const address = this.#server.address();
    return typeof address === "object" && address ? `http://${LOOPBACK}:${address.port}/tool` : "";
  }

  start(): Promise<unknown> {
    // The promise is kept, so repeated calls share one attempt to listen.
    return (this.#starting ??= listen(this.#server));
  }

  async stop(): Promise<void> {
    this.#threads.clear();
    await closeServer(this.#server);
  }

  /** Answers a token for one turn of the thread. */
  issue(threadId: string): string {
    const token = createToken();
    this.#threads.set(token, threadId);
    return token;
  }

  revoke(token: string): void {
    this.#threads.delete(token);
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const refuse = (status: number, error: string): void => sendJson(response, status, JSON.stringify({ error }));
    const { headers, method, url = "" } = request;
    // Web pages can reach this address too, but browsers say whence they ask.
    if (headers.origin !== undefined || !namesThisServer(request)) return refuse(403, "Forbidden");
    // The thread comes from the matching token, not from the request, so a caller can't choose
    // another thread.
    const [, threadId] = [...this.#threads].find(([token]) => checkToken(headers.authorization, token)) ?? [];
    if (threadId === undefined) return refuse(401, "No assistant turn is running for this token.");
    // The query is cut off first, so "/tool?x=1" counts as "/tool".
    if (method !== "POST" || url.split("?", 1)[0] !== "/tool") return refuse(404, "Only POST /tool is served.");
    const body = await readBody(request, MAX_BODY_BYTES);
    if (body === null) {
      refuse(413, "Request too large.");
      return hangUpSoon(request);
    }

    let question: unknown;
    try {
      question = JSON.parse(body);
    } catch {
      return refuse(400, "Invalid JSON.");
    }
    const call = toolCall(question);
    if (!call) return refuse(400, 'Expected {op: "list"} or {op: "call", name, arguments}.');
    try {
      sendJson(response, 200, JSON.stringify(await this.#forward({ threadId, ...call })));
    } catch (error) {
      // A failed call still gets an answer, so the agent learns the reason instead of losing the
      // connection.
      refuse(500, errorText(error));
    }
  }
}

/**
 * Picks out the name and arguments alone. A threadId in the question is thereby dropped and can't
 * replace the token's when the two are merged.
 */
function toolCall(question: unknown): Omit<ToolRequest, "threadId"> | null {
  if (!isRecord(question)) return null;
  const { op, name, arguments: args } = question;
  if (op === "list") return { name: "tools/list", arguments: {} };
  // Missing or null arguments become an empty object, so {op: "call", name: "x"} is a valid call.
  return op === "call" && typeof name === "string" ? { name, arguments: args ?? {} } : null;
}
