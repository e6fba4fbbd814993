/*
 * Turns the locations of a check result into one batch of coloured lines: a gap line for a
 * measured segment and a cross for a point. Each end is first moved with the body it belongs to,
 * so that the marks stay on bodies that are shown elsewhere. The result is null when there is
 * nothing to draw.
 */
import { transformPoint4, type Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { CheckLocation } from "#store/checks/check-outcome.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";
import type { FlatBatch } from "#view/render/frame.ts";
import { crossAt, gapLines, markSize } from "#view/scene/measured-marks.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

const PASSED = [0.13, 0.77, 0.37, 1];
const NOT_PASSED = [0.94, 0.27, 0.27, 1];
/** These kinds move the bodies themselves, and report the places as they are then. */
const PLACED_KINDS: ReadonlySet<string> = new Set(["motionClearance", "explodePath"]);

type Boxes = readonly Pick<ResultBody, "id" | "min" | "max">[];

/** Lines and crosses where the check measured, which follow bodies that are shown elsewhere. */
export function checkLocationMarkers(
  { kind, state, outcome }: CheckRunResult,
  bodies: Boxes,
  transforms: BodyTransforms | null,
): FlatBatch | null {
  // Moving the places of these kinds again would apply the motion twice.
  const moves = PLACED_KINDS.has(kind) ? null : transforms;
  const ends = (outcome?.locations ?? []).flatMap((location, index, all) =>
    lineEnds(location, all[index + 1], bodies, moves),
  );
  if (ends.length === 0) return null;
  // Each end gives three position numbers and four colour numbers in the same order, so the two
  // arrays stay in step. Any state but "pass" gets the second colour. Without the depth test,
  // bodies do not hide the lines.
  return {
    positions: Float32Array.from(ends.flat()),
    colors: Float32Array.from(ends.flatMap(() => (state === "pass" ? PASSED : NOT_PASSED))),
    mode: "lines",
    depthTest: false,
  };
}

/** A line that was measured between two things is kept with the first; the next location is then the second. */
function lineEnds(
  { bodyIds, segment, point }: CheckLocation,
  next: CheckLocation | undefined,
  bodies: Boxes,
  moves: BodyTransforms | null,
): readonly Vec3[] {
  const size = markSize(bodies.filter(({ id }) => bodyIds.includes(id)));
  const matrices = bodyIds.map((id) => moves?.get(id));
  const [first] = matrices;
  // The second body of this location comes first, then the first body of the next location, then
  // the body itself. For [box] followed by [lid] the far end moves with the lid; for a lone [box]
  // both ends move with the box.
  const farBodyId = bodyIds[1] ?? (next ? next.bodyIds[0] : bodyIds[0]);
  const gap = segment && gapLines(moved(segment[0], first), moved(segment[1], moves?.get(farBodyId ?? "")), size);
  // One point cannot follow two bodies that move differently, so it is moved only if all matrices
  // agree and otherwise stays where it was measured.
  const moveTogether = matrices.every((matrix) => isSameMatrix(matrix, first));
  return [...(gap ?? []), ...(point ? crossAt(moveTogether ? moved(point, first) : point, size) : [])];
}

/**
 * Two missing matrices agree, but a missing one never agrees with a present one, not even with an
 * identity matrix.
 */
const isSameMatrix = (a: Matrix4 | undefined, b: Matrix4 | undefined): boolean =>
  a && b ? a.every((value, index) => Math.abs(value - (b[index] ?? 0)) <= 1e-9) : a === b;

function moved(point: Vec3, matrix: Matrix4 | undefined): Vec3 {
  if (!matrix) return point;
  const { x, y, z } = transformPoint4(matrix, point);
  return [x, y, z];
}
