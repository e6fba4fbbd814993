import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

/** More than any part can be made to, and too few to show what computing in binary adds. */
const DIGITS = 12;
/** What is left where two equal sizes are subtracted. */
const NOTHING = 1e-13;

/** An answer in which 3/8 of an inch reads 9.525, not 9.524999999999999, and parts that touch are 0 apart. */
export function withReadableNumbers(answer: unknown): unknown {
  if (isFiniteNumber(answer)) return readable(answer);
  if (Array.isArray(answer)) return answer.map(withReadableNumbers);
  if (!isRecord(answer) || ArrayBuffer.isView(answer)) return answer;
  return Object.fromEntries(Object.entries(answer).map(([name, value]) => [name, withReadableNumbers(value)]));
}

function readable(value: number): number {
  if (Number.isInteger(value)) return value;
  return Math.abs(value) < NOTHING ? 0 : Number(value.toPrecision(DIGITS));
}
