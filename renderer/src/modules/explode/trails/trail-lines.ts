/*
 * Turns the ways of parts and the arrow of a step into flat batches for the renderer. The trails
 * are collected as dashes in one shape, while the arrow gets a shape of lines for its shaft and
 * one of triangles for its head. Lengths follow the size of the model, with lower limits for small
 * ones, and everything is drawn without a depth test or clipping.
 */
import {
  anyPerpendicular,
  vecAdd,
  vecCross,
  vecDistance,
  vecLength,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { FlatBatch, Rgb } from "#view/render/frame.ts";
import { FlatShape } from "#view/scene/handles/flat-shape.ts";

import type { ActiveStep, ExplodeTrail } from "../evaluation/evaluate-view.ts";

interface TrailLines {
  readonly trails: readonly Pick<ExplodeTrail, "from" | "to">[];
  /** Of the step that is under way. */
  readonly arrow: Pick<ActiveStep, "from" | "direction" | "distance"> | null;
  /** Of the model, in millimetres. */
  readonly size: number;
}

const TRAIL: Rgb = [0.08, 0.59, 0.95];
const ARROW: Rgb = [0.98, 0.55, 0.1];
const SIDES = 8;
const OVER_EVERYTHING = { depthTest: false, noClip: true } as const;

/** Dashes along the ways that parts have gone, and the arrow of a step. */
export function explodeArrowBatches({ trails, arrow, size }: TrailLines): readonly FlatBatch[] {
  const dashes = new FlatShape();
  // A size of 100 gives dashes of 1.2. Below a size of about 42 the limit of 0.5 applies.
  const dash = Math.max(0.5, 0.012 * size);
  for (const { from, to } of trails) {
    const length = vecDistance(from, to);
    if (length < 1e-9) continue;
    const ends: Vec3[] = [];
    // Each dash is followed by a gap of 0.8 dashes. With a dash of 1.2 and a length of 5 they
    // start at 0, 2.16 and 4.32, and the last one is cut off at 5.
    for (let start = 0; start < length; start += 1.8 * dash) {
      ends.push(vecMix(from, to, start / length), vecMix(from, to, Math.min(length, start + dash) / length));
    }
    dashes.add(ends, TRAIL, 0.85);
  }
  return [...dashes.batches("lines", OVER_EVERYTHING), ...(arrow ? arrowBatches(arrow, size) : [])];
}

function arrowBatches(
  { from, direction, distance }: NonNullable<TrailLines["arrow"]>,
  size: number,
): readonly FlatBatch[] {
  // Without a length or a direction there is nothing to normalize, and so no arrow.
  if (distance <= 1e-6 || vecLength(direction) <= 1e-9) return [];
  const way = vecNormalize(direction);
  const tip = vecAdd(from, vecScale(way, distance));
  // The head takes up at most 35% of the arrow, so some shaft remains. At a size of 500 it is 20
  // long for a distance of 100, but 3.5 for a distance of 10.
  const headLength = Math.min(0.35 * distance, Math.max(1, 0.04 * size));
  const base = vecSub(tip, vecScale(way, headLength));
  const side = anyPerpendicular(way);
  const across = vecCross(way, side);
  // One point more than there are sides: the last repeats the first, which closes the ring without
  // wrapping the index.
  const rim = Array.from({ length: SIDES + 1 }, (_, at): Vec3 => {
    const turn = (at / SIDES) * 2 * Math.PI;
    const arm = vecAdd(vecScale(side, Math.cos(turn)), vecScale(across, Math.sin(turn)));
    return vecAdd(base, vecScale(arm, 0.45 * headLength));
  });
  const shaft = new FlatShape();
  shaft.add([from, base], ARROW, 0.95);
  const head = new FlatShape();
  rim.slice(1).forEach((point, at) => {
    // `slice(1)` moves the index by one, so `rim[at]` is the neighbour before `point`.
    const former = rim[at] ?? point;
    // Two triangles for each side: one of the cone, and one of the disc that closes it at the
    // base.
    head.add([tip, former, point, base, point, former], ARROW, 0.95);
  });
  return [...shaft.batches("lines", OVER_EVERYTHING), ...head.batches("triangles", OVER_EVERYTHING)];
}
