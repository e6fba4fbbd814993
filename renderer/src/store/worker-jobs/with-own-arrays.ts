import { isRecord } from "#foundation/basics/values/value-tests.ts";

const WORTH_A_COPY_BYTES = 65_536;

/**
 * What to post: the message with copies of its large arrays, and these among what is handed over. The browser would copy
 * them as well, but takes three times as long for it.
 */
export function withOwnArrays(
  message: unknown,
  handedOver: readonly Transferable[],
): [message: unknown, transfer: Transferable[]] {
  const transfer = [...handedOver];
  const own = (value: unknown): unknown => {
    if (value instanceof Float32Array || value instanceof Uint32Array) {
      if (value.byteLength < WORTH_A_COPY_BYTES || handedOver.some((buffer) => buffer === value.buffer)) return value;
      const copy = value.slice();
      transfer.push(copy.buffer);
      return copy;
    }
    if (Array.isArray(value)) return typeof value[0] === "object" ? value.map(own) : value;
    if (!isRecord(value) || Object.getPrototypeOf(value) !== Object.prototype) return value;
    return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, own(part)]));
  };
  return [own(message), transfer];
}
