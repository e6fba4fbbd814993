import { vecAdd, vecDistance, vecDot, vecMix, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { piercing, reachOf, type Section } from "#kernel/operations/solids/piercing.ts";

/** The sections along a stretch without corners. */
export interface Run {
  /** All have the same points of the profile. */
  readonly sections: readonly Section[];
  /** Whether the point is left of the stretch when it is mitred at its corners. */
  readonly keeps: (point: Vec3) => boolean;
}

const SECTIONS_PIERCED = 100;
/** Of the way from the outline to the centre, which may lie outside a bent profile. */
const SPOKE = 0.2;

/** The library builds such a sweep all the same, and its own check finds nothing wrong with it. */
export const runsIntoItself = (runs: readonly Run[], closed: boolean): boolean => folds(runs) || crosses(runs, closed);

/** In a bend that is tighter than the profile, a part of it moves backwards. */
function folds(runs: readonly Run[]): boolean {
  const advances = runs.flatMap(({ sections }) =>
    sections.flatMap(({ outline, normal, center }, index) => {
      const next = sections[index + 1];
      if (!next) return [];
      const facing = vecNormalize(vecAdd(normal, next.normal));
      const step = vecDistance(center, next.center) || 1;
      return outline.map((point, at) => vecDot(vecSub(next.outline[at] ?? point, point), facing) / step);
    }),
  );
  return advances.some((advance) => advance > 1e-3) && advances.some((advance) => advance < -1e-3);
}

/** Where the path comes back near itself, points of the outline pass through a section from elsewhere. */
function crosses(runs: readonly Run[], closed: boolean): boolean {
  const places = runs.flatMap((run) =>
    run.sections.map((section, index) => ({ run, section, next: run.sections[index + 1], reach: reachOf(section) })),
  );
  const stride = Math.ceil(places.length / SECTIONS_PIERCED);
  return places.some(({ run, section, reach }, index) => {
    if (index % stride !== 0) return false;
    const pierce = piercing(section);
    return places.some((other, otherIndex) => {
      const apart = Math.abs(index - otherIndex);
      const { next } = other;
      if (!next || Math.min(apart, closed ? places.length - apart : apart) <= 2) return false;
      const { center, outline } = other.section;
      if (vecDistance(center, section.center) > reach + other.reach + vecDistance(center, next.center)) return false;
      const isHit = (from: Vec3, to: Vec3): boolean => {
        const hit = pierce(from, to);
        return hit !== null && run.keeps(hit) && other.run.keeps(hit);
      };
      // A stretch that crosses at a right angle moves within the section's plane: only its spokes pass through.
      return outline.some(
        (point, at) => isHit(point, next.outline[at] ?? point) || isHit(vecMix(point, center, SPOKE), point),
      );
    });
  });
}
