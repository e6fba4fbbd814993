/*
 * Compares the centre of a step with the offset of its principal plane, along the axis across that
 * plane, and returns a note with the plane to set if they differ.
 */
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isPrincipalPlane } from "#foundation/model/references/plane-refs.ts";

const ACROSS = {
  XY: { axis: "Z", index: 2 },
  XZ: { axis: "Y", index: 1 },
  YZ: { axis: "X", index: 0 },
} as const;

/** Says when a step doesn't stand at the height that its centre names, but on its plane. */
export function offPlaneNotes({ plane, center }: FeatureRecord): { readonly notes?: readonly string[] } {
  if (!isVec3(center) || !isRecord(plane) || !isPrincipalPlane(plane.plane) || !isFiniteNumber(plane.offset)) return {};
  const { axis, index } = ACROSS[plane.plane];
  // On XY with offset 5, a centre of [0, 0, 8] gives 8, and the note proposes offset 8.
  const height = center[index];
  // Differences below a thousandth count as rounding.
  if (Math.abs(height - plane.offset) < 1e-3) return {};
  const wanted = JSON.stringify({ kind: "plane", plane: plane.plane, offset: height });
  return {
    notes: [
      `It stands on its plane, at ${axis} = ${plane.offset}: "center" only says where on that. For ${axis} = ${height} set "plane" to ${wanted}.`,
    ],
  };
}
