import { randomBytes, randomUUID, timingSafeEqual } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { buffer } from "node:stream/consumers";

import type { PageAnswer } from "../desktop-shell.ts";

import { ATTACHMENTS_ADDRESS } from "./page-message.ts";

/** A name that only the program's own browser finds; stored settings and caches belong to it, whatever the port is. */
const HOST = "korvath.localhost";
export const PAGE_ORIGIN = `http://${HOST}`;

/** An empty document, shown until the browser holds the secret that everything else asks for. */
export const BLANK_ADDRESS = "/.blank";

/** Serves the page and what travels beside its messages, to the program's own window and nobody else. */
export interface PageOrigin {
  readonly hostRule: string;
  readonly cookie: { readonly name: string; readonly value: string };
  readonly attachments: Attachments;
  close(): void;
}

export interface Attachments {
  /** Answers the id under which it is kept until somebody takes it. */
  add(content: Uint8Array): string;
  take(id: string): Buffer | undefined;
  clear(): void;
}

function createAttachments(): Attachments {
  const kept = new Map<string, Buffer>();
  return {
    add(content) {
      const id = randomUUID();
      kept.set(id, Buffer.from(content.buffer, content.byteOffset, content.byteLength));
      return id;
    },
    take(id) {
      const content = kept.get(id);
      kept.delete(id);
      return content;
    },
    clear: () => kept.clear(),
  };
}

const plainText = (status: number, text: string): PageAnswer => ({
  status,
  headers: { "Content-Type": "text/plain; charset=utf-8", "Cache-Control": "no-store" },
  body: Buffer.from(text),
});

const bytes = (body: Uint8Array): PageAnswer => ({
  status: 200,
  headers: { "Content-Type": "application/octet-stream", "Cache-Control": "no-store" },
  body,
});

export async function openPageOrigin(
  page: (address: string) => Promise<PageAnswer>,
  background: string,
): Promise<PageOrigin> {
  const cookie = { name: "korvath", value: randomBytes(32).toString("base64url") };
  const attachments = createAttachments();
  const blank: PageAnswer = {
    status: 200,
    headers: {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'",
    },
    body: Buffer.from(`<!doctype html><html style="background: ${background}"><title>Korvath</title></html>`),
  };

  const answer = async (request: IncomingMessage): Promise<PageAnswer> => {
    const { method, url = "/", headers } = request;
    if (headers.host !== HOST) return plainText(403, "Forbidden");
    if (url === BLANK_ADDRESS) return blank;
    const isOwnPage = headers.origin === undefined || headers.origin === PAGE_ORIGIN;
    if (!isOwnPage || !holdsCookie(headers.cookie, cookie)) return plainText(403, "Forbidden");
    if (!url.startsWith(ATTACHMENTS_ADDRESS)) return page(url);
    if (method === "POST") return plainText(200, attachments.add(await buffer(request)));
    const content = attachments.take(url.slice(ATTACHMENTS_ADDRESS.length));
    return content ? bytes(content) : plainText(404, "Not found");
  };

  const server = createServer((request, response) => {
    answer(request).then(
      (result) => send(response, result),
      () => response.destroy(),
    );
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(0, "127.0.0.1", resolve);
  });
  const address = server.address();
  const port = typeof address === "object" ? address?.port : undefined;
  return {
    hostRule: `MAP ${HOST} 127.0.0.1:${port}`,
    cookie,
    attachments,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

function send(response: ServerResponse, { status, headers, body }: PageAnswer): void {
  response.writeHead(status, {
    ...headers,
    "Content-Length": body.byteLength,
    "Cross-Origin-Resource-Policy": "same-origin",
    "X-Content-Type-Options": "nosniff",
  });
  response.end(body);
}

function holdsCookie(header: string | undefined, { name, value }: PageOrigin["cookie"]): boolean {
  const sent = header
    ?.split("; ")
    .find((cookie) => cookie.startsWith(`${name}=`))
    ?.slice(name.length + 1);
  const [given, wanted] = [Buffer.from(sent ?? ""), Buffer.from(value)];
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}
