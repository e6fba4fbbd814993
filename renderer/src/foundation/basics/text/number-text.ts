/** A number in a message or a label: at most three decimals, and no zeros at its end. */
export const roundTo3Text = (value: number): string => String(Number(value.toFixed(3)));
