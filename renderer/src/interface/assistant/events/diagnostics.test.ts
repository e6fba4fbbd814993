/*
 * Checks the three parts that keep diagnostics small and free of secrets: hiding them in texts,
 * copying any value in a bounded form, and a queue that drops its oldest items.
 */
import { expect, it } from "vitest";

import { BoundedQueue } from "./bounded-queue.ts";
import { redactText } from "./redact-text.ts";
import { sanitizeDiagnostics } from "./sanitize-diagnostics.ts";

// Text around a secret has to stay, including the next field in JSON, escaped or not. A longer
// word such as "tokenizer" doesn't count as a key.
it.each([
  ["sent Bearer abc.DEF-1 to it", "sent Bearer [REDACTED] to it"],
  ["Password: hunter2, then more", "Password=[REDACTED], then more"],
  ["authorization: Bearer abc123", "authorization=[REDACTED] [REDACTED]"],
  ["Authorization: Basic dXNlcjpwYXNz, then", "Authorization=[REDACTED], then"],
  ["a tokenizer = fast", "a tokenizer = fast"],
  ['{"api_key": "a b c", "size": 3}', '{"api_key=[REDACTED], "size": 3}'],
  [String.raw`"{\"token\":\"abc\",\"size\":3}"`, String.raw`"{\"token=[REDACTED],\"size\":3}"`],
])("hides secrets in texts: %s", (text, hidden) => {
  expect(redactText(text)).toBe(hidden);
});

it("hides a secret that the limit cuts in two", () => {
  // Ten characters end at "token=abcd". The part that is left must be hidden too, and the mark
  // itself isn't cut.
  expect(redactText("token=abcdefgh", 10)).toBe("token=[REDACTED]");
});

it("keeps a small copy of anything", () => {
  const child = { "Api-Key": 12, text: "secret=x" };
  // Reading this property throws, which must cost only its own value and not the whole copy.
  const broken = Object.defineProperty({}, "value", {
    enumerable: true,
    get: () => {
      throw new Error("gone");
    },
  });
  const copy = sanitizeDiagnostics({
    child,
    again: child,
    list: Array.from({ length: 102 }, (_, index) => index),
    error: new Error("token: x"),
    broken,
    call: () => 1,
  });
  expect(copy).toMatchObject({
    child: { "Api-Key": "[REDACTED]", text: "secret=[REDACTED]" },
    again: "[Circular]",
    error: { name: "Error", message: "token=[REDACTED]" },
    broken: { value: "[Unreadable]" },
    call: "[function]",
  });
  // The first 100 items stay, and the entry after them tells how many are gone.
  expect(copy).toHaveProperty("list.100", "[2 items omitted]");
  let deep: unknown = "end";
  for (let level = 0; level < 9; level += 1) deep = [deep];
  expect(JSON.stringify(sanitizeDiagnostics(deep))).toBe('[[[[[[[["[DepthLimit]"]]]]]]]]');
});

it("keeps the newest items within its limits", () => {
  const queue = new BoundedQueue<string>({ maxItems: 3, maxBytes: 20, maxItemBytes: 10 });
  for (const item of ["a", "b", "c", "d"]) queue.push(item); // 3 bytes each, with their quotes
  expect(queue.snapshot()).toEqual({ items: ["b", "c", "d"], bytes: 9, dropped: 1, rejected: 0 });
  // Ten bytes with its quotes, just the most for one item. The queue already holds three, so "b"
  // goes: 3 + 3 + 10 = 16 bytes.
  expect(queue.push("12345678")).toBe(true);
  expect(queue.push("123456789")).toBe(false);
  // The size given counts, not the measured one.
  expect(queue.push("ü", 11)).toBe(false);
  expect(queue.snapshot()).toEqual({ items: ["c", "d", "12345678"], bytes: 16, dropped: 2, rejected: 2 });
  expect([queue.shift(), queue.shift(), queue.shift(), queue.shift()]).toEqual(["c", "d", "12345678", undefined]);
  expect(queue.snapshot().bytes).toBe(0);
});
