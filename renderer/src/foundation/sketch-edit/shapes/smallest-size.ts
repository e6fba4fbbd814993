/** Chords, edges and widths below this are slips of the hand, in millimetres; radii and half widths below half of it. */
export const MIN_SKETCH_SIZE = 0.1;
