import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatLength, formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  pointOf,
  type EntityMap,
  type Sketch,
  type SketchConstraint,
  type SketchDimension,
} from "#foundation/model/sketch/sketch.ts";

import { constraintStyle } from "./constraint-palette.ts";
import { sketchIndex } from "./sketch-index.ts";

/** How a report of the solver names an item; what has no name of its own keeps its id. */
export function sketchItemLabel({ dimensions, constraints, projections }: Sketch, id: string): string {
  const hasId = (item: { readonly id: string }) => item.id === id;
  const constraint = constraints.find(hasId);
  if (constraint) return constraintStyle(constraint.kind).label;
  return dimensions.find(hasId)?.name ?? (projections?.some(hasId) ? "Projected geometry" : id);
}

const PREFIXES: Partial<Record<SketchDimension["kind"], string>> = { diameter: "Ø ", radius: "R " };

/** The text on a dimension. Millimetres go without saying. */
export function dimensionLabel({ kind, value }: SketchDimension, unit: DisplayUnit = "mm"): string {
  if (kind === "angle") return `${Math.round(value * 100) / 100}°`;
  return (PREFIXES[kind] ?? "") + (unit === "mm" ? formatUnitNumber(value, unit, 0) : formatLength(value, unit));
}

/** Where the glyph of a constraint stands: on what it holds in place, or between the two things that it relates. */
export function constraintGlyphAnchor(sketch: Sketch, { kind, refs }: SketchConstraint): Vec2 | undefined {
  const { entities } = sketchIndex(sketch);
  const [first, second] = refs.slice(0, 2).flatMap((id) => {
    const position = glyphPosition(entities, id);
    return position ? [position] : [];
  });
  if (!first || !second || kind === "coincident" || kind === "fixed") return first;
  return scale2(add2(first, second), 1 / 2);
}

/** On a circle away from its quarter points, where other glyphs and labels gather. */
function glyphPosition(entities: EntityMap, id: string): Vec2 | undefined {
  const entity = entities.get(id);
  if (!entity || entity.kind === "point") return pointOf(entities, id);
  const curve = entityCurve(entities, entity);
  return curve && curvePoint(curve, entity.kind === "circle" ? 0.375 : 0.5);
}
