import { formatCount } from "#foundation/basics/text/count-text.ts";

import { numberText } from "../../analysis/print-finding.ts";

/** "1,234.5". */
export const formatPanelNumber = (value: number, decimals = 1): string =>
  numberText(value, decimals).replace(/\d+/u, (whole) => formatCount(Number(whole)));
