/*
 * Finds the axes along which a sketch may move once its new constraints and dimensions hold. It
 * notes which way each horizontal or vertical line runs, uses that to give dimensions an axis, and
 * narrows the answer to one axis only when the whole sketch is upright. Otherwise both axes are
 * returned.
 */
import type { ConstraintKind, DimensionKind, Sketch } from "#foundation/model/sketch/sketch.ts";

export const AXES = ["x", "y"] as const;
export type AxisName = (typeof AXES)[number];

const LEVEL_CONSTRAINTS: ReadonlySet<ConstraintKind> = new Set(["horizontal", "vertical", "coincident"]);
const LEVEL_SIZES: ReadonlyMap<DimensionKind, AxisName> = new Map([
  ["horizontalDistance", "x"],
  ["verticalDistance", "y"],
]);

/**
 * The axes along which anything moves when what is new comes to hold. Where all sides are level or upright, another width
 * leaves all heights as they are.
 */
export function movingAxes(
  { entities, constraints, dimensions }: Sketch,
  isNew: (id: string) => boolean,
): readonly AxisName[] {
  const ways = new Map(
    constraints.flatMap(({ kind, refs: [line = "", ...others] }) => {
      // With a second ref the constraint doesn't name a single line, so it gives no line a
      // direction.
      const way = kind === "horizontal" ? "x" : kind === "vertical" ? "y" : undefined;
      return way && others.length === 0 ? [[line, way] as const] : [];
    }),
  );
  const sizes = dimensions.flatMap(({ id, driven, kind, refs: [line = "", ...others] }) => {
    const way = kind === "distance" && others.length === 0 ? ways.get(line) : LEVEL_SIZES.get(kind);
    // A driven size only reports, so it neither picks an axis nor rules one out.
    return driven ? [] : [{ way, isAsked: isNew(id) }];
  });
  const isUpright =
    entities.every(({ id, kind }) => kind === "point" || ways.has(id)) &&
    constraints.every(({ id, kind }) => LEVEL_CONSTRAINTS.has(kind) && !isNew(id)) &&
    sizes.every(({ way }) => way !== undefined);
  const [first, ...others] = new Set(sizes.flatMap(({ way, isAsked }) => (isAsked && way ? [way] : [])));
  // New sizes along x alone give x; one along each axis, or none that is new, gives both.
  return isUpright && first && others.length === 0 ? [first] : AXES;
}
