import { isSignedExpressionField } from "../document/feature-kinds.ts";
import { compileExpression } from "../expressions/compile.ts";
import { readPlainNumber } from "../expressions/plain-number.ts";

export type ExpressionInputResult =
  | { readonly ok: true; readonly value: number }
  /** To stand after the name of what the text was typed into. */
  | { readonly ok: false; readonly message: string };

interface InputRules {
  /** Zero and negative numbers are good too. */
  readonly signed?: boolean;
}

/** The number that a typed text stands for; it may read the names in `values`. */
export function evaluateExpressionInput(
  text: string,
  values: ReadonlyMap<string, number>,
  { signed = false }: InputRules = {},
): ExpressionInputResult {
  const plain = readPlainNumber(text);
  if (plain !== undefined) return accepted(plain, signed);

  const compiled = compileExpression(text);
  if (!compiled) return refusal(`invalid expression "${text}"`);

  let missing: string | undefined;
  const value = compiled.evaluate((name) => {
    const known = values.get(name);
    if (known === undefined) missing ??= name;
    return known;
  });
  if (missing !== undefined) return refusal(`unknown name "${missing}"`);
  return value === undefined ? refusal(`cannot evaluate "${text}"`) : accepted(value, signed);
}

/** The same for a text in "{field}Expression" of a step. */
export const evaluateFeatureExpression = (
  kind: string,
  field: string,
  text: string,
  values: ReadonlyMap<string, number>,
): ExpressionInputResult => evaluateExpressionInput(text, values, { signed: isSignedExpressionField(kind, field) });

function accepted(value: number, signed: boolean): ExpressionInputResult {
  // Hundreds of digits make an infinite number, which a project file can't hold.
  if (!Number.isFinite(value)) return refusal("must be a finite number");
  return signed || value > 0 ? { ok: true, value } : refusal("must be positive");
}

const refusal = (message: string): ExpressionInputResult => ({ ok: false, message });
