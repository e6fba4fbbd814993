/*
 * Fetches each address from the local development server and returns its answer, error statuses
 * included. If the server can't be reached or breaks off, a page with a hint reloads each second
 * until it is back.
 */
import type { PageAnswer } from "../shell/desktop-shell.ts";

const MISSING_SERVER = "The development server is not running. Start it with `npm run dev`, and the page appears here.";

/** Passes requests on to the development server, so that the page has the same address as in a build. */
export function developmentPage(port: number, warn: (text: string) => void): (address: string) => Promise<PageAnswer> {
  // Stays true for good, so the reloads don't fill the log; a later outage isn't logged again
  // either.
  let isTold = false;
  return async (address) => {
    try {
      const response = await fetch(`http://127.0.0.1:${port}${address}`);
      const contentType = response.headers.get("Content-Type") ?? "application/octet-stream";
      return {
        status: response.status,
        headers: { "Content-Type": contentType, "Cache-Control": "no-store" },
        body: new Uint8Array(await response.arrayBuffer()),
      };
    } catch {
      if (!isTold) warn(MISSING_SERVER);
      isTold = true;
      return {
        status: 502,
        headers: { "Content-Type": "text/html; charset=utf-8", Refresh: "1" },
        body: Buffer.from(`<body style="margin: 4em; font: 1.25em sans-serif">${MISSING_SERVER}`),
      };
    }
  };
}
