import { groupThousands } from "#foundation/basics/text/count-text.ts";

import { numberText } from "../../analysis/print-finding.ts";

/** "1,234.5". */
export const formatPanelNumber = (value: number, decimals = 1): string => groupThousands(numberText(value, decimals));
