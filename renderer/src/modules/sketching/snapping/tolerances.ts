import type { PointerType } from "#view/input/pointer-event.ts";

// In pixels of the screen, so that snapping and hitting feel the same at every zoom.

/** Points of the sketch, its origin, and points of bodies. */
export const SKETCH_POINT_SNAP_PX = 10;
export const SKETCH_MIDPOINT_SNAP_PX = 8;
/** Curves, and edges behind the plane. */
export const SKETCH_CURVE_SNAP_PX = 6;
/** To come level with a point, or plumb. */
export const SKETCH_ALIGN_SNAP_PX = 6;
/** So near the anchor a direction means nothing. */
export const GUIDE_DEAD_ZONE_PX = 4;
export const POINT_HIT_PX = 8;
export const CURVE_HIT_PX = 6;

/** Within this a direction counts as horizontal, vertical, parallel or perpendicular. */
export const SKETCH_GUIDE_ANGLE_DEG = 3;

/** How much less exactly than a mouse a pointer hits. */
export const sketchHitScale = (pointer: PointerType): number => ({ mouse: 1, pen: 1.5, touch: 2 })[pointer];

/** A pen sees where it places a point; a finger hides the place. */
export const sketchSnapScale = (pointer: PointerType): number => (pointer === "touch" ? 2 : 1);
