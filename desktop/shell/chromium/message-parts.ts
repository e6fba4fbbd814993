/** The keys that lead to something in a message. */
export type Place = readonly (string | number)[];

interface DetachedPart {
  readonly content: string | Uint8Array;
  readonly place: Place;
}

/** Up to here a text goes as it is. */
const LONGEST_TEXT = 2 ** 16;

/**
 * Takes large texts and all bytes out of a message, to be sent in pieces. Bytes are copied, since the sender may go on
 * changing them, unless they are lent until the answer.
 */
export function detachParts(
  message: unknown,
  areBytesLent = false,
): { readonly rest: unknown; readonly parts: readonly DetachedPart[] } {
  const parts: DetachedPart[] = [];
  const detach = (content: DetachedPart["content"], place: Place): null => {
    parts.push({ content, place });
    return null;
  };
  const strip = (value: unknown, place: Place): unknown => {
    if (typeof value === "string") return value.length > LONGEST_TEXT ? detach(value, place) : value;
    if (typeof value !== "object" || value === null) return value;
    const bytes = bytesOf(value);
    if (bytes) return detach(areBytesLent ? bytes : bytes.slice(), place);
    if (Array.isArray(value)) return value.map((item: unknown, index) => strip(item, [...place, index]));
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, strip(item, [...place, key])]));
  };
  return { rest: strip(message, []), parts };
}

function bytesOf(value: object): Uint8Array | null {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  return ArrayBuffer.isView(value) ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength) : null;
}

/** Puts a part back where it was. */
export function attachPart(message: unknown, place: Place, content: unknown): void {
  const key = place.at(-1);
  const holder: unknown = place.slice(0, -1).reduce(memberOf, message);
  if (key !== undefined && isObject(holder)) Reflect.set(holder, key, content);
}

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;
const memberOf = (holder: unknown, key: string | number): unknown =>
  isObject(holder) ? Reflect.get(holder, key) : undefined;
