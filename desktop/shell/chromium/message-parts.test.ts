/*
 * Passes a message through detachParts, JSON and attachParts, and expects the long text and both
 * byte arrays back in place.
 */
import { expect, it } from "vitest";

import { attachParts, detachParts } from "./message-parts.ts";

it("brings a message back together that went in parts", () => {
  const shared = new Uint8Array(new SharedArrayBuffer(4)).fill(7);
  const message = {
    id: 1,
    args: ["short", "long ".repeat(20_000), { bytes: new Uint16Array([1, 2, 3]).subarray(1), text: null }, [shared]],
  };
  const { rest, parts } = detachParts(message);
  const sent: unknown = JSON.parse(JSON.stringify(rest));
  expect(JSON.stringify(sent).length).toBeLessThan(100);
  attachParts(sent, parts);
  // The view skips the 1; 2 and 3 take two bytes each, low byte first.
  const bytes = new Uint8Array([2, 0, 3, 0]);
  expect(sent).toEqual({ id: 1, args: ["short", message.args[1], { bytes, text: null }, [new Uint8Array(4).fill(7)]] });
});
