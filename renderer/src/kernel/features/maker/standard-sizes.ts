import { directionAt } from "#foundation/basics/math/direction.ts";
import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { HEX_NUT_SIZES, SOCKET_SCREW_SIZES } from "#foundation/model/maker/fastener-sizes.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

/** The row of that size; the step fails when the table has none. */
export function requireSize<Row extends { readonly size: string }>(
  table: readonly Row[],
  what: string,
  size: string,
): Row {
  const row = table.find((candidate) => candidate.size === size);
  if (!row) throw new FeatureError(`No ${what} "${size}"`);
  return row;
}

export const requireNut = (size: string) => requireSize(HEX_NUT_SIZES, "ISO 4032 nut", size);
export const requireScrew = (size: string) => requireSize(SOCKET_SCREW_SIZES, "ISO 4762 screw", size);

/** With a corner on the u axis. */
export const hexagonOutline = (acrossFlats: number): readonly Vec2[] =>
  Array.from({ length: 6 }, (_, corner) => scale2(directionAt((corner * Math.PI) / 3), acrossFlats / Math.sqrt(3)));
