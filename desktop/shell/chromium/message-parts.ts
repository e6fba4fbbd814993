import type { Attachment } from "./page-message.ts";

type Place = Attachment["place"];

interface DetachedPart {
  readonly content: string | Uint8Array<ArrayBuffer>;
  readonly place: Place;
}

/** Quotes grow fourfold on their way through the debugging pipe, which breaks at 100 MB. */
const LONGEST_TEXT = 65_536;

/** Takes large texts and all bytes out of a message, to be sent beside it. */
export function detachParts(message: unknown): { readonly rest: unknown; readonly parts: readonly DetachedPart[] } {
  const parts: DetachedPart[] = [];
  const detach = (content: DetachedPart["content"], place: Place): null => {
    parts.push({ content, place });
    return null;
  };
  const strip = (value: unknown, place: Place): unknown => {
    if (typeof value === "string") return value.length > LONGEST_TEXT ? detach(value, place) : value;
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof ArrayBuffer) return detach(new Uint8Array(value), place);
    if (ArrayBuffer.isView(value)) return detach(bytesOf(value), place);
    if (Array.isArray(value)) return value.map((item: unknown, index) => strip(item, [...place, index]));
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, strip(item, [...place, key])]));
  };
  return { rest: strip(message, []), parts };
}

function bytesOf({ buffer, byteOffset, byteLength }: ArrayBufferView): Uint8Array<ArrayBuffer> {
  // Memory that threads share can't be sent as it is.
  return buffer instanceof ArrayBuffer
    ? new Uint8Array(buffer, byteOffset, byteLength)
    : new Uint8Array(new Uint8Array(buffer, byteOffset, byteLength));
}

/** Puts the parts back into the message that they were sent beside. */
export function attachParts(message: unknown, parts: readonly { place: Place; content: unknown }[]): void {
  for (const { place, content } of parts) {
    const key = place.at(-1);
    const holder: unknown = place.slice(0, -1).reduce(memberOf, message);
    if (key !== undefined && isObject(holder)) Reflect.set(holder, key, content);
  }
}

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;
const memberOf = (holder: unknown, key: string | number): unknown =>
  isObject(holder) ? Reflect.get(holder, key) : undefined;
