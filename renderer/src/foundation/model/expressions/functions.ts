import { DEGREE } from "#foundation/basics/math/angles.ts";

export interface ExpressionFunction {
  readonly minArguments: number;
  readonly maxArguments: number;
  /** A result that is not finite counts as none. */
  readonly apply: (...values: number[]) => number;
}

const MAX_LIST_LENGTH = 64;

const unary = (apply: (x: number) => number): ExpressionFunction => ({ minArguments: 1, maxArguments: 1, apply });
const binary = (apply: (a: number, b: number) => number): ExpressionFunction => ({
  minArguments: 2,
  maxArguments: 2,
  apply,
});
const ofList = (apply: (...values: number[]) => number): ExpressionFunction => ({
  minArguments: 1,
  maxArguments: MAX_LIST_LENGTH,
  apply,
});

/** The functions that expressions may call, by name in lower case. Angles are degrees. */
export const EXPRESSION_FUNCTIONS: ReadonlyMap<string, ExpressionFunction> = new Map([
  ["sin", unary((x) => Math.sin(x * DEGREE))],
  ["cos", unary((x) => Math.cos(x * DEGREE))],
  ["tan", unary((x) => Math.tan(x * DEGREE))],
  ["asin", unary((x) => Math.asin(x) / DEGREE)],
  ["acos", unary((x) => Math.acos(x) / DEGREE)],
  ["atan", unary((x) => Math.atan(x) / DEGREE)],
  ["atan2", binary((y, x) => Math.atan2(y, x) / DEGREE)],
  ["sqrt", unary(Math.sqrt)],
  ["abs", unary(Math.abs)],
  ["sign", unary(Math.sign)],
  ["floor", unary(Math.floor)],
  ["ceil", unary(Math.ceil)],
  ["round", unary(Math.round)],
  ["min", ofList(Math.min)],
  ["max", ofList(Math.max)],
  // Unlike %, the result has the sign of the divisor, so that it wraps angles and positions as people expect.
  ["mod", binary((a, b) => a - b * Math.floor(a / b))],
  ["clamp", { minArguments: 3, maxArguments: 3, apply: (x, low, high) => Math.min(Math.max(x, low), high) }],
  ["pow", binary(Math.pow)],
  ["pi", { minArguments: 0, maxArguments: 0, apply: () => Math.PI }],
]);
