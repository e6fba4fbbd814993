import { EXPRESSION_FUNCTIONS } from "#foundation/model/expressions/functions.ts";

const FORMULA_HINT = `Formulas are made of numbers with or without a unit, names, + - * / ( ) and the functions ${[...EXPRESSION_FUNCTIONS.keys()].join(", ")}.`;

/** What a formula may hold, for a problem that a text is none. */
export const formulaHint = (problem: string): string | undefined =>
  problem.includes("invalid expression") ? FORMULA_HINT : undefined;
