import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";

import { listen } from "../loopback/listen.ts";
import { LOOPBACK } from "../loopback/local-request.ts";

import type { PageAnswer } from "./desktop-shell.ts";

/** Always the same where it is free, since browsers keep settings and unsaved work by address. */
const PORT = 5176;
const OWN_HOST = /^(127\.0\.0\.1|localhost)(:\d+)?$/;

const FORBIDDEN: PageAnswer = { status: 403, headers: {}, body: Buffer.from("Forbidden") };

/**
 * Serves the page to browsers on this machine, where no window can be opened. Answers the address at which the page
 * opens the project with that path.
 */
export async function serveBrowsers(
  page: (address: string) => Promise<PageAnswer>,
  project: string | null,
): Promise<string> {
  // Other users of the machine reach the server too, but can't guess this.
  const key = randomUUID();
  const serve = (address: string): Promise<PageAnswer> =>
    project !== null && address === `/project/${key}` ? projectAnswer(project) : page(address);
  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    // Pages from elsewhere may reach this address under a name of their own.
    const isOwn = OWN_HOST.test(request.headers.host ?? "");
    const { status, headers, body } = isOwn ? await serve(request.url ?? "/") : FORBIDDEN;
    response.writeHead(status, headers).end(body);
  };
  const server = createServer((request, response) => void answer(request, response));
  const port = await listen(server, PORT).catch(() => listen(server));
  return `http://${LOOPBACK}:${port}/${project === null ? "" : `?project=${key}`}`;
}

async function projectAnswer(path: string): Promise<PageAnswer> {
  const body = await readFile(path).catch(() => null);
  return body
    ? { status: 200, headers: { "Content-Type": "application/json", "Cache-Control": "no-store" }, body }
    : FORBIDDEN;
}
