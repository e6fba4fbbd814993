/*
 * Turns a profile by describing the turn to applyMotion, which moves the points, measures the
 * dimensions anew and words most refusals. The callbacks share one rotation and one test for
 * quarter turns, because level and upright can only be kept or swapped at those angles.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { applyMotion, refuse, type MovedSketch } from "./apply-motion.ts";
import { movingPart, profileCurves } from "./moving-part.ts";

/** Turns one profile about a point of its plane, by an angle in radians. */
export function checkSketchTurn(sketch: Sketch, regionKey: string, pivot: Vec2, angle: number): MovedSketch {
  if (![...pivot, angle].every(Number.isFinite)) return refuse("Invalid turn.");
  const seeds = profileCurves(sketch, regionKey);
  if (!seeds) return refuse("That profile no longer exists.");

  const quarters = quarterTurns(angle);
  const direction = directionAt(angle);
  // Exactly 0 and 1 for quarter turns: what was level stays level to the last digit.
  const [cos, sin] = quarters === undefined ? direction : [Math.round(direction[0]), Math.round(direction[1])];
  // Compared with 0 rather than 1, because a turn to the right gives -1 here.
  const swapsAxes = quarters !== undefined && quarters % 2 !== 0;

  return applyMotion(sketch, movingPart(sketch, seeds), {
    verb: "turn",
    turn: toDegrees(angle),
    // A positive angle turns x towards y: a quarter turn about (10, 0) takes (50, 0) to (10, 40).
    place: (position) => {
      const [x, y] = sub2(position, pivot);
      return add2(pivot, [x * cos - y * sin, x * sin + y * cos]);
    },
    constraint: (constraint, whole) => {
      // Without an answer applyMotion refuses, so even a parallel constraint with geometry that
      // stays blocks the turn.
      if (!whole) return undefined;
      const { kind } = constraint;
      if (kind !== "horizontal" && kind !== "vertical") return constraint;
      if (quarters === undefined) {
        return {
          reason: `Its ${kind} constraints only survive quarter turns; turn by a multiple of 90° or remove them.`,
        };
      }
      return swapsAxes ? { ...constraint, kind: kind === "horizontal" ? "vertical" : "horizontal" } : constraint;
    },
    dimension: (dimension, whole) => {
      const { kind } = dimension;
      // Only the kind changes here; applyMotion then measures the value by the new kind, so 40
      // across becomes 40 upright.
      if (!whole || !swapsAxes || (kind !== "horizontalDistance" && kind !== "verticalDistance")) return dimension;
      return { ...dimension, kind: kind === "horizontalDistance" ? "verticalDistance" : "horizontalDistance" };
    },
  });
}

/** Nothing for an angle between two quarter turns. */
function quarterTurns(angle: number): number | undefined {
  // For example, 3π/2 gives 3, and π/4 gives 0.5 and so nothing. An angle of 0 counts as 0 quarter
  // turns, which callers must tell from undefined.
  const turns = angle / (Math.PI / 2);
  return Math.abs(turns - Math.round(turns)) < 1e-9 ? Math.round(turns) : undefined;
}
