/** In milliseconds. Timers that are set to more fire at once. */
export const LONGEST_TIMER_MS = 2 ** 31 - 1;
