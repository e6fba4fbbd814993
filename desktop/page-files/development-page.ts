import type { PageAnswer } from "../shell/desktop-shell.ts";

/** Passes requests on to the development server, so that the page has the same address as in a build. */
export function developmentPage(port: number): (address: string) => Promise<PageAnswer> {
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
      const hint = "The development server is not running. Start it with `npm run dev`, then reload this window.";
      return { status: 502, headers: { "Content-Type": "text/plain; charset=utf-8" }, body: Buffer.from(hint) };
    }
  };
}
