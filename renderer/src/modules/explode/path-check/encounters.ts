import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeScene, ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, growBounds, placeBounds } from "#foundation/model/explode/unit-bounds.ts";

import type { ViewCourse } from "./view-course.ts";

/** A stretch of a phase, by its progress. */
export interface Stretch {
  readonly phase: number;
  readonly from: number;
  readonly to: number;
}

/** Two parts that may meet, and when. */
export interface Encounter {
  readonly a: ExplodeUnit;
  readonly b: ExplodeUnit;
  readonly stretches: readonly Stretch[];
}

export const TOUCHING = 0.05;

/** The pairs whose boxes meet while a phase moves one against the other, in the order of the scene. */
export function findEncounters({ units }: ExplodeScene, course: ViewCourse): readonly Encounter[] {
  const found = new Map<number, Encounter & { readonly stretches: Stretch[] }>();
  const atRest: Bounds[] = units.map(({ bounds }) => bounds);
  course.phases.forEach((motion, phase) => {
    const moving = units.flatMap((unit, index) => (motion.moves(unit) ? [{ unit, index }] : []));
    for (let piece = 0; piece < motion.pieces; piece += 1) {
      const [from, to] = [piece / motion.pieces, (piece + 1) / motion.pieces];
      const swept = new Map(
        moving.map(({ unit, index }) => [
          index,
          growBounds(motion.sweep(unit, course.before(unit, phase), from, to), TOUCHING),
        ]),
      );
      for (const [index, box] of swept) {
        const unit = units[index];
        units.forEach((other, otherIndex) => {
          // Two that both move are met twice.
          if (!unit || (swept.has(otherIndex) && otherIndex <= index) || !motion.parts(unit, other)) return;
          if (!boundsOverlap(box, swept.get(otherIndex) ?? atRest[otherIndex] ?? other.bounds)) return;
          const [first, second] = [Math.min(index, otherIndex), Math.max(index, otherIndex)];
          const key = first * units.length + second;
          const [a, b] = first === index ? [unit, other] : [other, unit];
          const encounter = found.get(key) ?? { a, b, stretches: [] };
          encounter.stretches.push({ phase, from, to });
          found.set(key, encounter);
        });
      }
    }
    for (const { unit, index } of moving) {
      atRest[index] = placeBounds(unit.bounds, course.placement(unit, phase, 1));
    }
  });
  return [...found].toSorted(([a], [b]) => a - b).map(([, encounter]) => encounter);
}
