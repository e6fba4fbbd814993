import { vecAcross, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import {
  countAsWritten,
  isMovedBody,
  withPresentCopySeats,
  withPresentSeat,
  type MovedReference,
  type MovedReferences,
} from "../../references/follow-references.ts";
import type { LeftSlides } from "../../references/part-seat.ts";

import { isFaceMotion, movedHost, type FaceMotion } from "./face-motions.ts";
import { seatedParts } from "./left-seats.ts";
import { partMotions } from "./motions-away.ts";

const NO_SLIDE = 1e-6;

/**
 * A step that moves the side of a hole takes along the parts in it. Those that the user has moved elsewhere since stay
 * there, whatever becomes of the hole.
 */
export function withSlidesLeft(
  steps: readonly FeatureRecord[],
  moved: MovedReferences = {},
  unseen: ReadonlySet<string> = new Set(),
): readonly FeatureRecord[] {
  if (!steps.some((step) => isFaceMotion(step) && step.partIds)) return steps;
  const { standingAt, isTakenAway } = partMotions(steps, moved, unseen);
  const parts = steps.flatMap((step, madeAt) => {
    const present = withPresentCopySeats(withPresentSeat(step, moved[step.id]), moved[step.id]);
    return seatedParts(present).map((part) => ({ part, madeAt }));
  });
  return mapChanged(steps, (step, index) => {
    if (!isFaceMotion(step) || !step.partIds) return step;
    const { partIds, leftSlides = {} } = step;
    const hostId = movedHost(step) ?? "";
    const slides = parts.flatMap(({ part, madeAt }): readonly (readonly [string, Vec3])[] => {
      const { bodyId } = part;
      if (!partIds.includes(bodyId)) return [];
      const standing = standingAt(part, madeAt, index);
      if (!standing.axis || !isTakenAway({ ...standing, hostId }, index)) return [];
      const slide = leftSlides[bodyId] ?? slideOf(bodyId, standing.axis, moved[step.id]);
      return vecLength(slide) > NO_SLIDE ? [[bodyId, slide]] : [];
    });
    const left = Object.fromEntries(slides);
    return sameContent(left, leftSlides) ? step : withLeftSlides(step, left);
  });
}

/** Without what went along the part's axis, as its floor still may do. */
function slideOf(bodyId: string, axis: Vec3, moved: readonly MovedReference[] = []): Vec3 {
  const shift = moved.filter(isMovedBody).find(({ movedBodyId }) => movedBodyId === bodyId)?.placement.t ?? [0, 0, 0];
  return vecAcross(shift, axis);
}

/** While a value is dragged, the same steps come again and again, and the kernel knows a step by its record. */
const known = new WeakMap<FaceMotion, FaceMotion>();

function withLeftSlides(step: FaceMotion, slides: LeftSlides): FaceMotion {
  const former = known.get(step);
  if (former && sameContent(former.leftSlides ?? {}, slides)) return former;
  const { leftSlides: _before, ...rest } = step;
  const changed = { ...rest, ...(Object.keys(slides).length > 0 && { leftSlides: slides }) };
  known.set(step, changed);
  countAsWritten(changed, step);
  return changed;
}
