import { roundTo } from "../math/round-to.ts";

import { formatLength, type DisplayUnit } from "./display-units.ts";

/** How far something has been dragged; a tenth of a millimetre is enough for that. */
export const distanceText = (distance: number, unit: DisplayUnit): string =>
  formatLength(unit === "mm" ? roundTo(distance, 1) : distance, unit);
