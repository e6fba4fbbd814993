import {
  distanceToSegment,
  vecAdd,
  vecDot,
  vecMean,
  vecMidpoint,
  vecMix,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { boxAround, boxCentre, boxReach } from "#foundation/geometry/box3.ts";
import type { EvaluatedProfile } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { pointInBody } from "#foundation/model/evaluation/point-in-body.ts";
import { evaluatedRegions, type SketchProfileRef } from "#foundation/model/evaluation/profile-outline.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

const SAMPLES_IN_ALL = 300;
const SAMPLES_A_TRIANGLE = 7;
const DEPTH_SAMPLES = 9;
/** Keeps the samples off the region's rim. */
const PULL_TO_CENTROID = 0.05;
const LEAST_OVERLAP_MM = 1e-6;

/** The bodies that the profile passes through on its way along its normal, between two offsets. */
export function bodiesHitByProfileExtrusion(
  evaluation: EvaluationResult,
  profile: SketchProfileRef,
  from: number,
  to: number,
): readonly string[] {
  const sketch = evaluatedRegions(evaluation, profile);
  if (!sketch) return [];
  const { regions, frame } = sketch;
  const lifted = (point: Vec3, offset: number): Vec3 => vecAdd(point, vecScale(frame.normal, offset));
  const outlines = regions.flatMap(({ outline }) => outline);
  const [low, high] = boxAround(outlines.flatMap((point) => [lifted(point, from), lifted(point, to)]));
  const near = evaluation.bodies.filter(({ min, max }) =>
    ([0, 1, 2] as const).every(
      (axis) => Math.min(high[axis], max[axis]) - Math.max(low[axis], min[axis]) > LEAST_OVERLAP_MM,
    ),
  );
  if (near.length === 0) return [];
  const samples = regions.flatMap((region) =>
    samplesOf(region, Math.floor(SAMPLES_IN_ALL / regions.length)).map((point) => ({ point, region })),
  );

  // Only the stretch beside the body is sampled: spread over a long way, the depths would step over it.
  const depthsIn = ({ min, max }: ResultBody): readonly number[] => {
    const middle = vecDot(frame.normal, vecSub(boxCentre([min, max]), frame.origin));
    const reach = boxReach([min, max], frame.normal);
    const [start, end] = [Math.max(from, middle - reach), Math.min(to, middle + reach)];
    const count = end > start ? DEPTH_SAMPLES : 0;
    return Array.from({ length: count }, (_, index) => start + ((end - start) * (index + 0.5)) / DEPTH_SAMPLES);
  };
  return near
    .filter((body) =>
      depthsIn(body).some((depth) =>
        samples.some(({ point, region }) => pointInBody(body, lifted(point, depth)) && isOffRim(point, region)),
      ),
    )
    .map(({ id }) => id);
}

/** As a share of the region's size. */
const RIM = 0.01;

/**
 * Whether the point is further from the rim than meshes are inexact: a round profile that fills a hole reaches into the
 * flat sides that the hole has in its body's mesh.
 */
export function isOffRim(point: Vec3, { outline, holes, area }: EvaluatedProfile): boolean {
  const rim = RIM * Math.sqrt(area);
  return [outline, ...holes].every((loop) =>
    loop.every((start, index) => distanceToSegment(point, start, loop[(index + 1) % loop.length] ?? start) > rim),
  );
}

/** Points all over the region. */
export function samplesOf({ triangles, center }: EvaluatedProfile, wanted: number): readonly Vec3[] {
  const count = triangles.length / 9;
  const stride = Math.max(1, Math.ceil((count * SAMPLES_A_TRIANGLE) / Math.max(SAMPLES_A_TRIANGLE, wanted)));
  const pointAt = (at: number): Vec3 => [triangles[at] ?? 0, triangles[at + 1] ?? 0, triangles[at + 2] ?? 0];
  const samples = [center];
  for (let at = 0; at < triangles.length; at += 9 * stride) {
    const [a, b, c] = [pointAt(at), pointAt(at + 3), pointAt(at + 6)];
    const centroid = vecMean([a, b, c]);
    const rim = [a, b, c, vecMidpoint(a, b), vecMidpoint(b, c), vecMidpoint(c, a)];
    samples.push(centroid, ...rim.map((point) => vecMix(point, centroid, PULL_TO_CENTROID)));
  }
  return samples;
}
