/*
 * Turns the body of one STEP record into a map from type names to parameters, by recursive descent
 * over one cursor that the functions share and move on. A simple record gives one entry, a complex
 * one in parentheses an entry for each distinct part type. Lists nest through parseList, which the
 * readers of marks and typed values call again.
 */
import { decodeStepString } from "./decode-string.ts";
import type { StepParameter, StepParameters, StepRecord } from "./step-record.ts";

export class StepSyntaxError extends Error {
  override readonly name = "StepSyntaxError";
}

interface Cursor {
  readonly text: string;
  at: number;
}

/**
 * The patterns are sticky, so they match right at the cursor or not at all.
 */
const NAME = /\s*([A-Za-z][\w-]*)/uy;
const OPENING = /\s*\(/uy;
const CLOSING = /\s*(?:\)|$)/uy;
/** One value, or a character that is about the list around it. */
const TOKEN =
  /\s*(?:([(),$*])|#(\d*)|'([^']*(?:''[^']*)*)'|\.([^.]*)\.|"([^"]*)"?|([A-Za-z_][\w-]*)|([^\s,)'.][^\s,)]*))/uy;

/** Reads what stands between "=" and ";". */
export function parseStepRecord(body: string): StepRecord["parts"] {
  const cursor: Cursor = { text: body, at: 0 };
  if (!take(cursor, OPENING)) return new Map([parsePart(cursor, "record")]);
  const parts = new Map<string, StepParameters>();
  while (!take(cursor, CLOSING)) parts.set(...parsePart(cursor, "complex record"));
  return parts;
}

function parsePart(cursor: Cursor, noun: string): [type: string, values: StepParameters] {
  const type = take(cursor, NAME)?.[1]?.toUpperCase() ?? "";
  if (!take(cursor, OPENING)) throw new StepSyntaxError(`Malformed ${noun} ${type}`);
  return [type, parseList(cursor)];
}

/**
 * A failed match leaves the cursor where it was, so the caller can try something else there.
 */
function take(cursor: Cursor, pattern: RegExp): RegExpExecArray | null {
  pattern.lastIndex = cursor.at;
  const match = pattern.exec(cursor.text);
  if (match) cursor.at = pattern.lastIndex;
  return match;
}

/** Reads on from behind the opening parenthesis. */
function parseList(cursor: Cursor): StepParameters {
  const values: StepParameter[] = [];
  for (;;) {
    const token = take(cursor, TOKEN);
    if (!token) throw unterminated(cursor);
    const [, mark] = token;
    if (mark === ")") return values;
    if (mark !== ",") values.push(mark === undefined ? valueOf(token, cursor) : markedValue(mark, cursor));
  }
}

function markedValue(mark: string, cursor: Cursor): StepParameter {
  if (mark === "(") return parseList(cursor);
  // parseList handles commas and closing marks itself, so only "*" is left to be kept as text.
  return mark === "$" ? null : mark;
}

function valueOf(token: RegExpExecArray, cursor: Cursor): StepParameter {
  const [, , reference, string, enumeration, binary, keyword, other = ""] = token;
  if (reference !== undefined) return { ref: Number(reference) };
  if (string !== undefined) return decodeStepString(string);
  if (enumeration !== undefined) return { enum: enumeration.toUpperCase() };
  if (binary !== undefined) return binary;
  if (keyword !== undefined) {
    const name = keyword.toUpperCase();
    // A parenthesis makes it a typed value: LENGTH_MEASURE(5.) gives that type with args [5].
    return take(cursor, OPENING) ? { type: name, args: parseList(cursor) } : { enum: name };
  }
  // "2.E-1" becomes 0.2; what is no finite number stays text.
  const number = Number(other);
  return Number.isFinite(number) ? number : other;
}

function unterminated({ text, at }: Cursor): StepSyntaxError {
  // No token matches at an unclosed quote or dot or at the end, so the next character tells which
  // it was.
  const [next] = text.slice(at).trimStart();
  if (next === "'") return new StepSyntaxError("Unterminated string");
  return new StepSyntaxError(next === "." ? "Unterminated enumeration" : "Unterminated parameter list");
}
