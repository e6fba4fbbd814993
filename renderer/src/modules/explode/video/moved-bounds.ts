/*
 * Finds one box around all bodies in several arrangements, so that a single camera pose can fit
 * every picture.
 */
import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { placeBounds } from "#foundation/model/explode/unit-bounds.ts";

/** Around all bodies in all of these places. */
export const movedBounds = (bodies: readonly ResultBody[], places: readonly BodyTransforms[]): Bounds | null =>
  joinBounds(
    places.flatMap((transforms) =>
      bodies.map(({ id, min, max }) => {
        const matrix = transforms.get(id);
        // A body without a matrix has not moved, so its own box counts as it is; leaving it out
        // could cut it off.
        return matrix ? placeBounds({ min, max }, rigidTransformOf(matrix)) : { min, max };
      }),
    ),
  );
