import {
  vecAdd,
  vecCross,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { EvaluatedProfile } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { pointInBody } from "#foundation/model/evaluation/point-in-body.ts";
import { evaluatedRegions } from "#foundation/model/evaluation/profile-outline.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";

import { samplesOf } from "./extrusion-path.ts";
import { spreadOver } from "./spread-over.ts";

/** Where a profile stands, one place after another, while it makes its solid. */
export interface Passage {
  readonly profile: ExtrudeProfile;
  readonly places: readonly RigidTransform[];
}

const STEPS = 24;
/** So that a body counts that the solid only reaches. */
const BEYOND = 1e-4;

/** From a little before the start of a way to a little past its end. */
export const SHARES_OF_WAY: readonly number[] = [
  -BEYOND,
  ...Array.from({ length: STEPS }, (_, index) => (index + 0.5) / STEPS),
  1 + BEYOND,
];

const SAMPLES = 40;
/** Takes a point of the rim into a body that the solid only touches. */
const NUDGE_MM = 0.001;

/** The body that most of the solid is in. */
export function bodyInWay(
  { bodies, sketches }: Pick<EvaluationResult, "bodies" | "sketches">,
  way: readonly Passage[],
): string | undefined {
  const points = way.flatMap(({ profile, places }) => {
    const samples = samplesIn({ sketches }, profile);
    return places.flatMap((place) => samples.map((point) => transformPointBy(place, point)));
  });
  let [found, most]: [string | undefined, number] = [undefined, 0];
  for (const body of bodies) {
    const count = points.filter((point) => pointInBody(body, point)).length;
    if (count > most) [found, most] = [body.id, count];
  }
  return found;
}

function samplesIn(evaluation: Pick<EvaluationResult, "sketches">, profile: ExtrudeProfile): readonly Vec3[] {
  const sketch = profile.kind === "sketch" ? evaluatedRegions(evaluation, profile) : null;
  if (!sketch) return [];
  const wanted = Math.ceil(SAMPLES / sketch.regions.length);
  return spreadOver(sketch.regions, SAMPLES).flatMap((region) =>
    samplesOf(region, wanted).concat(pointsBeside(region, sketch.frame.normal, wanted)),
  );
}

/**
 * Just outside the rim and in the holes, at corners and in the middle of sides: a side can lie against a body that ends at
 * its corners.
 */
function pointsBeside({ outline, holes }: EvaluatedProfile, normal: Vec3, wanted: number): readonly Vec3[] {
  return [outline, ...holes].flatMap((loop) =>
    spreadOver([...loop.keys()], wanted / 2).flatMap((index) => {
      const [start, end] = [loop[index], loop[(index + 1) % loop.length]];
      if (!start || !end) return [];
      // The outline runs counter-clockwise, and holes clockwise.
      const outwards = vecScale(vecNormalize(vecCross(vecSub(end, start), normal)), NUDGE_MM);
      return [start, vecMidpoint(start, end)].map((point) => vecAdd(point, outwards));
    }),
  );
}
