import { add2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type EntityMap } from "#foundation/model/sketch/sketch.ts";

/** The two positions between which a dimension measures. */
export type DimensionEnds = readonly [first: Vec2, second: Vec2];

export function lineEndpoints(entities: EntityMap, id: string): DimensionEnds | undefined {
  const line = entities.get(id);
  if (line?.kind !== "line") return undefined;
  const a = pointOf(entities, line.a);
  const b = pointOf(entities, line.b);
  return a && b && [a, b];
}

/** What two points, or one line, span. */
export function pointPairOrLineEnds(entities: EntityMap, refs: readonly string[]): DimensionEnds | undefined {
  const [first, second] = refs;
  if (first === undefined || refs.length > 2) return undefined;
  if (second === undefined) return lineEndpoints(entities, first);
  const a = pointOf(entities, first);
  const b = pointOf(entities, second);
  return a && b && [a, b];
}

/**
 * What a distance measures. With a line that is the shortest way to its infinite extension, which comes first; of two
 * lines the first one's start is measured.
 */
export function dimensionEnds(entities: EntityMap, refs: readonly string[]): DimensionEnds | undefined {
  const pair = pointPairOrLineEnds(entities, refs);
  const [first, second] = refs;
  if (pair || first === undefined || second === undefined) return pair;
  const secondLine = lineEndpoints(entities, second);
  const line = secondLine ?? lineEndpoints(entities, first);
  const point = secondLine
    ? (pointOf(entities, first) ?? lineEndpoints(entities, first)?.[0])
    : pointOf(entities, second);
  return line && point && [footOnLine(line, point), point];
}

/** A line without length is its first end. */
function footOnLine([a, b]: DimensionEnds, point: Vec2): Vec2 {
  const along = sub2(b, a);
  const squared = dot2(along, along);
  return squared === 0 ? a : add2(a, scale2(along, dot2(sub2(point, a), along) / squared));
}
