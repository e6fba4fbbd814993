import { UNIT_ALTERNATIVES } from "./units.ts";

/** A fraction that stands for one number, as in "1/8 in" or "wall + 3/16 in". */
const FRACTION_OF_UNIT = new RegExp(
  String.raw`((?:^|[-+*(,;])\s*\d+)(\s*/\s*\d+)(\s*)(${UNIT_ALTERNATIVES})(?![A-Za-z0-9_])`,
  "giu",
);

/** A whole number and a fraction, as in "1 1/4" or "1 1/4 in". Formulas have nothing between two numbers. */
const MIXED_NUMBER = new RegExp(
  String.raw`((?:^|[-+*/(,;])\s*)(\d+)\s+(\d+)\s*/\s*(\d+)(?:(\s*(?:${UNIT_ALTERNATIVES}))(?![A-Za-z0-9_])|(?![\w.]))`,
  "giu",
);

/** Spreadsheets ask for one before a formula. */
const EQUALS_SIGN = /^\s*=\s*/u;

/**
 * The formula that people mean by what they write. In formulas a unit belongs to the number before it, which would make
 * an eighth of an inch one by eight inches.
 */
export const typedFormula = (text: string): string =>
  text.replace(EQUALS_SIGN, "").replace(MIXED_NUMBER, "$1($2$5 + $3$5/$4)").replace(FRACTION_OF_UNIT, "$1$3$4$2");
