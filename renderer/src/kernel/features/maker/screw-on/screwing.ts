import { vecCross, vecDot, vecLength, vecNormalize, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { placementMatrix, transformDirectionBy, type PlacementStep } from "#foundation/geometry/placement.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { entersAtHighEnd } from "#foundation/model/maker/thread-span.ts";

import type { MeasuredThread } from "./measure-thread.ts";

/** How the part gets onto the target's axis and is screwed in, its teeth in the middle of the grooves. */
export interface Screwing {
  readonly steps: readonly PlacementStep[];
  /** Where a height on the part's own axis comes to lie on the target's. */
  readonly heightOf: (height: number) => number;
}

export function screwingOf(
  part: MeasuredThread,
  target: MeasuredThread,
  { advance, flip = false, otherEnd = false }: Pick<ScrewOnFeature, "advance" | "flip" | "otherEnd">,
): Screwing {
  const entersAbove = entersAtHighEnd(target, target.frame.n, otherEnd);
  const travel = entersAbove ? -1 : 1;
  // The part's free end leads; a part that is free at both keeps its attitude.
  const keepsDirection =
    part.loFree === part.hiFree ? vecDot(part.frame.n, target.frame.n) >= 0 : part.hiFree !== entersAbove;
  const way = keepsDirection === flip ? -1 : 1;

  const ends = [way * part.lo, way * part.hi];
  const toEntry = entersAbove ? target.hi - Math.min(...ends) : target.lo - Math.max(...ends);
  const offset = way * part.phase + toEntry - target.phase - target.pitch / 2;
  const mismatch = offset - target.pitch * Math.floor(offset / target.pitch);
  const slide = toEntry + travel * advance;
  const { origin, n } = target.frame;
  return {
    steps: [
      ...ontoAxis(part.frame, target.frame, way),
      { kind: "rotate", point: origin, axis: n, angle: (FULL_TURN * (mismatch + travel * advance)) / target.lead },
      { kind: "translate", vector: vecScale(n, slide) },
    ],
    heightOf: (height) => way * height + slide,
  };
}

/** Lays one frame on the other, with its axis along that one's or against it. */
function ontoAxis(from: MakerFrame, to: MakerFrame, way: 1 | -1): readonly PlacementStep[] {
  const point = from.origin;
  const axis = vecScale(to.n, way);
  const hinge = vecCross(from.n, axis);
  const tilt: PlacementStep = {
    kind: "rotate",
    point,
    axis: vecLength(hinge) > 1e-9 ? vecNormalize(hinge) : from.u,
    angle: Math.atan2(vecLength(hinge), vecDot(from.n, axis)),
  };
  const u = transformDirectionBy(placementMatrix(tilt), from.u);
  return [
    tilt,
    { kind: "rotate", point, axis, angle: Math.atan2(vecDot(vecCross(u, to.u), axis), vecDot(u, to.u)) },
    { kind: "translate", vector: vecSub(to.origin, point) },
  ];
}
