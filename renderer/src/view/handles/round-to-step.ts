/** The nearest multiple of a step, without the noise that the multiplication leaves in the last digits. */
export const roundToStep = (value: number, step: number): number =>
  Number((Math.round(value / step) * step).toFixed(9));

/** For a length that was dragged and snapped to nothing. */
export const roundFreeLength = (length: number): number => roundToStep(length, 0.1);
