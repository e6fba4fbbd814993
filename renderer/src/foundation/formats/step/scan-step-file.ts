import { parseStepRecord, StepSyntaxError } from "./parse-record.ts";
import { statementEnds } from "./statement-ends.ts";
import type { StepRecord } from "./step-record.ts";

export interface StepScan {
  /** Those of a wanted type, by number, in the order of the file. */
  readonly records: ReadonlyMap<number, StepRecord>;
  /** Of the whole file. */
  readonly recordCount: number;
  /** That any record has. */
  readonly highestId: number;
  /** Where the section with the records ends in the text. */
  readonly end: number;
}

const HEADER = /^\s*ISO-10303-21\s*;/u;
const HEADER_WITHIN = 256;
/** Only where a statement begins, since titles in the header may hold the word. */
const DATA_SECTION = /(?:;|\*\/)\s*DATA\s*(?:\([^;]*\)\s*)?;/u;

const SPACE = /\s*/uy;
const RECORD_START = /#(\d*)\s*(=?)/uy;
const SIMPLE_TYPE = /\s*([A-Za-z][\w-]*)/uy;
/** The names of a complex record stand outside the inner parentheses; strings may hold anything. */
const COMPLEX_PIECE = /'[^']*'|[()]|[A-Za-z][\w-]*/gu;

/**
 * Finds the records of the wanted types. Nearly all of a file is geometry: of other records only the type and the end are
 * looked for.
 */
export function scanStepFile(text: string, wanted: ReadonlySet<string>): StepScan {
  if (!HEADER.test(text.slice(0, HEADER_WITHIN))) {
    throw new StepSyntaxError("Not a STEP file (no ISO-10303-21 header)");
  }
  const data = DATA_SECTION.exec(text);
  if (!data) throw new StepSyntaxError("STEP file has no DATA section");

  const records = new Map<number, StepRecord>();
  const endOfStatement = statementEnds(text);
  let recordCount = 0;
  let highestId = 0;
  let at = skipSpace(text, data.index + data[0].length);
  while (at < text.length && !text.startsWith("ENDSEC", at)) {
    const end = endOfStatement(at);
    const start = matchAt(RECORD_START, text, at);
    if (start) {
      const [opening, digits, equals] = start;
      const id = Number(digits);
      if (equals === "") throw new StepSyntaxError(`Malformed record #${id}`);
      recordCount += 1;
      highestId = Math.max(highestId, id);
      const bodyAt = at + opening.length;
      if (hasWantedType(text, bodyAt, end, wanted)) {
        records.set(id, { id, index: recordCount, parts: parseStepRecord(text.slice(bodyAt, end)) });
      }
    }
    at = skipSpace(text, end + 1);
  }
  return { records, recordCount, highestId, end: at };
}

function matchAt(pattern: RegExp, text: string, at: number): RegExpExecArray | null {
  pattern.lastIndex = at;
  return pattern.exec(text);
}

/** The first place from `from` on that is neither blank nor in a comment. */
function skipSpace(text: string, from: number): number {
  // Beyond the end the pattern would start again at 0.
  let at = Math.min(from, text.length);
  for (;;) {
    SPACE.lastIndex = at;
    SPACE.test(text);
    at = SPACE.lastIndex;
    if (!text.startsWith("/*", at)) return at;
    const end = text.indexOf("*/", at + 2);
    at = end < 0 ? text.length : end + 2;
  }
}

function hasWantedType(text: string, from: number, end: number, wanted: ReadonlySet<string>): boolean {
  const name = matchAt(SIMPLE_TYPE, text, from)?.[1];
  if (name !== undefined) return wanted.has(name.toUpperCase());
  let depth = 0;
  for (const [piece] of text.slice(from, end).matchAll(COMPLEX_PIECE)) {
    if (piece === "(") depth += 1;
    else if (piece === ")") depth -= 1;
    else if (depth === 1 && wanted.has(piece.toUpperCase())) return true;
  }
  return false;
}
