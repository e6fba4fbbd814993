import type { BodyEdit } from "../body-edit.ts";

import { putFilletsBack } from "./put-back.ts";
import { roundingAt, type Rounding } from "./rounding-at.ts";
import { isSide } from "./sides-and-fillets.ts";
import { smoothNeighbours } from "./smooth-neighbours.ts";
import { takeFilletsOff } from "./take-off.ts";

const FIXED = "Offset Face failed: this fillet can't be taken off to get another radius";

/**
 * Makes the fillets among the faces anew, with radii that differ by the offset: moved like other round faces, they would
 * stand out of the faces that they round, or leave grooves beside them. Answers the keys of the faces that are left to
 * move, which one that is smooth on a single side can be as well.
 */
export async function resizeFillets(
  edit: BodyEdit,
  keys: readonly string[],
  distance: number,
): Promise<readonly string[]> {
  const faces = keys.map((key) => edit.find(key).index);
  const radii = new Map<string, number>();
  const resized = new Set<number>();
  const following = new Set<number>();
  let isBetweenSides = false;
  for (const index of faces) {
    const fillet = filletAt(edit, index);
    if (!fillet) continue;
    const moved = fillet.sides.filter((side) => faces.includes(side));
    if (moved.length === 0) {
      const radius = fillet.radius + (fillet.convex ? distance : -distance);
      if (radius < 1e-6) continue;
      resized.add(index);
      isBetweenSides ||= fillet.sides.length > 1;
      for (const piece of chainOf(edit, index, fillet)) radii.set(edit.keyAt(piece), radius);
    } else if (moved.length < fillet.sides.length) following.add(index);
  }
  const left = keys.filter((_, position) => !following.has(faces[position] ?? -1));
  if (resized.size === 0) return left;
  const sharp = edit.branch();
  const removed =
    (await takeFilletsOff(sharp, [...resized])) ??
    (isBetweenSides ? await takeFilletsOff(sharp, [...resized], { inTurns: true }) : null);
  if (!removed) {
    if (isBetweenSides) edit.fail(FIXED);
    return left;
  }
  const fillets = removed.fillets.map((fillet) => ({ ...fillet, radius: radii.get(fillet.name.key) ?? fillet.radius }));
  const hasRoom = await sharp.attempt((trial) => {
    putFilletsBack(trial, { ...removed, fillets });
    return true;
  });
  if (!hasRoom) edit.fail("Offset Face failed: there is no room for a fillet of that size; try a smaller one");
  const { volumeOf } = edit.context;
  const growth = volumeOf(sharp.body.shape) - volumeOf(edit.body.shape);
  if (Math.abs(growth) < 1e-9 * volumeOf(edit.body.shape)) edit.fail(FIXED);
  edit.take(sharp.body);
  return left.filter((key) => !radii.has(key));
}

interface Fillet extends Rounding {
  /** The faces that it rounds. */
  readonly sides: readonly number[];
}

function filletAt(edit: BodyEdit, index: number): Fillet | null {
  const rounding = roundingAt(edit, index);
  if (!rounding || isSide(edit, index)) return null;
  const sides = smoothNeighbours(edit, index).filter((other) => isSide(edit, other));
  return sides.length > 0 ? { ...rounding, sides } : null;
}

/** A fillet that runs on round a corner has one radius all along. */
function chainOf(edit: BodyEdit, start: number, { radius, convex }: Rounding): ReadonlySet<number> {
  const isAlike = (index: number): boolean => {
    const other = filletAt(edit, index);
    return !!other && other.convex === convex && Math.abs(other.radius - radius) < 1e-6;
  };
  /** Some systems write the piece round a tight corner as a free-form face. Where three fillets meet, there is no side. */
  const isTurn = (index: number): boolean => {
    if (edit.faceAt(index).geom.surface !== "other") return false;
    const beside = smoothNeighbours(edit, index);
    return beside.some((other) => isSide(edit, other)) && beside.filter(isAlike).length === 2;
  };
  const chain = new Set([start]);
  for (const index of chain) {
    for (const next of smoothNeighbours(edit, index)) if (isAlike(next) || isTurn(next)) chain.add(next);
  }
  return chain;
}
