/** The gaps that printed parts commonly need to fit, in millimetres. */
export const CLEARANCE_STEPS: readonly number[] = [0.1, 0.2, 0.3, 0.4];
