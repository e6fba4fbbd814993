/*
 * Serves JSON-RPC over HTTP on the loopback address and leaves the meaning of a request to the
 * function it is given. A request is first judged by its headers, method and path, then its body
 * is read up to a limit, and the answer to it goes back unchanged. Refusals and errors have the
 * same JSON-RPC shape, so a client can read them all in one way.
 */
import { createServer, type IncomingMessage, type OutgoingHttpHeaders, type ServerResponse } from "node:http";

import { errorText } from "#foundation/basics/text/error-text.ts";

import { checkToken, createToken } from "../loopback/bearer-token.ts";
import { closeServer, listen } from "../loopback/listen.ts";
import { hangUpSoon, LOOPBACK, namesThisServer, readBody, sendJson } from "../loopback/local-request.ts";

const MAX_BODY_BYTES = 96 * 1024 ** 2;

/** Runs one JSON-RPC request; empty when it has no response. */
type Answer = (body: string) => Promise<string>;

/** Where agents on this computer hand in their requests, as long as the user lets them. */
export interface AutomationServer {
  readonly url: string;
  readonly port: number;
  readonly token: string;
  stop(): Promise<void>;
}

/** Each server has another port and another token. */
export async function startAutomationServer(answer: Answer): Promise<AutomationServer> {
  const token = createToken();
  const server = createServer((request, response) => {
    // Errors of the answer function are handled in serve. What still fails, such as reading a body
    // that breaks off, ends here by dropping the connection, instead of as an unhandled rejection.
    serve(request, response, token, answer).catch(() => response.destroy());
  });
  const port = await listen(server);
  return {
    url: `http://${LOOPBACK}:${port}/rpc`,
    port,
    token,
    stop: () => closeServer(server),
  };
}

/**
 * The code and message go into the JSON-RPC error, the status and headers into the HTTP response.
 */
interface Refusal {
  readonly status: number;
  readonly code: "permissionDenied" | "methodNotFound" | "invalidRequest";
  readonly message: string;
  readonly headers?: OutgoingHttpHeaders;
}

const TOO_LARGE: Refusal = {
  status: 413,
  code: "invalidRequest",
  message: `Request body exceeds ${MAX_BODY_BYTES} bytes`,
};

async function serve(request: IncomingMessage, response: ServerResponse, token: string, answer: Answer): Promise<void> {
  // This comes before the body is read, so a refused caller can't make the server hold up to 96
  // MiB.
  const refusal = refusalOf(request, token);
  if (refusal) return refuse(response, refusal);
  const body = await readBody(request, MAX_BODY_BYTES);
  if (body === null) {
    refuse(response, TOO_LARGE);
    // The response goes out first, so that the client can learn the reason while it may still be
    // sending.
    return hangUpSoon(request);
  }
  try {
    const result = await answer(body);
    // A JSON-RPC notification has no response, which HTTP expresses as 204 without a body.
    if (result === "") response.writeHead(204).end();
    else sendJson(response, 200, result);
  } catch (error) {
    const message = errorText(error);
    sendJson(response, 500, failure(-32603, "internal", message));
  }
}

/** Why the request is not even read. */
function refusalOf(request: IncomingMessage, token: string): Refusal | null {
  const { headers, method, url = "" } = request;
  const denied = { status: 403, code: "permissionDenied" } as const;
  // Web pages can reach this address too, but browsers say whence they ask.
  if (headers.origin !== undefined) return { ...denied, message: "Browser-originated requests are not accepted" };
  if (!namesThisServer(request)) return { ...denied, message: "Host header must name the loopback endpoint" };
  if (!checkToken(headers.authorization, token)) {
    const message = "Missing or wrong bearer token";
    // The later status replaces the 403 from the spread.
    return { ...denied, status: 401, message, headers: { "WWW-Authenticate": "Bearer" } };
  }
  // A query is ignored: "/rpc?x=1" passes, while "/rpc/" doesn't.
  if (method !== "POST" || url.split("?", 1)[0] !== "/rpc") {
    return { status: 404, code: "methodNotFound", message: "Only POST /rpc is served" };
  }
  return null;
}

const refuse = (response: ServerResponse, { status, code, message, headers }: Refusal): void =>
  sendJson(response, status, failure(-32003, code, message), headers);

/**
 * The id is null because the body is never parsed here, so the request's own id isn't known.
 */
const failure = (number: number, code: string, message: string): string =>
  JSON.stringify({ jsonrpc: "2.0", id: null, error: { code: number, message, data: { code, message } } });
