import { UNIT_ALTERNATIVES, UNITS } from "./units.ts";

export type Operator = "+" | "-" | "*" | "/";

export type ExpressionToken =
  | { readonly kind: "op"; readonly value: Operator }
  | { readonly kind: "lparen" | "rparen" | "comma" | "end" }
  /** Converted by the unit that follows it in the text. */
  | { readonly kind: "number"; readonly value: number }
  /** `start` is its place in the text. */
  | { readonly kind: "name"; readonly value: string; readonly start: number };

const SIGNS: ReadonlyMap<string, ExpressionToken> = new Map([
  ["+", { kind: "op", value: "+" }],
  ["-", { kind: "op", value: "-" }],
  ["*", { kind: "op", value: "*" }],
  ["/", { kind: "op", value: "/" }],
  ["(", { kind: "lparen" }],
  [")", { kind: "rparen" }],
  [",", { kind: "comma" }],
  [";", { kind: "comma" }],
]);

const IDENTIFIER = "[A-Za-z_][A-Za-z0-9_]*";
const WHOLE_IDENTIFIER = new RegExp(`^${IDENTIFIER}$`);

/** Blanks, then a sign, a number with or without a unit, or a name with at most one point in it. */
const TOKEN = new RegExp(
  String.raw`[ \t]*(?:([-+*/(),;])|(\d+(?:\.\d*)?|\.\d+)(?:\s*(${UNIT_ALTERNATIVES})(?![A-Za-z0-9_]))?|(${IDENTIFIER}(?:\.${IDENTIFIER})?))`,
  "iy",
);

// Read backwards from the bracket: searched for from the left, long names and long blanks would take quadratic time.
const FUNCTION_CALL = new RegExp(String.raw`\((?<=${IDENTIFIER}\s*\()`);

const FINAL_UNIT = /\s*(?:mm|deg|°)$/iy;
const FINAL_ANGLE_UNIT = /\s*(?:deg|°)$/iy;

/** Whether a parameter or dimension can have this name, so that expressions can read it. */
export const isIdentifier = (text: string): boolean => WHOLE_IDENTIFIER.test(text);

/**
 * The tokens of an expression, closed by "end"; nothing when the text holds something else. Bare numbers and results
 * count in the unit of the field, `unitFactor` millimetres each.
 */
export function tokenizeExpression(text: string, unitFactor = 1): readonly ExpressionToken[] | undefined {
  const source = withDecimalPoints(text.trimEnd());
  const finalUnit = unitFactor === 1 ? FINAL_UNIT : FINAL_ANGLE_UNIT;
  const tokens: ExpressionToken[] = [];
  let position = source.length - source.trimStart().length;
  while (position < source.length) {
    TOKEN.lastIndex = position;
    const match = TOKEN.exec(source);
    if (!match) return undefined;
    position = TOKEN.lastIndex;
    const [, sign, digits, unit, name] = match;
    const token: ExpressionToken | undefined =
      name !== undefined
        ? { kind: "name", value: name, start: position - name.length }
        : digits !== undefined
          ? { kind: "number", value: Number(digits) * unitScale(unit, unitFactor) }
          : SIGNS.get(sign ?? "");
    if (!token) return undefined;
    tokens.push(token);

    // People close a whole formula with the unit that the field has anyway, as in "(a + b) mm".
    finalUnit.lastIndex = position;
    if ((token.kind === "name" || token.kind === "number" || token.kind === "rparen") && finalUnit.test(source)) break;
  }
  tokens.push({ kind: "end" });
  return tokens;
}

/** In a text without calls, where commas would part arguments, a comma between digits is a decimal comma. */
const withDecimalPoints = (text: string): string =>
  text.includes(",") && !FUNCTION_CALL.test(text) ? text.replaceAll(/(\d),(\d)/g, "$1.$2") : text;

function unitScale(suffix: string | undefined, unitFactor: number): number {
  const unit = suffix === undefined ? undefined : UNITS.get(suffix.toLowerCase());
  if (!unit) return 1;
  return unit.quantity === "length" ? unit.factor / unitFactor : unit.factor;
}
