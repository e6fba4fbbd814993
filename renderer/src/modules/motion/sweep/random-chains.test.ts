/*
 * Holds the sweep against dense sampling on 24 random mechanisms, each repeatable from its seed. A
 * ball and an obstacle ride on different links of a chain of two to four parts. Their gap has a
 * closed formula, which serves both as the kernel's answer and as the yardstick for the samples.
 * Whatever stretch the sweep calls clear is then walked through in even steps of time, and the
 * smallest gap found there must not contradict the sweep's promise.
 */
import { beforeAll, expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { vecAdd, vecDistance, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { inversePlacement, NO_PLACEMENT, rigidTransformOf, transformPointBy } from "#foundation/geometry/placement.ts";
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { assemblyDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import {
  registerBodyTransformSource,
  requireBodyTransforms,
  type BodyTransformContext,
} from "#foundation/model/body-transforms/body-transforms.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { motionTransformSource } from "#foundation/model/motion/motion-source.ts";
import { EASE_KINDS, type MotionTrack } from "#foundation/model/motion/motion-study.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { mechanismOf, studyOf } from "#test/support/values/mechanisms.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import type { MeasuringKernel } from "./exact-gaps.ts";
import { DEFAULT_STEP, sweepMotionClearance } from "./sweep-motion.ts";

const SEEDS = Array.from({ length: 24 }, (_, seed) => seed);
const SAMPLES = 10_000;

/** A block when its radius is 0, else a ball. */
interface Solid {
  readonly id: string;
  readonly centre: Vec3;
  readonly half: Vec3;
  readonly radius: number;
}

type Matrix = readonly number[] | undefined;
/**
 * A body without a matrix stays where it was modelled.
 */
const placementOf = (matrix: Matrix) => (matrix ? rigidTransformOf(matrix) : NO_PLACEMENT);

/** Below 0 it is the depth of the overlap. */
function gapOf(ball: Solid, ballAt: Matrix, other: Solid, otherAt: Matrix): number {
  // The ball's centre is taken into the other body's own frame, where a block lies along the axes
  // however it has been turned.
  const seen = transformPointBy(
    inversePlacement(placementOf(otherAt)),
    transformPointBy(placementOf(ballAt), ball.centre),
  );
  if (other.radius > 0) return vecDistance(seen, other.centre) - ball.radius - other.radius;
  // Per axis, how far the centre is beyond the block's side, negative within it. For half sides of
  // 2, a radius of 1 and an offset of (5, 1, 0) this is (3, -1, -2) and the gap 3 - 1 = 2. At (0,
  // 0, 1) it is (-2, -2, -1), and the answer -1 - 1 = -2.
  const outside = vecSub(seen, other.centre).map((offset, axis) => Math.abs(offset) - (other.half[axis] ?? 0));
  return Math.hypot(...outside.map((by) => Math.max(0, by))) + Math.min(0, Math.max(...outside)) - ball.radius;
}

function bodyOf({ id, centre, half, radius }: Solid): ResultBody {
  const block = boxBody(id, vecSub(centre, half), vecAdd(centre, half));
  if (radius === 0) return block;
  // 15 rings from pole to pole with 29 spokes each, the last of which repeats the first to close
  // the seam.
  const grid = Array.from({ length: 15 * 29 }, (_, at) => [Math.floor(at / 29), at % 29] as const);
  const positions = grid.flatMap(([ring, spoke]) => {
    const [down, round] = [(ring * Math.PI) / 14, (spoke * Math.PI) / 14];
    const way: Vec3 = [Math.sin(down) * Math.cos(round), Math.sin(down) * Math.sin(round), Math.cos(down)];
    return vecAdd(centre, vecScale(way, radius));
  });
  // Two triangles for each cell, none from the last ring or spoke. They lie a little inside the
  // true ball, by about 0.025 mm at a radius of 2, which the 0.04 mm margin of the sweep's chunks
  // covers.
  const indices = grid.flatMap(([ring, spoke], at) =>
    ring < 14 && spoke < 28 ? [at, at + 29, at + 1, at + 1, at + 29, at + 30] : [],
  );
  const mesh = { ...block.mesh, positions: Float32Array.from(positions), indices: Uint32Array.from(indices) };
  return { ...block, mesh };
}

/** Round numbers are the dangerous ones: whole turns and whole periods between two samples. */
function randomCase(seed: number) {
  // All draws come from this one generator, so adding, dropping or moving one changes what the
  // seeds stand for from there on.
  const random = seededRandom(seed);
  const between = (low: number, high: number) => low + random() * (high - low);
  // An index one past the end falls back to `first`, which gives it the same chance as the others.
  // Repeating an item raises its weight: "revolute" comes up in two of five draws below.
  const oneOf = <Item>(first: Item, ...others: readonly Item[]): Item =>
    others[Math.floor(random() * (others.length + 1))] ?? first;
  const point = (low: number, high: number): Vec3 => [between(low, high), between(low, high), between(low, high)];

  const parts = ["base", "a", "b", "c"].slice(0, oneOf(2, 3, 4));
  // Each part hangs on the one before it, so the last is moved by all the joints.
  const joints = parts.slice(1).map((child, index): AssemblyJoint => {
    const axis = { kind: "world", axis: oneOf("Z" as const, "Z", "X", "Y"), origin: point(-15, 15) } as const;
    const kind = oneOf("revolute" as const, "revolute", "slider", "screw", "cylindrical");
    const limits = kind === "revolute" && random() < 0.2 ? { value: [-100, 400] as const } : {};
    return jointOf(child, parts[index] ?? "", child, { kind, axis, lead: 2, limits });
  });
  const dofs = assemblyDofs(assemblyOf(joints));
  const ratios = dofs.map(({ id, unit }) => [id, oneOf(1, -1, -0.5, 0.5) * (unit === "deg" ? 1 : 0.02)]);
  const gear = { id: "gear", name: "gear", gears: Object.fromEntries(ratios), limits: [-3600, 3600] as const };
  const assembly = assemblyOf(joints, { couplings: random() < 0.5 ? [gear] : [] });

  const trackOf = (dof: string, size: number): MotionTrack => {
    // Times always run from 0 to 4. Drawing 1 or 2 twice puts two keys at the same moment.
    const times = [0, ...[1, 2, 3].map(() => oneOf(1, 2, between(0, 4))), 4].toSorted((a, b) => a - b);
    // `t &&` keeps the value at 0 for the first key, so a track with keys starts from rest.
    const keys = times.map((t) => ({ t, value: t && size * oneOf(0, 1, -1, random()), ease: oneOf(...EASE_KINDS) }));
    const rate = oneOf(90, 360, 720, between(50, 800));
    const expr = oneOf(
      `${size} * t / 4`,
      `${size / 8} * sin(${rate} * t)`,
      `${size / 8} * abs(mod(${rate / 180} * t + 1, 2) - 1)`,
      `${size} * pow(t / 4, ${oneOf(2, 30, 31)})`,
    );
    return oneOf<MotionTrack>({ dof, keys }, { dof, expr });
  };
  // The last part, which carries the ball, and the gear always get a track; other DOFs are left
  // out now and then.
  const tracks = assemblyDofs(assembly)
    .filter(({ ownerId }) => ownerId === parts.at(-1) || ownerId === "gear" || random() < 0.7)
    .map(({ id, unit }) => trackOf(id, unit === "mm" ? oneOf(40, -40, 200) : oneOf(360, -720, 1440, 3600)));
  // A sweep of the coupling is a study that turns it evenly.
  const sweepsGear = assembly.couplings.length > 0 && random() < 0.4;
  // 900 per second reaches 3600 after the 4 seconds, the same range as the sweep of the gear, so a
  // share of the one is the same share of the other.
  const study = studyOf(sweepsGear ? [{ dof: "gear", expr: "900 * t" }] : tracks);

  const ballOf = (id: string, centre: Vec3, radius = between(0.4, 2)): Solid => ({
    id,
    centre,
    radius,
    half: [radius, radius, radius],
  });
  const ball = ballOf(parts.at(-1) ?? "", point(-25, 25));
  // The obstacle stands on another link, somewhere that the ball comes near.
  const carrier = ballOf(parts[Math.floor(random() * (parts.length - 1))] ?? "", [0, 0, 0]);
  // This first mechanism only serves to find the ball at a random moment. Its centre is then
  // expressed in the carrier's frame, and the obstacle is put within 4 mm of it along each axis.
  const then = placesAt(mechanismOf([ball, carrier].map(bodyOf), assembly, [study]), between(0, 4));
  const met = transformPointBy(
    inversePlacement(placementOf(then.get(carrier.id))),
    transformPointBy(placementOf(then.get(ball.id)), ball.centre),
  );
  const centre = vecAdd(met, point(-4, 4));
  // Both shapes are drawn before one is picked, so the choice doesn't shift the random numbers.
  const obstacle = oneOf(ballOf(carrier.id, centre), { ...carrier, centre, half: point(0.1, 3), radius: 0 });
  const context = mechanismOf([obstacle, ball].map(bodyOf), assembly, [study]);
  return { context, ball, obstacle, options: sweepsGear ? { dof: "gear", from: 0, to: 3600 } : { study: "s" } };
}

const placesAt = (context: BodyTransformContext, t: number) =>
  requireBodyTransforms({ kind: "motion", studyId: "s", t }, context);

beforeAll(() => [poseTransformSource, motionTransformSource].forEach(registerBodyTransformSource));

it.each(SEEDS)("misses no overlap that even samples find: chain %d", { timeout: 120_000 }, async (seed) => {
  const { context, ball, obstacle, options } = randomCase(seed);
  const kernel: MeasuringKernel = {
    measureClearance(_, { pairs, poses = {} }) {
      // An overlap is answered as distance 0 and told apart by the relation alone.
      const distance = Math.max(0, gapOf(ball, poses[ball.id], obstacle, poses[obstacle.id]));
      const found = { distance, pointA: ball.centre, pointB: ball.centre, overlapVolume: 0, ms: 0 };
      const relation = distance > 0 ? "clear" : "overlap";
      return Promise.resolve({ pairs: pairs.map(({ a, b }) => ({ a, b, relation, ...found })), skipped: [], ms: 0 });
    },
  };
  const sweep = await sweepMotionClearance(options, { context, features: [], kernel });
  // Up to the violation, or else to the end, it has promised that the way is clear.
  const clearShare = sweep.firstViolation ? (sweep.firstViolation.lastClear ?? -1) / sweep.to : 1;
  let least = Infinity;
  // With a last clear value of 1800 out of 3600 the share is 0.5, and samples run up to 2 seconds.
  // A violation at rest makes the share negative: no sample is taken, and `least` stays Infinity.
  for (let sample = 0; sample <= clearShare * SAMPLES; sample += 1) {
    const places = placesAt(context, (4 * sample) / SAMPLES);
    least = Math.min(least, gapOf(ball, places.get(ball.id), obstacle, places.get(obstacle.id)));
  }
  expect(sweep).toMatchObject({ truncated: false, pairs: [expect.anything()] });
  // A proven sweep is held to its own lower bound. One that rests partly on samples may miss an
  // overlap, but only one shallower than the default step.
  expect(least).toBeGreaterThan(sweep.proven ? Number(sweep.lowerBound) - 1e-9 : -DEFAULT_STEP);
});
