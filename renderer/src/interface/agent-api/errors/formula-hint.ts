import { EXPRESSION_FUNCTIONS } from "#foundation/model/expressions/functions.ts";

const FORMULA_HINT = `Formulas are made of numbers with or without a unit, names, + - * / ( ) and the functions ${[...EXPRESSION_FUNCTIONS.keys()].join(", ")}. Angles are degrees, a power is pow(a, 2), and pi is written pi().`;

/** What a formula may hold, for a problem that a text is none, or that it takes a function for a name. */
export function formulaHint(problem: string): string | undefined {
  const [, name = ""] = /unknown name "(\w+)"/u.exec(problem) ?? [];
  return problem.includes("invalid expression") || EXPRESSION_FUNCTIONS.has(name.toLowerCase())
    ? FORMULA_HINT
    : undefined;
}
