import { toRadians } from "#foundation/basics/math/angles.ts";
import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import { vecAcross, vecAdd, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  NO_PLACEMENT,
  placementMatrix,
  placementProduct,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { boundsCentre, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import {
  contributionWeight,
  explodeLayoutOf,
  type ExplodeLayout,
} from "#foundation/model/explode/layout/explode-layout.ts";
import type { ExplodeScene, ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsRadius, growBounds, placeBounds } from "#foundation/model/explode/unit-bounds.ts";

import { stepPlacement, type StepMotion } from "../evaluation/step-motion.ts";

/** How one phase of a view moves its parts while its progress runs from 0 to 1. */
export interface PhaseMotion {
  /** Whether the phase moves the two against each other. */
  parts(a: ExplodeUnit, b: ExplodeUnit): boolean;
  moves(unit: ExplodeUnit): boolean;
  /** On top of where the part was before the phase. */
  placementAt(unit: ExplodeUnit, progress: number): RigidTransform;
  /** No point of the part travels further than this. */
  travel(unit: ExplodeUnit, before: RigidTransform, from: number, to: number): number;
  /** Holds the part all the way. */
  sweep(unit: ExplodeUnit, before: RigidTransform, from: number, to: number): Bounds;
  /** Within one piece no part turns by more than a right angle: placements can't tell whole turns from rest. */
  readonly pieces: number;
}

const MAX_TURN = 90;

const eased = (from: number, to: number): number => smoothstep(to) - smoothstep(from);

/** The parts of a step go as one. */
export function stepPhase(motion: StepMotion, movingUnits: readonly ExplodeUnit[]): PhaseMotion {
  const moving = new Set(movingUnits);
  const { turn, distance, centre } = motion;
  const angle = toRadians(Math.abs(turn?.angle ?? 0));
  /** From the axis of the turn. */
  function reach(unit: ExplodeUnit, before: RigidTransform): number {
    if (!turn) return 0;
    const placed = placeBounds(unit.bounds, before);
    return vecLength(vecAcross(vecSub(boundsCentre(placed), centre), turn.axis)) + boundsRadius(unit.bounds);
  }
  const placementAt = (unit: ExplodeUnit, progress: number): RigidTransform =>
    moving.has(unit) ? stepPlacement(motion, smoothstep(progress)) : NO_PLACEMENT;
  return {
    parts: (a, b) => moving.has(a) !== moving.has(b),
    moves: (unit) => moving.has(unit),
    placementAt,
    travel: (unit, before, from, to) =>
      moving.has(unit) ? eased(from, to) * (distance + angle * reach(unit, before)) : 0,
    sweep(unit, before, from, to) {
      if (!moving.has(unit)) return placeBounds(unit.bounds, before);
      const ends = [from, to].map((progress) =>
        placeBounds(unit.bounds, placementProduct(placementAt(unit, progress), before)),
      );
      // An arc leaves its chord by no more than this.
      const bulge = ((angle * eased(from, to)) ** 2 / 8) * reach(unit, before);
      return growBounds(joinBounds(ends) ?? unit.bounds, bulge);
    },
    // The easing is steepest half way, by half as much again as an even pace.
    pieces: Math.max(1, Math.ceil((1.5 * Math.abs(turn?.angle ?? 0)) / MAX_TURN)),
  };
}

/** The spread, which sends each part its own way. */
export function spreadPhase(scene: ExplodeScene, amount: number): PhaseMotion {
  const ways = new Map<string, ExplodeLayout["entries"][number]["contributions"]>(
    explodeLayoutOf(scene).entries.map(({ id, contributions }) => [id, contributions]),
  );
  const waysOf = ({ key }: ExplodeUnit) => ways.get(key) ?? [];
  const shifts = (unit: ExplodeUnit, progress: number): readonly Vec3[] =>
    waysOf(unit).map((way) => vecScale(way.vector, contributionWeight(way, amount * progress)));
  const offset = (unit: ExplodeUnit, progress: number): Vec3 =>
    shifts(unit, progress).reduce<Vec3>((sum, shift) => vecAdd(sum, shift), [0, 0, 0]);
  const steps = (unit: ExplodeUnit, from: number, to: number): readonly Vec3[] => {
    const start = shifts(unit, from);
    return shifts(unit, to).map((shift, index) => vecSub(shift, start[index] ?? [0, 0, 0]));
  };
  const moves = (unit: ExplodeUnit): boolean => waysOf(unit).length > 0;
  return {
    parts: (a, b) => moves(a) || moves(b),
    moves,
    placementAt: (unit, progress) => placementMatrix({ kind: "translate", vector: offset(unit, progress) }),
    travel: (unit, _before, from, to) => steps(unit, from, to).reduce((sum, step) => sum + vecLength(step), 0),
    sweep(unit, _before, from, to) {
      const start = offset(unit, from);
      // Each way runs on its own time, so the part may be anywhere between their ends.
      const each = (choose: (a: number, b: number) => number): Vec3 =>
        steps(unit, from, to).reduce<Vec3>(
          ([x, y, z], step) => [x + choose(0, step[0]), y + choose(0, step[1]), z + choose(0, step[2])],
          start,
        );
      return { min: vecAdd(unit.bounds.min, each(Math.min)), max: vecAdd(unit.bounds.max, each(Math.max)) };
    },
    pieces: 1,
  };
}
