/*
 * Changes the count or angle of an existing pattern and carries the change on to what was built
 * upon its copies. The new values are checked first, then the pattern is repeated anew, further
 * patterns follow their sources, and mirror images follow the copies. Deletion comes last, since
 * the steps before compare the old sketch with the new one to find out what is gone.
 */
import { MAX_PATTERN_COUNT, type Sketch, type SketchPattern } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { deleteSketchItems } from "../delete-items.ts";
import type { EditRefusal, SketchEdit } from "../sketch-edit.ts";

import { isPatternAngle } from "./circular-pattern.ts";
import { followMirrors } from "./follow-mirrors.ts";
import { followSources, patternedIds } from "./follow-sources.ts";
import { isPatternCount, MAX_PATTERN_INSTANCES } from "./linear-pattern.ts";
import { repeatAnew } from "./repeat-anew.ts";

export interface PatternChanges {
  /**
   * A value left out keeps what the pattern has.
   */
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
  const refusal = repeatAnew(composer, pattern);
  if (refusal) return refusal;
  followSources(sketch, composer);
  const images = followMirrors(sketch, composer, patternId);

  const kept = patternedIds(composer.data);
  // Compares the copies of all patterns, because those that repeat this one may have lost some as
  // well.
  const gone = [...patternedIds(sketch)].filter((id) => !kept.has(id));
  const edited = deleteSketchItems(composer.data, [...gone, ...images]);
  // Deleting can take the pattern with it, so it is looked up again in the edited sketch.
  const left = edited.patterns?.find(({ id }) => id === patternId);
  if (!left) return refuse("The pattern has nothing left to repeat.");
  return { sketch: edited, optional: [], select: left.sources };
}

function changedPattern(pattern: SketchPattern, changes: PatternChanges): SketchPattern | EditRefusal {
  // Rounded like a new pattern's count: 2.6 becomes 3.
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
  // NaN stands in when neither side has a second count, so that no number is made up.
  const count2 = Math.round(changes.count2 ?? pattern.count2 ?? Number.NaN);
  if (!isPatternCount(count2)) return countProblem;
  // Each count can be in range while the grid is too large: the instances multiply, so 5 by 4
  // makes 20.
  if (count * count2 > MAX_PATTERN_INSTANCES) return refuse(`At most ${MAX_PATTERN_INSTANCES} instances per pattern.`);
  return { ...pattern, count, count2 };
}
