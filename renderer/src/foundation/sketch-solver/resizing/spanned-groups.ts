/*
 * Finds which groups of joined points a changed dimension resizes rather than moves. Each
 * dimension is reduced to two point ids and a direction, and dimensions that keep their value
 * spread "standing" from held points along that direction. A group is resized if both ends lie in
 * it, or if it alone does not stand and extends back to the standing end. Groups are compared by
 * identity, so `groups` must give the same set for all points joined together.
 */
import { dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import {
  ORIGIN_POINT_ID,
  pointOf,
  type EntityMap,
  type Sketch,
  type SketchDimension,
} from "#foundation/model/sketch/sketch.ts";
import { dimensionEnds } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { heldPoints } from "../problem/held-geometry.ts";
import type { PointGroups } from "../problem/point-groups.ts";

type Group = ReadonlySet<string>;

/** What a dimension measures, along a direction of length 1. */
interface Span {
  readonly from: string;
  readonly to: string;
  readonly way: Vec2;
}

/** Millimetres. */
const TOUCHING = 1e-6;
/**
 * As a cosine, this lets directions differ by about 0.0014 radians.
 */
const SAME_WAY = 1 - 1e-6;

/**
 * The groups of joined points whose own sizes are among these dimensions. How far a shape reaches from something that
 * stands within it, or at its edge, is a size, too: a disc would otherwise leave its axis and become a ring.
 */
export function spannedGroups(
  sketch: Sketch,
  groups: PointGroups,
  resized: readonly SketchDimension[],
): ReadonlySet<Group> {
  const { entities } = sketchIndex(sketch);
  const held = [ORIGIN_POINT_ID, ...heldPoints(sketch, entities)].map((id) => groups.of(id));
  const spansOf = (dimensions: readonly SketchDimension[]) =>
    dimensions.flatMap((each) => spanOf(entities, each) ?? []);
  // Were the resized dimensions left in, both their ends would stand or neither, and the test for
  // reaching back would never run. They are matched by identity, so they must be the sketch's own
  // objects.
  const placing = spansOf(sketch.dimensions.filter((each) => !each.driven && !resized.includes(each)));
  const at = (id: string): Vec2 => pointOf(entities, id) ?? [Number.NaN, Number.NaN];
  const spanned = new Set<Group>();
  for (const { from, to, way } of spansOf(resized)) {
    const [first, second] = [groups.of(from), groups.of(to)];
    if (first === second) spanned.add(first);
    const standing = standingAlong(way, new Set(held), placing, groups);
    const reachesBack = (own: string, other: string): boolean => {
      const reach = (id: string): number => dot2(sub2(at(id), at(other)), way);
      // With `other` at 0 and `own` at 5, a point of the group at -5 gives -5 * 1, so it reaches
      // back; if all lie between 2 and 5, it doesn't. A missing point gives NaN, which never
      // passes.
      return [...groups.of(own)].some((id) => reach(id) * Math.sign(reach(own)) < TOUCHING);
    };
    if (standing.has(first) === standing.has(second)) continue;
    if (standing.has(first) ? reachesBack(to, from) : reachesBack(from, to))
      spanned.add(standing.has(first) ? second : first);
  }
  return spanned;
}

function spanOf(entities: EntityMap, { kind, refs }: SketchDimension): Span | undefined {
  if (kind === "angle") return undefined;
  const points = refs.map((ref) => entityPointIds(entities.get(ref)));
  // A single entity with only one point has it as both ends, so its group counts as spanned.
  const [from = "", to = from] = refs.length === 1 ? points.flat() : refs.map((ref, i) => points[i]?.[0] ?? ref);
  if (kind === "horizontalDistance") return { from, to, way: [1, 0] };
  if (kind === "verticalDistance") return { from, to, way: [0, 1] };
  const [start, end] = dimensionEnds(entities, refs) ?? [pointOf(entities, from), pointOf(entities, to)];
  return { from, to, way: start && end ? normalize2(sub2(end, start)) : [Number.NaN, Number.NaN] };
}

/** What is held, and what has a distance from that in this direction. */
function standingAlong(
  way: Vec2,
  held: ReadonlySet<Group>,
  placing: readonly Span[],
  groups: PointGroups,
): ReadonlySet<Group> {
  const standing = new Set(held);
  // The absolute value lets a dimension drawn the opposite way count, too.
  const along = placing.filter((span) => Math.abs(dot2(span.way, way)) > SAME_WAY);
  // Repeats until a pass adds nothing, so chains are followed whatever the order of the
  // dimensions.
  for (let count = 0; count !== standing.size;) {
    count = standing.size;
    for (const span of along) {
      const ends = [groups.of(span.from), groups.of(span.to)];
      if (ends.some((end) => standing.has(end))) for (const end of ends) standing.add(end);
    }
  }
  return standing;
}
