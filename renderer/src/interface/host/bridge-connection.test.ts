/*
 * Runs a connection against a stubbed `fetch` whose event stream ends at once, and checks from the
 * routes asked whether the end counts as a stop.
 */
import { expect, it, vi } from "vitest";

import { connectBridge } from "./bridge-connection.ts";

it.each([
  ["has stopped", 200, null, true],
  ["was started anew", 200, false, true],
  ["doesn't know the page", 401, null, true],
  ["sends the events to a copy of the tab", 200, true, false],
])("tells that the bridge has gone when it %s", async (_, status, paired, hasStopped) => {
  const routes: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    routes.push(url.slice(url.lastIndexOf("/") + 1));
    if (url.endsWith("/events")) return new Response(": connected\n\n", { status });
    if (paired === null) throw new TypeError("Failed to fetch");
    return Response.json({ paired });
  });
  const stopped = vi.fn();
  connectBridge("token", { onOpened: () => {} }).onStopped?.(stopped);
  // A 401 settles it without a further question. Otherwise "hello" decides, and where the page is
  // still paired, a pause precedes the next "events".
  const asked = status === 401 ? ["events"] : ["events", "hello"];
  await vi.waitFor(() => expect([stopped.mock.calls.length, routes]).toEqual([hasStopped ? 1 : 0, asked]));
  vi.unstubAllGlobals();
});
