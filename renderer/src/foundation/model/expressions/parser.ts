/*
 * Builds an expression tree from tokens by recursive descent. Control runs from `sum` through
 * `product` and `signed` to `primary`, which comes back to `sum` for brackets and call arguments,
 * so the operators that bind tighter end up deeper in the tree. The rules share one cursor that
 * only moves forward. A rule that finds no match returns undefined, which its callers pass up
 * without trying another reading, so one bad part makes the whole text invalid.
 */
import { EXPRESSION_FUNCTIONS, type ExpressionFunction } from "./functions.ts";
import type { ExpressionToken, Operator } from "./tokens.ts";

export type ExpressionNode =
  | { readonly kind: "num"; readonly value: number }
  | { readonly kind: "ref"; readonly name: string }
  | { readonly kind: "neg"; readonly operand: ExpressionNode }
  | ChainNode
  | CallNode;

/**
 * Operators of one precedence, applied from the left. They stand in a list because nested pairs would make the tree of
 * a sum as deep as the sum is long, and a long one would overflow the stack.
 */
export interface ChainNode {
  readonly kind: "chain";
  readonly first: ExpressionNode;
  readonly rest: readonly Operation[];
}

export interface CallNode {
  readonly kind: "call";
  readonly callee: ExpressionFunction;
  readonly args: readonly ExpressionNode[];
}

interface Operation {
  readonly operator: Operator;
  readonly operand: ExpressionNode;
}

/** Brackets and calls within one another; a deeper text is invalid instead of overflowing the stack. */
const MAX_NESTING = 200;

interface Cursor {
  readonly tokens: readonly ExpressionToken[];
  position: number;
  /**
   * Brackets and calls open at this point, not the total so far: `nested` counts back down when it
   * leaves one.
   */
  nesting: number;
}

type Rule = (cursor: Cursor) => ExpressionNode | undefined;

/** The tree of the tokens, or nothing when they are no expression. */
export function parseExpression(tokens: readonly ExpressionToken[]): ExpressionNode | undefined {
  const cursor: Cursor = { tokens, position: 0, nesting: 0 };
  const tree = sum(cursor);
  // Tokens left over, as in "2 3", make the text invalid although a tree for its start exists.
  return take(cursor, "end") ? tree : undefined;
}

/**
 * "1+2*3" becomes a chain with first 1 and one "+" operation, whose operand is the chain of 2 and
 * "* 3".
 */
const sum: Rule = (cursor) => chain(cursor, product, "+", "-");
const product: Rule = (cursor) => chain(cursor, signed, "*", "/");

function chain(cursor: Cursor, operandRule: Rule, a: Operator, b: Operator): ExpressionNode | undefined {
  const first = operandRule(cursor);
  if (!first) return undefined;
  const rest: Operation[] = [];
  for (let operator = takeOperator(cursor, a, b); operator; operator = takeOperator(cursor, a, b)) {
    const operand = operandRule(cursor);
    if (!operand) return undefined;
    rest.push({ operator, operand });
  }
  // A lone operand is returned as it is, so a chain has at least one operation.
  return rest.length > 0 ? { kind: "chain", first, rest } : first;
}

/**
 * Signs bind tighter than "*", so "-a*b" is (-a)*b. A loop folds them: "--a" is plain a, and a
 * long run of signs adds no depth to the tree.
 */
function signed(cursor: Cursor): ExpressionNode | undefined {
  let negative = false;
  for (let sign = takeOperator(cursor, "+", "-"); sign; sign = takeOperator(cursor, "+", "-")) {
    if (sign === "-") negative = !negative;
  }
  const operand = primary(cursor);
  return operand && negative ? { kind: "neg", operand } : operand;
}

function primary(cursor: Cursor): ExpressionNode | undefined {
  const token = cursor.tokens[cursor.position++];
  if (token?.kind === "number") return { kind: "num", value: token.value };
  if (token?.kind === "name") {
    return take(cursor, "lparen") ? nested(cursor, callOf(token.value)) : { kind: "ref", name: token.value };
  }
  return token?.kind === "lparen" ? nested(cursor, bracketed) : undefined;
}

/**
 * With 200 levels open, the next one is refused before its rule runs.
 */
function nested(cursor: Cursor, rule: Rule): ExpressionNode | undefined {
  if (cursor.nesting === MAX_NESTING) return undefined;
  cursor.nesting += 1;
  const node = rule(cursor);
  cursor.nesting -= 1;
  return node;
}

const bracketed: Rule = (cursor) => {
  const node = sum(cursor);
  return take(cursor, "rparen") ? node : undefined;
};

const callOf =
  (name: string): Rule =>
  (cursor) => {
    // Functions are found in any case, while names that are read keep theirs. An unknown function
    // makes the text invalid.
    const callee = EXPRESSION_FUNCTIONS.get(name.toLowerCase());
    if (!callee) return undefined;
    const args: ExpressionNode[] = [];
    // Empty brackets get past this point, and the count below decides: "pi()" fits, "sin()" does
    // not.
    if (!take(cursor, "rparen")) {
      do {
        const argument = sum(cursor);
        if (!argument) return undefined;
        args.push(argument);
      } while (take(cursor, "comma"));
      if (!take(cursor, "rparen")) return undefined;
    }
    const fits = args.length >= callee.minArguments && args.length <= callee.maxArguments;
    return fits ? { kind: "call", callee, args } : undefined;
  };

function take(cursor: Cursor, kind: ExpressionToken["kind"]): boolean {
  const found = cursor.tokens[cursor.position]?.kind === kind;
  if (found) cursor.position += 1;
  return found;
}

function takeOperator(cursor: Cursor, a: Operator, b: Operator): Operator | undefined {
  const token = cursor.tokens[cursor.position];
  if (token?.kind !== "op" || (token.value !== a && token.value !== b)) return undefined;
  cursor.position += 1;
  return token.value;
}
