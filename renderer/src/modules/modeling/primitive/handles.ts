/*
 * Turns a primitive draft into the controls that resize it in the view: arrows for the main sizes
 * and a chip for a second radius. Positions are worked out in the frame of the plane the draft
 * stands on and lifted along its normal, which is reversed for a flipped draft. Each control holds
 * its current value and an `apply` that returns a changed draft, so no state is kept here.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecAdd, vecNegate, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { PrimitiveSize } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import { baseFrame } from "#store/tools/draft-on-plane.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import type { PrimitiveDraft } from "./draft.ts";
import { primitiveSizeLabel } from "./sizes.ts";

type PrimitiveHandle = DraftHandle<PrimitiveDraft>;

function sizeValue({ shape, sizes }: PrimitiveDraft, size: PrimitiveSize, prefix: string) {
  // A cone may end in a point, so its top radius can go down to 0; other sizes stop at
  // MIN_FEATURE_SIZE.
  const least = shape === "cone" && size === "radius2" ? 0 : MIN_FEATURE_SIZE;
  return {
    id: size,
    label: primitiveSizeLabel(shape, size),
    prefix,
    unit: "mm",
    value: sizes[size],
    // Spreads the sizes of the draft passed in, not those the handle was made from, so a size
    // changed in between is kept.
    apply: (draft: PrimitiveDraft, value: number) =>
      withFields(draft, { sizes: { ...draft.sizes, [size]: Math.max(least, roundTo(value, 6)) } }),
  } as const;
}

/** The first one takes what is typed. */
export function primitiveHandles(draft: PrimitiveDraft, evaluation: EvaluationResult): readonly PrimitiveHandle[] {
  const frame = baseFrame(evaluation, draft);
  // Without a frame there is nowhere to put the controls, so none are offered.
  if (!frame) return [];
  const { u, v } = frame;
  const up = draft.flip ? vecNegate(frame.normal) : frame.normal;
  // `z` counts from the plane towards the side the shape stands on, so flipped shapes need no
  // cases of their own.
  const at = (x: number, y: number, z: number): Vec3 => vecAdd(planePoint(frame, x, y), vecScale(up, z));
  const arrow = (size: PrimitiveSize, prefix: string, base: Vec3, dir: Vec3): PrimitiveHandle => ({
    ...sizeValue(draft, size, prefix),
    kind: "linear",
    base,
    dir,
    length: HANDLE_REACH,
  });
  const secondRadius = (prefix: string, place: Vec3): PrimitiveHandle => ({
    ...sizeValue(draft, "radius2", prefix),
    kind: "chip",
    at: place,
  });
  const { width, depth, height, radius, radius2 } = draft.sizes;
  const heightArrow = arrow("height", "H", at(0, 0, height), up);
  switch (draft.shape) {
    case "box":
      return [
        heightArrow,
        arrow("width", "W", at(width / 2, 0, height / 2), u),
        arrow("depth", "D", at(0, depth / 2, height / 2), v),
      ];
    case "cylinder":
      return [heightArrow, arrow("radius", "R", at(radius, 0, height / 2), u)];
    case "sphere":
      return [arrow("radius", "R", at(radius, 0, radius), u)];
    // The chip stays at least 6 mm from the axis, so a top radius of 0 does not put it on the
    // height arrow.
    case "cone":
      return [
        heightArrow,
        arrow("radius", "R", at(radius, 0, 0), u),
        secondRadius("R", at(Math.max(radius2, 2) + 4, 0, height)),
      ];
    // The tube rests on the plane. With radius 10 and radius2 2.5 the arrow starts 12.5 out and
    // 2.5 up, and the chip sits at 8, 3 above the tube.
    case "torus":
      return [
        arrow("radius", "R", at(radius + radius2, 0, radius2), u),
        secondRadius("r", at(0, radius, 2 * radius2 + 3)),
      ];
  }
}
