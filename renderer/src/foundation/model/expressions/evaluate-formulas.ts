import { compileExpression, type CompiledExpression } from "./compile.ts";
import { isPlainNumber } from "./plain-number.ts";

/** A number of the document that an expression may compute from others of its kind: a parameter, a sketch dimension. */
export interface Formula {
  readonly name: string;
  /** Counts where there is no expression, or only a plain number. */
  readonly value: number;
  readonly expression?: string;
}

export type FormulaEvaluation<F extends Formula> =
  | { readonly ok: true; readonly values: ReadonlyMap<string, number> }
  | FormulaFailure<F>;

interface FormulaFailure<F extends Formula> {
  readonly ok: false;
  readonly formula: F;
  readonly message: string;
}

interface FormulaRules<F extends Formula> {
  /** Names that formulas may read besides one another's. */
  readonly outerValues?: ReadonlyMap<string, number>;
  /** Why the formula can't have this value. */
  readonly problemOf: (formula: F, value: number) => string | undefined;
}

/** A formula whose names are being evaluated. */
interface Reader<F extends Formula> {
  readonly formula: F;
  readonly compiled: CompiledExpression;
  readonly unread: Iterator<string, undefined>;
}

/** The values of all formulas by name, or the first problem met: formulas in order, each after the names that it reads. */
export function evaluateFormulas<F extends Formula>(
  formulas: readonly F[],
  { outerValues, problemOf }: FormulaRules<F>,
): FormulaEvaluation<F> {
  const byName = new Map(formulas.map((formula) => [formula.name, formula]));
  const values = new Map<string, number>();
  // Each reads the one after it. A list instead of recursion: formulas may depend on one another in long chains.
  const readers: Reader<F>[] = [];
  const open = new Set<string>();

  const fail = (formula: F, message: string): FormulaFailure<F> => ({ ok: false, formula, message });

  function settle(formula: F, value: number): FormulaFailure<F> | undefined {
    const problem = problemOf(formula, value);
    if (problem !== undefined) return fail(formula, problem);
    values.set(formula.name, value);
    return undefined;
  }

  function start(formula: F): FormulaFailure<F> | undefined {
    const { name, value, expression } = formula;
    if (expression === undefined || isPlainNumber(expression)) return settle(formula, value);
    const compiled = compileExpression(expression);
    if (!compiled) return fail(formula, `${name}: invalid expression "${expression}"`);
    readers.push({ formula, compiled, unread: compiled.refs.values() });
    open.add(name);
    return undefined;
  }

  function advance({ formula, compiled, unread }: Reader<F>): FormulaFailure<F> | undefined {
    const name = unread.next().value;
    if (name === undefined) {
      readers.pop();
      open.delete(formula.name);
      const value = compiled.evaluate((read) => values.get(read) ?? outerValues?.get(read));
      if (value !== undefined) return settle(formula, value);
      return fail(formula, `${formula.name}: cannot evaluate "${formula.expression}"`);
    }
    if (values.has(name)) return undefined;
    const source = byName.get(name);
    if (source) return open.has(name) ? fail(source, `Circular reference involving ${name}`) : start(source);
    return outerValues?.has(name) ? undefined : fail(formula, `${formula.name}: unknown name "${name}"`);
  }

  for (const formula of byName.values()) {
    let failure = values.has(formula.name) ? undefined : start(formula);
    for (let reader = readers.at(-1); reader && !failure; reader = readers.at(-1)) failure = advance(reader);
    if (failure) return failure;
  }
  return { ok: true, values };
}
