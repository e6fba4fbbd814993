import { sub2 } from "#foundation/basics/math/vec2.ts";
import {
  MAX_PATTERN_COUNT,
  pointOf,
  type LinearSketchPattern,
  type Sketch,
  type SketchPattern,
} from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { deleteSketchItems } from "../delete-items.ts";
import type { EditRefusal, SketchEdit } from "../sketch-edit.ts";

import { isPatternAngle, repeatAbout } from "./circular-pattern.ts";
import { isPatternCount, MAX_PATTERN_INSTANCES, repeatAlong, type DirectionHandle } from "./linear-pattern.ts";
import { PatternCopies } from "./pattern-copies.ts";
import { patternSources } from "./sources.ts";

export interface PatternChanges {
  readonly count?: number;
  /** Along the second direction. */
  readonly count2?: number;
  /** Of a circular pattern, in degrees. */
  readonly angle?: number;
}

const refuse = (reason: string): EditRefusal => ({ reason });

export function editSketchPattern(
  sketch: Sketch,
  patternId: string,
  changes: PatternChanges,
): SketchEdit | EditRefusal {
  const before = sketch.patterns?.find(({ id }) => id === patternId);
  if (!before) return refuse("That pattern no longer exists.");
  const pattern = changedPattern(before, changes);
  if ("reason" in pattern) return pattern;

  const composer = new SketchComposer(sketch);
  const entities = composer.entities.byId;
  const sources = patternSources(sketch, pattern.sources);
  const copies = new PatternCopies(composer, sources, pattern);
  if (pattern.kind === "linear") {
    const handles = directionHandles(composer, pattern);
    if ("reason" in handles) return handles;
    if (!sources.pointIds.includes(handles[0]?.base ?? "")) {
      return refuse("The pattern base point is no longer patterned.");
    }
    repeatAlong(entities, copies, handles);
  } else {
    if (!pointOf(entities, pattern.center)) return refuse("The pattern centre was deleted.");
    repeatAbout(entities, copies, pattern.center, pattern.count, pattern.angle);
  }

  const { earlier: _, ...record } = pattern;
  composer.patterns.set({ ...record, created: copies.created, ...copies.earlier });
  const kept = new Set(copies.created);
  const edited = deleteSketchItems(
    composer.data,
    pattern.created.filter((id) => !kept.has(id)),
  );
  const left = edited.patterns?.find(({ id }) => id === patternId);
  if (!left) return refuse("The pattern has nothing left to repeat.");
  return { sketch: edited, optional: [], select: left.sources };
}

function changedPattern(pattern: SketchPattern, changes: PatternChanges): SketchPattern | EditRefusal {
  const count = Math.round(changes.count ?? pattern.count);
  const countProblem = refuse(`Use 2 to ${MAX_PATTERN_COUNT} instances.`);
  if (!isPatternCount(count)) return countProblem;
  if (pattern.kind === "circular") {
    if (changes.count2 !== undefined) return refuse("This pattern has one direction.");
    const angle = changes.angle ?? pattern.angle;
    return isPatternAngle(angle) ? { ...pattern, count, angle } : refuse("Use an angle above 0 and up to 360°.");
  }
  if (pattern.lines.length < 2) {
    return changes.count2 === undefined ? { ...pattern, count } : refuse("This pattern has one direction.");
  }
  const count2 = Math.round(changes.count2 ?? pattern.count2 ?? Number.NaN);
  if (!isPatternCount(count2)) return countProblem;
  if (count * count2 > MAX_PATTERN_INSTANCES) return refuse(`At most ${MAX_PATTERN_INSTANCES} instances per pattern.`);
  return { ...pattern, count, count2 };
}

/** The steps are measured, since the lines' dimensions may have changed. */
function directionHandles(
  { entities }: SketchComposer,
  { lines, count, count2 = 1 }: LinearSketchPattern,
): readonly DirectionHandle[] | EditRefusal {
  const [first, second] = lines.map((id) => entities.get(id));
  if (first?.kind !== "line" || (lines.length > 1 && second?.kind !== "line")) {
    return refuse("The pattern direction line was deleted.");
  }
  const base = pointOf(entities.byId, first.a) ?? [0, 0];
  const handleOf = (handle: string, instances: number): DirectionHandle => ({
    base: first.a,
    handle,
    step: sub2(pointOf(entities.byId, handle) ?? base, base),
    count: instances,
  });
  return second?.kind === "line" ? [handleOf(first.b, count), handleOf(second.b, count2)] : [handleOf(first.b, count)];
}
