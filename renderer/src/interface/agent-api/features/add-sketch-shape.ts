/*
 * Expands a short description of a circle or rectangle into sketch entities, constraints and
 * dimensions, and tells the client which ids and dimension names came of it. An expander builds
 * the shape from plain numbers and lists the roles of its new dimensions in order.
 * `addSketchShape` then finds what is new by comparing lengths with the old sketch, and sets the
 * client's expressions by role. The old sketch is not changed; a refused expression throws, and no
 * sketch is returned.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { idAllocator } from "#foundation/model/sketch/ids.ts";
import { addCircle, addConstraints, addDimension, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { setDimensionValueOrExpression } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";

import { ApiError } from "../errors/api-error.ts";

/** What a client learns of a shape that it put into a sketch. */
export interface AddedShape {
  readonly kind: "rectangle" | "circle";
  readonly entityIds: readonly string[];
  /** The names of its dimensions by what they measure, such as "width". */
  readonly dimensions: Readonly<Record<string, string>>;
}

interface ExpandedShape {
  readonly kind: AddedShape["kind"];
  readonly sketch: Sketch;
  /** What the new dimensions measure, in their order. */
  readonly roles: readonly string[];
}

/** Adds a `SketchShape` of the API, with all the dimensions that hold it in place. */
export function addSketchShape(
  sketch: Sketch,
  shape: unknown,
): { readonly sketch: Sketch; readonly added: AddedShape } {
  const params = fieldsOf(shape);
  // Whatever is not a circle is read as a rectangle, so a shape without a kind has to meet the
  // rectangle's rules.
  const expanded = params.kind === "circle" ? expandCircle(sketch, params) : expandRectangle(sketch, params);
  const { kind, roles } = expanded;
  // Relies on new dimensions being appended. If the sketch had 3 and a circle adds 3, those at 3
  // to 5 get the indexes 0 to 2, hence "cx", "cy" and "diameter". A changed order in an expander
  // would swap the roles silently.
  const dimensions = expanded.sketch.dimensions
    .slice(sketch.dimensions.length)
    .map(({ id, name }, index) => ({ id, name, role: roles[index] ?? name }));
  const added = {
    kind,
    entityIds: expanded.sketch.entities.slice(sketch.entities.length).map(({ id }) => id),
    dimensions: Object.fromEntries(dimensions.map(({ role, name }) => [role, name])),
  };

  // Each expression is set in the sketch that the one before it gave, so that several can apply to
  // one shape.
  let result = expanded.sketch;
  for (const [role, expression] of Object.entries(isRecord(params.expressions) ? params.expressions : {})) {
    const dimension = dimensions.find((candidate) => candidate.role === role);
    if (!dimension) {
      const message = `expressions.${role}: this shape has no "${role}" dimension`;
      throw new ApiError("invalidParams", message, { details: { roles } });
    }
    const edited = setDimensionValueOrExpression(result, dimension.id, isString(expression) ? { expression } : {});
    if ("reason" in edited) throw new ApiError("invalidParams", `expressions.${role}: ${edited.reason}`);
    result = edited;
  }
  return { sketch: result, added };
}

type ShapeParams = Readonly<Record<string, unknown>>;

function expandCircle(sketch: Sketch, { cx, cy, radius }: ShapeParams): ExpandedShape {
  const position: Vec2 = [numberOr(cx, 0), numberOr(cy, 0)];
  // The client gives a radius, but the dimension measures the diameter, so an expression for the
  // size belongs under "diameter".
  const circle = addCircle(sketch, position, numberOr(radius, 0), { position: true, size: true });
  return { kind: "circle", sketch: circle.sketch, roles: ["cx", "cy", "diameter"] };
}

function expandRectangle(sketch: Sketch, { center, x, y, width, height }: ShapeParams): ExpandedShape {
  const size: Vec2 = [numberOr(width, 0), numberOr(height, 0)];
  // A centre wins over `x` and `y` when both are given.
  if (Array.isArray(center))
    return expandCentredRectangle(sketch, [numberOr(center[0], 0), numberOr(center[1], 0)], size);
  if (!isFiniteNumber(x) || !isFiniteNumber(y)) {
    throw new ApiError("invalidParams", "A rectangle needs x and y (a corner) or center", {
      hint: '{"kind": "rectangle", "center": [0, 0], "width": 80, "height": 50} is centred on the origin.',
    });
  }
  // The far corner is the near one plus the size: x 10 and width 80 put it at 90.
  const rectangle = addRectangle(sketch, [x, y], [x + size[0], y + size[1]], { position: true, size: true });
  return { kind: "rectangle", sketch: rectangle.sketch, roles: ["x", "y", "width", "height"] };
}

/** Away from the origin a point in its middle holds it. */
function expandCentredRectangle(sketch: Sketch, [cx, cy]: Vec2, [width, height]: Vec2): ExpandedShape {
  // A centre of [10, 0] with 80 by 50 gives the corners [-30, -25] and [50, 25].
  const corners = [
    [cx - width / 2, cy - height / 2],
    [cx + width / 2, cy + height / 2],
  ] as const;
  // No position dimensions here: the symmetric constraint below holds the place, and both together
  // would fix it twice.
  const rectangle = addRectangle(sketch, ...corners, { size: true });
  const [first, , third] = rectangle.pointIds;
  const centredOn = (middle: string, on: Sketch) =>
    addConstraints(on, [{ kind: "symmetric", refs: [first, third, middle] }]);
  const roles = ["width", "height"];
  // At the origin its own point serves as the middle. There are then no "cx" and "cy" dimensions,
  // and expressions for them are refused.
  if (Math.max(Math.abs(cx), Math.abs(cy)) <= 1e-9) {
    return { kind: "rectangle", sketch: centredOn(ORIGIN_POINT_ID, rectangle.sketch), roles };
  }

  // Made from the sketch that already holds the rectangle, and shared by all additions below, so
  // that their ids do not clash.
  const allocate = idAllocator(rectangle.sketch);
  const middle = { id: allocate("p"), kind: "point", x: cx, y: cy, construction: true } as const;
  let result: Sketch = { ...rectangle.sketch, entities: [...rectangle.sketch.entities, middle] };
  result = addDimension(result, allocate, "horizontalDistance", [ORIGIN_POINT_ID, middle.id], cx);
  result = addDimension(result, allocate, "verticalDistance", [ORIGIN_POINT_ID, middle.id], cy);
  // The roles follow the order in which the dimensions were added: the size by `addRectangle`,
  // then the two distances of the middle.
  return { kind: "rectangle", sketch: centredOn(middle.id, result), roles: [...roles, "cx", "cy"] };
}
