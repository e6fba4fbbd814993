import { add2, cross2, length2, normalize2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { MAX_PATTERN_COUNT, pointOf, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "../composer.ts";
import type { SketchEdit } from "../sketch-edit.ts";

import type { PointImages } from "./copy-entity.ts";
import { PatternCopies } from "./pattern-copies.ts";
import { curveIdsOnly, patternSources } from "./sources.ts";

/** The most instances of a pattern along both directions. */
export const MAX_PATTERN_INSTANCES = 400;

export const isPatternCount = (count: number): boolean => count >= 2 && count <= MAX_PATTERN_COUNT;

export interface PatternDirection {
  /** Of any length. */
  readonly direction: Vec2;
  /** From one instance to the next. */
  readonly spacing: number;
  /** Whether it stays level or upright when other things move. */
  readonly horizontal?: boolean;
  readonly vertical?: boolean;
}

export interface CountedDirection extends PatternDirection {
  readonly count: number;
}

/** A direction as it stands in the sketch: a line from the base point to the handle, where the next instance is. */
export interface DirectionHandle {
  readonly base: string;
  readonly handle: string;
  readonly step: Vec2;
  readonly count: number;
}

/** Repeats geometry along one direction or two; nothing when the numbers or the directions make no pattern. */
export function linearSketchPattern(
  sketch: Sketch,
  ids: readonly string[],
  first: CountedDirection,
  second?: CountedDirection,
): SketchEdit | undefined {
  const directions = second ? [first, second] : [first];
  const [count = 0, count2] = directions.map((direction) => Math.round(direction.count));
  const sources = patternSources(sketch, ids);
  const [base] = sources.pointIds;
  if (base === undefined || !directions.every(isRepeating) || !areAcross(directions)) return undefined;
  if (count * (count2 ?? 1) > MAX_PATTERN_INSTANCES) return undefined;

  const composer = new SketchComposer(sketch);
  const handles = directions.map((direction) => addPatternDirection(composer, base, direction));
  const lines = handles.map(({ line }) => line);
  const copies = new PatternCopies(composer, sources);
  repeatAlong(composer.entities.byId, copies, handles);
  composer.patterns.set({
    id: composer.id("pat"),
    kind: "linear",
    sources: ids.filter((id) => composer.entities.get(id)),
    count,
    ...(count2 !== undefined && { count2 }),
    lines,
    created: copies.created,
  });
  return composer.result([...curveIdsOnly(composer.data, copies.created), ...lines]);
}

const isRepeating = ({ count, spacing, direction }: CountedDirection): boolean =>
  isPatternCount(Math.round(count)) && spacing > 0 && length2(direction) > 0;

const areAcross = ([first, second]: readonly PatternDirection[]): boolean =>
  !first || !second || Math.abs(cross2(normalize2(first.direction), normalize2(second.direction))) >= 1e-6;

/** The copies hang on the line, so that its dimension spaces them all. */
function addPatternDirection(
  composer: SketchComposer,
  base: string,
  { direction, spacing, horizontal, vertical, count }: CountedDirection,
): DirectionHandle & { readonly line: string } {
  const step = scale2(normalize2(direction), spacing);
  const handle = composer.addPoint(add2(pointOf(composer.entities.byId, base) ?? [0, 0], step));
  const line = composer.addLine(base, handle, true);
  if (horizontal) composer.constrain("horizontal", [line], true);
  else if (vertical) composer.constrain("vertical", [line], true);
  addComposerDimension(composer, "distance", [line], spacing);
  return { line, base, handle, step, count: Math.round(count) };
}

/** Row by row along the first direction; each instance hangs on the one before. */
export function repeatAlong(
  entities: EntityMap,
  copies: PatternCopies,
  [first, second]: readonly DirectionHandle[],
): void {
  const instance = (before: PointImages, offset: Vec2, isNext: boolean, { base, handle }: DirectionHandle) =>
    copies.addInstance((source) => {
      if (isNext && source === base) return handle;
      const position = add2(pointOf(entities, source) ?? [0, 0], offset);
      return copies.addPoint({ kind: "translate", from: before.get(source) ?? source, by: [base, handle] }, position);
    });

  if (!first) return;
  let rowStart: PointImages = new Map();
  for (let i = 0; i < first.count; i++) {
    const offset = scale2(first.step, i);
    if (i > 0) rowStart = instance(rowStart, offset, i === 1, first);
    if (!second) continue;
    let before = rowStart;
    for (let j = 1; j < second.count; j++) {
      before = instance(before, add2(offset, scale2(second.step, j)), i === 0 && j === 1, second);
    }
  }
}
