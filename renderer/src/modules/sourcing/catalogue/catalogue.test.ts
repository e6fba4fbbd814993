/*
 * Tests how catalogue records are read and how a search deals with a stalled or cancelled
 * connection. The parsing tests feed single fields or whole records to parseCataloguePart. The
 * network tests replace fetch with a stream driven by fake timers, so half a minute of silence
 * passes at once.
 */
import { afterEach, expect, it, vi } from "vitest";

import { parseCataloguePart } from "./parse-part.ts";
import { searchCatalogue } from "./search.ts";

// The trickle replaces both fetch and the timers, and neither may leak into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// Addresses come out normalised: the host in lower case, the default port 443 gone and the space
// as %20. Port 8443 stays part of the origin and so isn't listed. The star in an origin covers one
// label, so "eu-1" passes and "a.b" doesn't.
it.each([
  ["stepUrl", "https://MEDIA.parts-catalogue.example:443/a b.step", "https://media.parts-catalogue.example/a%20b.step"],
  ["stepUrl", "http://media.parts-catalogue.example/a.step", null],
  ["stepUrl", "https://media.parts-catalogue.example:8443/a.step", null],
  ["stepUrl", "https://me@media.parts-catalogue.example/a.step", null],
  ["stepUrl", "https://media.parts-catalogue.example.evil.example/a.step", null],
  ["pageUrl", "blob:https://www.parts-catalogue.example/1", null],
  [
    "pngUrl",
    "https://eu-1.storage.parts-catalogue.example/a.png",
    "https://eu-1.storage.parts-catalogue.example/a.png",
  ],
  ["pngUrl", "https://a.b.storage.parts-catalogue.example/a.png", null],
  ["sha256", "AB".repeat(32), "ab".repeat(32)],
  ["sha256", "a".repeat(63), null],
])("reads the %s %s", (field, given, kept) => {
  expect(parseCataloguePart({ id: "a", name: "A", [field]: given })).toHaveProperty(field, kept);
});

it.each([[null], [[]], [{ id: "a b", name: "A" }], [{ id: "..", name: "A" }], [{ id: "a", name: " " }]])(
  "makes no part of %j",
  (json) => {
    expect(parseCataloguePart(json)).toBeNull();
  },
);

it("keeps attributes as data, whatever they are called", () => {
  // Parsed from text, because in an object literal "__proto__" would set the prototype instead of
  // making a key.
  const part = parseCataloguePart(
    JSON.parse('{"id":"a","name":"A","attributes":{"__proto__":1,"deep":{},"open":true}}'),
  );
  expect(Object.entries(part?.attributes ?? {})).toEqual([
    ["__proto__", 1],
    ["open", true],
  ]);
});

/** Sends a byte every 20 s, so many times, and then stays silent. */
function trickle(bytes: number): void {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", async (_url: string, { signal }: { signal: AbortSignal }) => {
    const start = (stream: ReadableStreamDefaultController): void => {
      // A real fetch also fails its body with the signal's reason; the stub has to do so itself.
      signal.addEventListener("abort", () => stream.error(signal.reason));
      for (let count = 1; count <= bytes; count += 1)
        setTimeout(() => stream.enqueue(Uint8Array.of(32)), 20_000 * count);
    };
    return new Response(new ReadableStream({ start }));
  });
}

it("gives a connection up 30 s after its last byte", async () => {
  trickle(2);
  const failed = vi.fn<(error: unknown) => void>();
  searchCatalogue({ q: "608" }).catch(failed);
  // Bytes arrive at 20 s and 40 s, so the limit falls at 70 s: still waiting at 69 s, given up at
  // 71 s. A limit on the whole request would have struck at 30 s.
  await vi.advanceTimersByTimeAsync(69_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(failed).toHaveBeenCalledWith(expect.objectContaining({ reason: "offline" }));
});

it("passes the user's cancellation on as it is", async () => {
  trickle(0);
  const user = new AbortController();
  const searching = searchCatalogue({ q: "608" }, user.signal);
  user.abort();
  // An AbortError and not a CatalogueError, so callers can tell a cancellation from a lost
  // connection.
  await expect(searching).rejects.toMatchObject({ name: "AbortError" });
});
