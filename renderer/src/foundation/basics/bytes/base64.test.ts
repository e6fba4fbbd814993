/*
 * Compares the Base64 functions with Node's `Buffer` on random bytes, then checks which texts are
 * refused.
 */
import fc from "fast-check";
import { expect, it } from "vitest";

import { base64ToBytes, bytesToBase64 } from "./base64.ts";

it("writes and reads what every other program does", () => {
  fc.assert(
    fc.property(fc.uint8Array({ maxLength: 50 }), (bytes) => {
      const text = bytesToBase64(bytes);
      expect(text).toBe(Buffer.from(bytes).toString("base64"));
      expect(base64ToBytes(text)).toEqual(bytes);
    }),
    { seed: 1 },
  );
});

// Wrong length, misplaced or excess padding, and foreign characters. U+0141 has the low byte of
// "A", so cutting character codes to a byte would let it pass.
it.each(["QUJ", "QU=D", "QUJ\u{141}", "Q=== ", "QUI*", "Q==="])("refuses %j", (text) => {
  expect(() => base64ToBytes(text)).toThrow("Base64");
});
