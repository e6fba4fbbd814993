import { randomBytes, timingSafeEqual } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";

import { listen } from "../../loopback/listen.ts";
import { LOOPBACK } from "../../loopback/local-request.ts";
import type { PageAnswer } from "../desktop-shell.ts";

/** A name that only the program's own browser finds; stored settings and caches belong to it, whatever the port is. */
const HOST = "korvath.localhost";
export const PAGE_ORIGIN = `http://${HOST}`;

/** An empty document, shown until the browser holds the secret that everything else asks for. */
export const BLANK_ADDRESS = "/.blank";

/** Serves the page to the program's own window and nobody else. */
export interface PageOrigin {
  readonly hostRule: string;
  readonly cookie: { readonly name: string; readonly value: string };
}

const FORBIDDEN: PageAnswer = { status: 403, headers: {}, body: Buffer.from("Forbidden") };

export async function openPageOrigin(
  page: (address: string) => Promise<PageAnswer>,
  background: string,
): Promise<PageOrigin> {
  const cookie = { name: "korvath", value: randomBytes(32).toString("base64url") };
  const blank: PageAnswer = {
    status: 200,
    headers: {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'",
    },
    body: Buffer.from(`<!doctype html><html style="background: ${background}"><title>Korvath</title></html>`),
  };

  const answer = async (request: IncomingMessage): Promise<PageAnswer> => {
    const { url = "/", headers } = request;
    if (headers.host !== HOST) return FORBIDDEN;
    if (url === BLANK_ADDRESS) return blank;
    const isOwnPage = headers.origin === undefined || headers.origin === PAGE_ORIGIN;
    // It would go on answering for this program after the next one is installed.
    const isServiceWorker = headers["service-worker"] !== undefined;
    return isOwnPage && !isServiceWorker && holdsCookie(headers.cookie, cookie) ? page(url) : FORBIDDEN;
  };

  const server = createServer((request, response) => {
    answer(request).then(
      (result) => send(response, result),
      () => response.destroy(),
    );
  });
  return { hostRule: `MAP ${HOST} ${LOOPBACK}:${await listen(server)}`, cookie };
}

function send(response: ServerResponse, { status, headers, body }: PageAnswer): void {
  response.writeHead(status, {
    ...headers,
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
