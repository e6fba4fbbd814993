/*
 * Three messages go through a sender whose post hands each text to a reader after a random wait,
 * to show that order and content survive however long a post takes.
 */
import { setTimeout as delay } from "node:timers/promises";
import { expect, it } from "vitest";

import { createSender, MessageReader } from "./message-stream.ts";

it("puts every message back together, in the order in which they were sent", async () => {
  const bytes = new Uint8Array(100_001).map((_, index) => index);
  const messages = [
    // An odd start leaves characters of two places across the borders of the pieces.
    { args: ["a" + "😀".repeat(100_000), { nested: [bytes.subarray(1), null], text: '+"*' }] },
    { args: [new Uint8Array(new SharedArrayBuffer(3)).fill(7), new Uint8Array()] },
    { args: ["short"] },
  ];
  const expected = structuredClone(messages);
  const reader = new MessageReader();
  const received: unknown[] = [];
  let longest = 0;
  const send = createSender(async (text) => {
    longest = Math.max(longest, text.length);
    await delay(Math.random() * 5);
    const message = reader.read(text);
    if (message !== null) received.push(message);
    return received.length;
  });
  const answers = messages.map((message) => send(message));
  // Runs before any piece is posted, so the test fails if the sender still reads the caller's
  // array.
  bytes.fill(0);
  expect(await Promise.all(answers)).toEqual([1, 2, 3]);
  expect(received).toEqual(expected);
  // A full piece of 49,152 bytes becomes 65,536 base64 characters, plus one for the mark.
  expect(longest).toBeLessThan(70_000);
});
