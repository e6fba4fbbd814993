import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from "node:http";

/** The only address that the program's servers listen on. */
export const LOOPBACK = "127.0.0.1";

/** Whether the client asked for this server by a name of this computer. Others may have their names lead here. */
export function namesThisServer({ headers, socket }: IncomingMessage): boolean {
  return headers.host === `${LOOPBACK}:${socket.localPort}` || headers.host === `localhost:${socket.localPort}`;
}

/** Answers null once there is more than allowed, and leaves the rest. */
export async function readBody(request: IncomingMessage, maxBytes: number): Promise<string | null> {
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of request.iterator({ destroyOnReturn: false })) {
    length += piece.length;
    if (length > maxBytes) return null;
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString("utf8");
}

export function sendJson(
  response: ServerResponse,
  status: number,
  json: string,
  headers: OutgoingHttpHeaders = {},
): void {
  response.writeHead(status, {
    "Content-Type": "application/json; charset=utf-8",
    "Cache-Control": "no-store",
    "X-Content-Type-Options": "nosniff",
    ...headers,
  });
  response.end(json);
}

const TIME_TO_READ_MS = 1000;

/**
 * Ends the connection to a client that still sends; at once, it might miss the answer. One that is done may already use
 * the connection for its next request.
 */
export function hangUpSoon(request: IncomingMessage): void {
  request.resume();
  setTimeout(() => {
    if (!request.complete) request.socket.destroy();
  }, TIME_TO_READ_MS).unref();
}
