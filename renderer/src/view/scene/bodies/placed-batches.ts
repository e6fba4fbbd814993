import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

/** Batches with the box that each one fills; both lists have the same length. */
export interface PlacedBatches<Batch> {
  readonly batches: readonly Batch[];
  readonly boxes: readonly Bounds[];
}

export interface Placed<Batch> {
  readonly batch: Batch;
  readonly box: Bounds;
}

export const placedBatches = <Batch>(list: readonly Placed<Batch>[]): PlacedBatches<Batch> => ({
  batches: list.map(({ batch }) => batch),
  boxes: list.map(({ box }) => box),
});

/** How far lines may reach out of their box, as a fraction of the view. */
const SLACK = 1.05;

/**
 * What may show in the picture. As long as that is everything, the answer is always the same list; what lies outside
 * costs the graphics card as much as what doesn't.
 */
export function batchesInView<Batch>(
  { batches, boxes }: PlacedBatches<Batch>,
  viewProjection: Matrix4,
): readonly Batch[] {
  const isInView = (box: Bounds | undefined): boolean =>
    box !== undefined &&
    isBeforeSide(viewProjection, box, 0, 1) &&
    isBeforeSide(viewProjection, box, 0, -1) &&
    isBeforeSide(viewProjection, box, 1, 1) &&
    isBeforeSide(viewProjection, box, 1, -1);
  return boxes.every(isInView) ? batches : batches.filter((_, index) => isInView(boxes[index]));
}

/** Whether a part of the box lies on the inner side of one of the view's four sides: the left, right, bottom or top. */
function isBeforeSide(m: Matrix4, { min, max }: Bounds, row: 0 | 1, sign: 1 | -1): boolean {
  const x = SLACK * (m[3] ?? 0) + sign * (m[row] ?? 0);
  const y = SLACK * (m[7] ?? 0) + sign * (m[4 + row] ?? 0);
  const z = SLACK * (m[11] ?? 0) + sign * (m[8 + row] ?? 0);
  const rest = SLACK * (m[15] ?? 0) + sign * (m[12 + row] ?? 0);
  // The corner that lies furthest inwards.
  return x * (x > 0 ? max[0] : min[0]) + y * (y > 0 ? max[1] : min[1]) + z * (z > 0 ? max[2] : min[2]) + rest >= 0;
}
