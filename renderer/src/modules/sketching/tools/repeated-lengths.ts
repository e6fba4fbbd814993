import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type EntityMap, type Sketch, type SketchDimension } from "#foundation/model/sketch/sketch.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { AXES, cornersOf, heldLevels, levelKind } from "./held-levels.ts";
import { foldedOutline, type FoldedOutline } from "./slanting-walls.ts";

/** In millimetres: what solving or rounding leaves of a level line. */
const STRAIGHT = 1e-6;
/** In millimetres: what the rounding of typed lengths leaves between corners that are meant to be level. */
const LEVEL = 0.01;

interface Repeated {
  /** The dimensions that follow from others... */
  readonly lengths: readonly string[];
  /** ...once these hold. */
  readonly levels: readonly ConstraintRequest[];
}

/** From one corner of an outline to another, along an axis. */
interface Span {
  readonly from: string;
  readonly to: string;
  /** Without one, what lies outside the outline may tell how far it is. */
  readonly length?: SketchDimension;
}

type Places = ReadonlyMap<string, number>;

/**
 * Where typed lengths lead back to a level at which the outline has a corner already, as on the far side of a box, a tab or
 * an arrow's shaft, one of them says again what the others do. Driving them all, the next change would bend the shape.
 */
export function repeatedLengths(sketch: Sketch, lines: readonly string[]): Repeated {
  const { corners, faces } = outlinesOf(sketch, lines);
  const found = AXES.map((axis) => {
    const places = placesAlong(corners, axis);
    const rings = ringsOf(spansAlong(sketch, places, axis), levelsOf(places)).flatMap((ring) => {
      const spare = spareOf(sketch, ring, places);
      return spare ? [{ ring, spare }] : [];
    });
    const levels = missingLevels(
      sketch,
      axis,
      rings.map(({ ring }) => ring),
      faces,
    );
    return { lengths: rings.map(({ spare }) => spare.id), levels };
  });
  return { lengths: found.flatMap(({ lengths }) => lengths), levels: found.flatMap(({ levels }) => levels) };
}

/** What would hold so that the dimension, which was given last, follows from others of its outline, as it does now. */
export function levelsRepeatedBy(sketch: Sketch, { refs, id }: SketchDimension): readonly ConstraintRequest[] {
  const { curvesAt } = sketchIndex(sketch);
  const { corners, faces } = outlinesOf(
    sketch,
    refs.flatMap((ref) => [ref, ...curvesAt(ref).map((curve) => curve.id)]),
  );
  return AXES.flatMap((axis) => {
    const places = placesAlong(corners, axis);
    const rings = ringsOf(spansAlong(sketch, places, axis), levelsOf(places));
    return missingLevels(
      sketch,
      axis,
      rings.filter(([last]) => last?.length?.id === id),
      faces,
    );
  });
}

function outlinesOf(sketch: Sketch, lines: readonly string[]) {
  const outlines = lines.map((line) => foldedOutline(sketch, line));
  return {
    corners: outlines.flatMap((outline) => [...outline.corners]),
    faces: outlines.flatMap((outline) => outline.faces),
  };
}

const placesAlong = (corners: readonly (readonly [id: string, place: Vec2])[], axis: 0 | 1): Places =>
  new Map(corners.map(([id, place]) => [id, place[axis]]));

/** What is known between the corners, in the order in which it was given. */
function spansAlong(sketch: Sketch, corners: Places, axis: 0 | 1): readonly Span[] {
  const { entities, curvesAt } = sketchIndex(sketch);
  const given = sketch.dimensions.flatMap((length): readonly Span[] => {
    const [from, to] = length.driven ? [] : measuredAlong(entities, length, axis);
    return from && to && corners.has(from) && corners.has(to) ? [{ from, to, length }] : [];
  });
  const [joint = "", ...joints] = [...corners.keys()].filter((id) => curvesAt(id).length > 2);
  return [...joints.map((to) => ({ from: joint, to })), ...given];
}

