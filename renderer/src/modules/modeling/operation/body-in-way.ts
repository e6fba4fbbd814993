import { vecAdd, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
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
  const regions = (profile.kind === "sketch" && evaluatedRegions(evaluation, profile)?.regions) || [];
  const wanted = Math.ceil(SAMPLES / regions.length);
  return spreadOver(regions, SAMPLES).flatMap((region) => {
    const rim = spreadOver(region.outline, wanted).map((point) =>
      vecAdd(point, vecScale(vecNormalize(vecSub(point, region.center)), NUDGE_MM)),
    );
    return samplesOf(region, wanted).concat(rim);
  });
}
