import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import { readPlainNumber } from "#foundation/model/expressions/plain-number.ts";
import { renameInExpression } from "#foundation/model/expressions/rename.ts";
import { isIdentifier } from "#foundation/model/expressions/tokens.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import type { EditRefusal } from "../sketch-edit.ts";

/** By its id, else by its name. */
export const findDimension = ({ dimensions }: Sketch, idOrName: string): SketchDimension | undefined =>
  byIdOrName(dimensions, idOrName);

const unknownDimension = (idOrName: string): EditRefusal => ({ reason: `No dimension "${idOrName}" in this sketch` });

/** What a dimension is set to: a number, or text that holds a number or a formula. */
export interface DimensionInput {
  readonly value?: number;
  readonly expression?: string;
}

/** A formula keeps the old value until the sketch is solved; a number drops the formula. */
export function setDimensionValueOrExpression(
  sketch: Sketch,
  idOrName: string,
  { value, expression }: DimensionInput,
): Sketch | EditRefusal {
  const dimension = findDimension(sketch, idOrName);
  if (!dimension) return unknownDimension(idOrName);
  const text = typedFormula(expression?.trim() ?? "");
  const typed = readPlainNumber(text);
  if (text !== "" && typed === undefined) return withDimension(sketch, { ...dimension, expression: text });
  const number = typed ?? value ?? NaN;
  if (!Number.isFinite(number)) return { reason: 'Give "value" (a number) or "expression"' };
  const { expression: _expression, ...plain } = dimension;
  return withDimension(sketch, { ...plain, value: Math.abs(number) });
}

/** The formulas of the sketch follow; a name that they already read as something else would change what they mean. */
export function renameSketchDimension(sketch: Sketch, idOrName: string, newName: string): Sketch | EditRefusal {
  const dimension = findDimension(sketch, idOrName);
  if (!dimension) return unknownDimension(idOrName);
  const name = newName.trim();
  if (!isIdentifier(name)) {
    return { reason: `"${name}" is not a valid name (letters, digits and _; not starting with a digit)` };
  }
  const oldName = dimension.name;
  if (name === oldName) return sketch;
  if (sketch.dimensions.some((other) => other.name === name)) {
    return { reason: `Another dimension of this sketch is already named "${name}"` };
  }
  if (sketch.dimensions.some((other) => reads(other, name))) {
    return { reason: `A formula of this sketch already reads a parameter named "${name}"` };
  }
  const dimensions = sketch.dimensions.map((other) => {
    const named = other === dimension ? { ...other, name } : other;
    const { expression } = named;
    if (expression === undefined || !reads(named, oldName)) return named;
    return { ...named, expression: renameInExpression(expression, oldName, name) };
  });
  return { ...sketch, dimensions };
}

const reads = ({ expression = "" }: SketchDimension, name: string): boolean =>
  expressionRefs(expression).includes(name);

/** The dimensions that an edit added and that drive the geometry. */
export function newDrivingDimensions(before: Sketch, after: Sketch): readonly SketchDimension[] {
  const known = new Set(before.dimensions.map(({ id }) => id));
  return after.dimensions.filter(({ id, driven }) => !driven && !known.has(id));
}

/** They only measure from now on, and so lose their formulas. */
export const makeReferenceDimensions = (sketch: Sketch, ids: readonly string[]): Sketch =>
  withEach(sketch, ids, ({ expression: _expression, ...dimension }) => ({ ...dimension, driven: true }));

/** They hold the geometry to the values that they have now. */
export const makeDrivingDimensions = (sketch: Sketch, ids: readonly string[]): Sketch =>
  withEach(sketch, ids, ({ driven: _driven, ...dimension }) => dimension);

const withDimension = (sketch: Sketch, dimension: SketchDimension): Sketch =>
  withEach(sketch, [dimension.id], () => dimension);

const withEach = (
  sketch: Sketch,
  ids: readonly string[],
  change: (dimension: SketchDimension) => SketchDimension,
): Sketch => ({
  ...sketch,
  dimensions: sketch.dimensions.map((dimension) => (ids.includes(dimension.id) ? change(dimension) : dimension)),
});