/** The two corners that a dimension holds apart along an axis. */
function measuredAlong(entities: EntityMap, { kind, refs }: SketchDimension, axis: 0 | 1): readonly string[] {
  const alongAxis = axis === 0 ? "horizontalDistance" : "verticalDistance";
  if (kind !== "distance" && kind !== alongAxis) return [];
  const isStraight = ([one = "", other = ""]: readonly string[], along: 0 | 1): boolean =>
    Math.abs((pointOf(entities, one)?.[along] ?? NaN) - (pointOf(entities, other)?.[along] ?? NaN)) < STRAIGHT;
  const measured = refs.map((id) => cornersOf(entities, id));
  if (measured.length === 2 && measured.some(({ length }) => length === 2)) {
    // Any corner on a line that runs across the axis will do.
    const areAcross = measured.every((ends) => ends.length === 1 || isStraight(ends, axis));
    return areAcross ? measured.flatMap(([end]) => end ?? []) : [];
  }
  const ends = measured.flat();
  return kind === alongAxis || isStraight(ends, axis === 0 ? 1 : 0) ? ends : [];
}

/** Numbers the levels at which there are corners. */
function levelsOf(places: Places): Places {
  let [level, last] = [0, -Infinity];
  return new Map(
    [...places]
      .toSorted(([, a], [, b]) => a - b)
      .map(([id, place]) => {
        if (place - last > LEVEL) level++;
        last = place;
        return [id, level];
      }),
  );
}

/** Each span that leads to where others lead already, with these, so that they end where it begins. */
function ringsOf(spans: readonly Span[], levels: Places): readonly (readonly Span[])[] {
  const known: Span[] = [];
  return spans.flatMap((span) => {
    const back = wayBack(known, levels, span.to, span.from);
    if (!back) known.push(span);
    return back ? [[span, ...back]] : [];
  });
}

function wayBack(spans: readonly Span[], levels: Places, from: string, to: string): readonly Span[] | undefined {
  if (levels.get(from) === levels.get(to)) return [];
  for (const span of spans) {
    const turned = { ...span, from: span.to, to: span.from };
    const next = [span, turned].find((way) => levels.get(way.from) === levels.get(from));
    const others = spans.filter((other) => other !== span);
    const rest = next && wayBack(others, levels, next.to, to);
    if (rest) return [next, ...rest];
  }
  return undefined;
}

/** The longest, which most likely follows from the others, but not the overall one; of equal ones, the last typed. */
function spareOf({ dimensions }: Sketch, ring: readonly Span[], places: Places): SketchDimension | undefined {
  const reached = ring.map(({ from }) => places.get(from) ?? 0);
  const whole = Math.max(...reached) - Math.min(...reached);
  const lengths = dimensions.filter((dimension) => ring.some(({ length }) => length === dimension));
  const overall = lengths.length > 1 ? lengths.find(({ value }) => Math.abs(value - whole) < LEVEL) : undefined;
  return lengths
    .filter((length) => length !== overall && length.expression === undefined)
    .toReversed()
    .toSorted((a, b) => b.value - a.value)[0];
}

/** What would hold the corners level at which one span ends and the next begins, where nothing does yet. */
function missingLevels(
  sketch: Sketch,
  axis: 0 | 1,
  rings: readonly (readonly Span[])[],
  faces: FoldedOutline["faces"],
): readonly ConstraintRequest[] {
  const all = sketchIndex(sketch).entities;
  const held = heldLevels(sketch, axis);
  for (const face of faces) held.join(face);
  const isLevel = (refs: readonly [string, string]): boolean => {
    const [one, other] = refs.map((id) => pointOf(all, id)?.[axis] ?? NaN);
    return Math.abs((one ?? NaN) - (other ?? NaN)) < LEVEL;
  };
  return rings.flatMap((ring) =>
    ring.flatMap(({ to }, i) => {
      const refs = [ring[(i + 1) % ring.length]?.from ?? to, to] as const;
      if (held.of(to).has(refs[0]) || !isLevel(refs)) return [];
      held.join(refs);
      return [{ kind: levelKind(axis), refs }];
    }),
  );
}
