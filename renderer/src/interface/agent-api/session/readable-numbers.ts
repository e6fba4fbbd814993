import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

/** More than any part can be made to, and too few to show what computing in binary adds. */
const DIGITS = 12;

/** An answer in which 3/8 of an inch reads 9.525, not 9.524999999999999. */
export function withReadableNumbers(answer: unknown): unknown {
  if (isFiniteNumber(answer)) return Number.isInteger(answer) ? answer : Number(answer.toPrecision(DIGITS));
  if (Array.isArray(answer)) return answer.map(withReadableNumbers);
  if (!isRecord(answer) || ArrayBuffer.isView(answer)) return answer;
  return Object.fromEntries(Object.entries(answer).map(([name, value]) => [name, withReadableNumbers(value)]));
}
