import { parseExpression, type CallNode, type ChainNode, type ExpressionNode } from "./parser.ts";
import { tokenizeExpression, type Operator } from "./tokens.ts";

/** The value of a name, or nothing when it has none. */
export type NameLookup = (name: string) => number | undefined;

export interface CompiledExpression {
  /** The names that the text reads, each once, from the left; the name of a sketch dimension is one with its sketch's. */
  readonly refs: readonly string[];
  /** A finite number, or nothing. */
  readonly evaluate: (lookup: NameLookup) => number | undefined;
}

/** Nothing when the text is no expression. */
export function compileExpression(text: string): CompiledExpression | undefined {
  const tree = treeOf(text);
  return tree && { refs: [...collectRefs(tree)], evaluate: (lookup) => finite(evaluateExpressionTree(tree, lookup)) };
}

/** The names that a text reads; none when it is no expression. */
export const expressionRefs = (text: string): readonly string[] => compileExpression(text)?.refs ?? [];

export const hasReferences = (text: string): boolean => expressionRefs(text).length > 0;

/** The value of an expression that reads no names. */
export const constantValue = (text: string): number | undefined => constantValueInUnit(text, 1);

/** The same in millimetres for a text typed into a field of another length unit, of `unitFactor` millimetres. */
export function constantValueInUnit(text: string, unitFactor: number): number | undefined {
  const tree = treeOf(text, unitFactor);
  if (!tree || collectRefs(tree).size > 0) return undefined;
  const value = evaluateExpressionTree(tree, () => undefined);
  return value === undefined ? undefined : finite(value * unitFactor);
}

function treeOf(text: string, unitFactor?: number): ExpressionNode | undefined {
  const tokens = tokenizeExpression(text, unitFactor);
  return tokens && parseExpression(tokens);
}

const finite = (value: number | undefined): number | undefined => (Number.isFinite(value) ? value : undefined);

export function collectRefs(node: ExpressionNode, names = new Set<string>()): ReadonlySet<string> {
  switch (node.kind) {
    case "num":
      break;
    case "ref":
      names.add(node.name);
      break;
    case "neg":
      collectRefs(node.operand, names);
      break;
    case "chain":
      collectRefs(node.first, names);
      for (const { operand } of node.rest) collectRefs(operand, names);
      break;
    case "call":
      for (const argument of node.args) collectRefs(argument, names);
      break;
  }
  return names;
}

export function evaluateExpressionTree(node: ExpressionNode, lookup: NameLookup): number | undefined {
  if (node.kind === "num") return node.value;
  if (node.kind === "ref") return lookup(node.name);
  if (node.kind === "neg") {
    const value = evaluateExpressionTree(node.operand, lookup);
    return value === undefined ? undefined : -value;
  }
  return node.kind === "chain" ? evaluateChain(node, lookup) : evaluateCall(node, lookup);
}

/** Evaluates every operand even when an earlier one has no value, so that the lookup hears of every name. */
function evaluateChain({ first, rest }: ChainNode, lookup: NameLookup): number | undefined {
  let result = evaluateExpressionTree(first, lookup);
  for (const { operator, operand } of rest) {
    const value = evaluateExpressionTree(operand, lookup);
    result = result === undefined || value === undefined ? undefined : OPERATIONS[operator](result, value);
  }
  return result;
}

function evaluateCall({ callee, args }: CallNode, lookup: NameLookup): number | undefined {
  const values: number[] = [];
  for (const argument of args) {
    const value = evaluateExpressionTree(argument, lookup);
    if (value === undefined) return undefined;
    values.push(value);
  }
  return finite(callee.apply(...values));
}

const OPERATIONS: Readonly<Record<Operator, (a: number, b: number) => number | undefined>> = {
  "+": (a, b) => a + b,
  "-": (a, b) => a - b,
  "*": (a, b) => a * b,
  "/": (a, b) => (b === 0 ? undefined : a / b),
};
