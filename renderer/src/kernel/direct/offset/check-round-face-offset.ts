/*
 * Refuses an offset that uses up a cylinder's radius, within 1e-6 mm: a hole of radius 3 moved by
 * 2.9999995 already counts as closed.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import type { BodyEdit } from "../body-edit.ts";

export function checkRoundFaceOffset(edit: BodyEdit, index: number, distance: number): void {
  const { id } = edit.faceAt(index).geom;
  if (id.type !== "cylinder" || (id.convex ? -distance : distance) < id.radius - 1e-6) return;
  const effect = id.convex ? "removes the whole round face" : "closes the hole";
  edit.fail(`Offset of ${formatMm(distance)} mm ${effect} (radius ${formatMm(id.radius)} mm)`);
}
