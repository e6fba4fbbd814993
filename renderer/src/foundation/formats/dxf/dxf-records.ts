import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** A file that is no DXF drawing; the message is for the user. */
export class DxfError extends Error {}

/** A value, and the group code that tells what it is. */
export type DxfPair = readonly [code: number, value: string];

/** What stands from one code 0 to the next. */
export interface DxfRecord {
  /** In upper case. */
  readonly type: string;
  readonly pairs: readonly DxfPair[];
}

export function readDxfPairs(text: string): readonly DxfPair[] {
  const lines = text.split(/\r\n?|\n/u);
  const pairs: DxfPair[] = [];
  for (let at = 0; at + 1 < lines.length; at += 2) {
    const line = (lines[at] ?? "").trim();
    const code = Number(line);
    if (!Number.isInteger(code))
      throw new DxfError(`Line ${at + 1}: expected a group code, got "${line.slice(0, 20)}"`);
    const value = (lines[at + 1] ?? "").trim();
    pairs.push([code, value]);
    // Old programs pad their files.
    if (code === 0 && value === "EOF") break;
  }
  return pairs;
}

export function groupDxfRecords(pairs: readonly DxfPair[]): readonly DxfRecord[] {
  const records: { type: string; pairs: DxfPair[] }[] = [];
  for (const pair of pairs) {
    if (pair[0] === 0) records.push({ type: pair[1].toUpperCase(), pairs: [] });
    else records.at(-1)?.pairs.push(pair);
  }
  return records;
}

export const dxfText = ({ pairs }: DxfRecord, code: number): string =>
  pairs.find((pair) => pair[0] === code)?.[1] ?? "";

function finiteNumber(text: string | undefined, fallback = 0): number {
  const value = Number(text);
  return Number.isFinite(value) ? value : fallback;
}

export const dxfNumber = ({ pairs }: DxfRecord, code: number, fallback = 0): number =>
  finiteNumber(pairs.find((pair) => pair[0] === code)?.[1], fallback);

export const dxfNumbers = ({ pairs }: DxfRecord, code: number): readonly number[] =>
  pairs.filter((pair) => pair[0] === code).map((pair) => finiteNumber(pair[1]));

/** The code of a y is ten above that of its x. */
export const dxfPoint = (record: DxfRecord, code: number): Vec2 => [
  dxfNumber(record, code),
  dxfNumber(record, code + 10),
];

/** A list of points within a record: each begins at that code. */
export function dxfVertices({ type, pairs }: DxfRecord, code: number): readonly DxfRecord[] {
  const vertices: { type: string; pairs: DxfPair[] }[] = [];
  for (const pair of pairs) {
    if (pair[0] === code) vertices.push({ type, pairs: [pair] });
    else vertices.at(-1)?.pairs.push(pair);
  }
  return vertices;
}
