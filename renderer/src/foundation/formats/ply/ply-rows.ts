/*
 * Turns the body of a PLY file into rows, with one loop for both encodings: text and binary each
 * supply a cursor that only moves forward. Elements must be read in full and in header order,
 * since an element's place is known only from where the one before it ended. One row record is
 * refilled throughout, so a visitor must copy the scalars it wants, while each list is a new array
 * that it may keep.
 */
import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

import { TextLines, wordsOf } from "../mesh-files/text-lines.ts";

import type { PlyElement, PlyHeader, PlyProperty, PlyType } from "./ply-header.ts";

/** The values of one vertex, face or other thing, each at the place of its property. */
export interface PlyRow {
  readonly scalars: number[];
  readonly lists: number[][];
}

interface Values {
  /** False when the row takes no room in the file. */
  beginRow(element: PlyElement): boolean;
  next(type: PlyType): number;
  list(type: PlyType, count: number): number[];
}

/** Reads the elements in the order of the header. The visitor gets the same record for all rows. */
export function plyRowReader(
  bytes: Uint8Array,
  { format, dataAt }: PlyHeader,
  fileName: string,
): (element: PlyElement, visit: (row: PlyRow) => void) => void {
  const data = bytes.subarray(dataAt);
  const values =
    format === "ascii" ? textValues(data, fileName) : binaryValues(data, format === "binary_little_endian", fileName);
  const row: PlyRow = { scalars: [], lists: [] };
  const readProperty = ({ type, countType }: PlyProperty, at: number): void => {
    // A count that comes out as NaN or negative becomes 0, which gives an empty list.
    if (countType) row.lists[at] = values.list(type, Math.max(0, values.next(countType) || 0));
    else row.scalars[at] = values.next(type);
  };
  return (element, visit) => {
    for (let left = element.count; left > 0 && values.beginRow(element); left--) {
      element.properties.forEach(readProperty);
      visit(row);
    }
  };
}

function textValues(data: Uint8Array, fileName: string): Values {
  const lines = new TextLines(new TextDecoder().decode(data));
  let words: readonly string[] = [];
  let at = 0;
  return {
    beginRow() {
      do {
        const line = lines.next();
        if (line === null) throw new Error(`Unexpected end of ASCII PLY "${fileName}".`);
        words = wordsOf(line);
      } while (words.length === 0);
      at = 0;
      return true;
    },
    next: () => Number(words[at++]),
    // The start is taken before at moves on: with at 1 and count 3, this gives words 1 to 3 and
    // leaves at on 4.
    list: (_, count) => words.slice(at, (at += count)).map(Number),
  };
}

function binaryValues(data: Uint8Array, littleEndian: boolean, fileName: string): Values {
  const view = dataViewOf(data);
  let at = 0;
  let elementName = "";
  const need = (bytes: number, what: string): void => {
    if (at + bytes > data.length) throw new Error(`Binary PLY "${fileName}" is truncated in ${elementName} ${what}.`);
  };
  const next = (type: PlyType): number => {
    need(type.bytes, "data");
    at += type.bytes;
    return type.read(view, at - type.bytes, littleEndian);
  };
  return {
    beginRow({ name, properties }) {
      elementName = name;
      return properties.length > 0;
    },
    next,
    list(type, count) {
      // The whole list is measured first, so a huge count in a damaged file fails here and not
      // after a long array has been filled.
      need(count * type.bytes, elementName === "face" ? "indices" : "data");
      const items: number[] = [];
      while (items.length < count) items.push(next(type));
      return items;
    },
  };
}
