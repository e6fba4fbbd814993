import { once } from "node:events";
import { createServer } from "node:http";

import type { PageAnswer } from "./desktop-shell.ts";

/** Always the same where it is free, since browsers keep settings and unsaved work by address. */
const PORT = 5176;
const OWN_HOST = /^(127\.0\.0\.1|localhost)(:\d+)?$/;

/** Serves the page to browsers on this machine, where no window can be opened. Answers its address. */
export async function serveBrowsers(page: (address: string) => Promise<PageAnswer>): Promise<string> {
  const server = createServer(async (request, response) => {
    const isOwn = OWN_HOST.test(request.headers.host ?? "");
    const { status, headers, body } = await page(isOwn ? (request.url ?? "/") : "/..");
    response.writeHead(status, headers).end(body);
  });
  server.listen(PORT, "127.0.0.1");
  try {
    await once(server, "listening");
  } catch {
    server.listen(0, "127.0.0.1");
    await once(server, "listening");
  }
  const address = server.address();
  return `http://127.0.0.1:${typeof address === "object" ? address?.port : PORT}/`;
}
