/*
 * Adds constraints and dimensions to a sketch, and changes, renames or switches dimensions it
 * already has. Each method checks its parameters, passes the sketch through an edit function and
 * returns the edited sketch with a short result that names what was touched. Existing dimensions
 * are found by id or name through one shared lookup, which also words the error for a miss.
 */
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import { idAllocator, nextDimensionName } from "#foundation/model/sketch/ids.ts";
import { addConstraints } from "#foundation/model/sketch/shapes.ts";
import {
  CONSTRAINT_KINDS,
  DIMENSION_KINDS,
  type Sketch,
  type SketchDimension,
} from "#foundation/model/sketch/sketch.ts";
import {
  findDimension,
  makeDrivingDimensions,
  makeReferenceDimensions,
  renameSketchDimension,
  setDimensionValueOrExpression,
  type DimensionInput,
} from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

import { readChoiceParam, readIdListParam } from "./param-readers.ts";
import { accepted, type SketchEditMethod } from "./sketch-edit-method.ts";

export const addSketchConstraint: SketchEditMethod = (sketch, { kind, refs }) => {
  const constraint = { kind: readChoiceParam(kind, "kind", CONSTRAINT_KINDS), refs: readIdListParam(refs, "refs") };
  const edited = addConstraints(sketch, [constraint]);
  // Takes the id from the end of the list, so it relies on addConstraints appending the new
  // constraint.
  return { sketch: edited, mayRestate: true, result: { constraintId: edited.constraints.at(-1)?.id } };
};

/**
 * `size` gathers the remaining parameters, of which dimensionInput uses value and expression. The
 * dimension joins the sketch before its size is set, because setDimensionValueOrExpression is
 * given just the id and needs to find it there.
 */
export const addNamedDimension: SketchEditMethod = (sketch, { kind, refs, name, ...size }) => {
  const dimension: SketchDimension = {
    id: idAllocator(sketch)("m"),
    name: isString(name) ? freeName(sketch, name) : nextDimensionName(sketch),
    kind: readChoiceParam(kind, "kind", DIMENSION_KINDS),
    refs: readIdListParam(refs, "refs"),
    // A formula finds its value when the sketch is solved.
    value: 0,
  };
  const edited = { ...sketch, dimensions: [...sketch.dimensions, dimension] };
  return {
    sketch: accepted(setDimensionValueOrExpression(edited, dimension.id, dimensionInput(size))),
    result: { dimensionId: dimension.id, name: dimension.name },
  };
};

/**
 * Refuses a name that another dimension has or that a formula already reads. If a formula says
 * "width * 2" and means the document's width, a new dimension "width" would silently change its
 * result. Names from nextDimensionName don't pass through here.
 */
function freeName({ dimensions }: Sketch, name: string): string {
  if (dimensions.some((dimension) => dimension.name === name)) {
    throw new ApiError("invalidParams", `Dimension name "${name}" is already used in this sketch`);
  }
  // The formula would read the new dimension instead of the document's parameter.
  if (dimensions.some(({ expression = "" }) => expressionRefs(expression).includes(name))) {
    throw new ApiError("invalidParams", `A formula of this sketch already reads a parameter named "${name}"`);
  }
  return name;
}

/**
 * A value of the wrong type is left out altogether, so with neither a finite number nor a string
 * the input is an empty object.
 */
const dimensionInput = ({ value, expression }: ApiParams): DimensionInput => ({
  ...(isFiniteNumber(value) && { value }),
  ...(isString(expression) && { expression }),
});

export const setDimension: SketchEditMethod = (sketch, params) => {
  const { id, name, driven } = findSketchDimension(sketch, params.dimension);
  // A reference dimension only measures, so a value set on it couldn't drive anything.
  if (driven) {
    throw new ApiError("invalidParams", `${name} is a reference dimension; it follows the geometry`, {
      hint: "sketch.setReference with reference false makes it drive the geometry.",
    });
  }
  return {
    sketch: accepted(setDimensionValueOrExpression(sketch, id, dimensionInput(params))),
    result: { dimensionId: id, name },
  };
};

export const setReference: SketchEditMethod = (sketch, { dimension, reference }) => {
  const { id, name } = findSketchDimension(sketch, dimension);
  // Leaving `reference` out means true; just an explicit false makes the dimension drive the
  // geometry.
  const measures = reference !== false;
  return {
    sketch: measures ? makeReferenceDimensions(sketch, [id]) : makeDrivingDimensions(sketch, [id]),
    result: { dimensionId: id, name, reference: measures },
  };
};

export const renameDimension: SketchEditMethod = (sketch, params) => {
  const { id } = findSketchDimension(sketch, params.dimension);
  const edited = accepted(renameSketchDimension(sketch, id, String(params.name)));
  // The name is read back from the edited sketch, so the client learns what is stored there rather
  // than what it sent.
  return { sketch: edited, result: { dimensionId: id, name: findDimension(edited, id)?.name } };
};

/**
 * A missing parameter becomes the text "undefined" and normally ends in the same notFound error as
 * a wrong name, with the existing dimensions as candidates.
 */
function findSketchDimension(sketch: Sketch, idOrName: unknown): SketchDimension {
  const dimension = findDimension(sketch, String(idOrName));
  if (dimension) return dimension;
  throw new ApiError("notFound", `No dimension "${String(idOrName)}" in this sketch`, {
    hint: "sketches.list returns every dimension with id, name, kind and value.",
    details: { candidates: sketch.dimensions.map(({ id, name, kind, value }) => ({ id, name, kind, value })) },
  });
}
