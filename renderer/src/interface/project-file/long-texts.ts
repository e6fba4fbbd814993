import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

/** Below this it is written as quickly with all the rest. */
const LONG = 2 ** 16;
const BASE64 = /^[A-Za-z0-9+/=]+$/u;

const isLong = ([, value]: readonly [string, unknown]): boolean =>
  isString(value) && value.length > LONG && BASE64.test(value);

export interface LongTexts {
  /** A mark for a text of which no character has to be escaped. */
  markFor(pieces: readonly string[]): string;
  /** The records with a short mark for each long text in their fields. */
  takeOut<Entry extends object>(entries: readonly Entry[]): readonly Entry[];
  /** The same for a field of which only its module knows whether it is a list of records. */
  takeOutOf(field: unknown): unknown;
  /** The parts of the JSON with the texts where their marks stand. */
  putBack(json: string): readonly string[];
}

/**
 * Imported files and meshes are Base64 texts of many megabytes. Writing them as JSON looks at each character for one to
 * escape, of which they have none: it is quicker, and noticeable while the user works, to insert them afterwards.
 */
export function longTexts(): LongTexts {
  const mark = `long-text-${Math.random().toString(36).slice(2)}-`;
  const texts: (readonly string[])[] = [];
  const markFor: LongTexts["markFor"] = (pieces) => `${mark}${texts.push(pieces) - 1}`;
  const takeOutOfEntry = <Entry extends object>(entry: Entry): Entry => {
    const long = Object.entries(entry).filter(isLong);
    if (long.length === 0) return entry;
    const marks = long.map(([field, text]) => [field, markFor([text])]);
    return Object.assign({}, entry, Object.fromEntries(marks));
  };
  return {
    markFor,
    takeOut: (entries) => entries.map(takeOutOfEntry),
    takeOutOf: (field) =>
      Array.isArray(field) && field.every(isRecord) ? field.map((entry) => takeOutOfEntry(entry)) : field,
    putBack(json) {
      const [beginning = "", ...rest] = json.split(mark);
      const parts = rest.flatMap((part) => {
        const quote = part.indexOf('"');
        return (texts[Number(part.slice(0, quote))] ?? []).concat(part.slice(quote));
      });
      return [beginning, ...parts];
    },
  };
}
