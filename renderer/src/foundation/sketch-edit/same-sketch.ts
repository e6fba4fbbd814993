import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** Whether both would be stored as the same text. */
export const sameSketch = (a: Sketch, b: Sketch): boolean => a === b || JSON.stringify(a) === JSON.stringify(b);
