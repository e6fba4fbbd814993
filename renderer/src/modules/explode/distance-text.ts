import { roundTo } from "#foundation/basics/math/round-to.ts";
import { formatLength, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

/** Of a step; a tenth of a millimetre is enough for those. */
export const distanceText = (distance: number, unit: DisplayUnit): string =>
  formatLength(unit === "mm" ? roundTo(distance, 1) : distance, unit);
