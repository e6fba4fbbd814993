/**
 * What changes cost, the dearest first: where not all can stay, the cheaper ones give way. They are weighed against each
 * other also from one list to the next: a level side of 50 mm that ends 5 mm higher has turned by 0.1 and costs 160, but one
 * that gets 5 mm longer costs 0.1. So sides get longer rather than lean. What two relations say of the same sides adds up.
 * Change a weight only against many sketches: the solver's tests have some hundreds.
 */

/** Of directions and angles, by one radian. */
export const TURNS = {
  /** Level and upright sides. */
  levelSide: 1600,
  /** Both sides of a wall, which run along each other. */
  wall: 160,
  /** From the middle of a disc or of a circular pattern to a hole: copies would leave a plate that this one stays in. */
  holeInDisc: 40,
  /** An arc and a side that it meets smoothly or square, or two arcs that meet in a tip. */
  arcJoint: 18,
  /** An arc that swells beyond half a turn, and would run through the sides that it ends on. */
  bulb: 10,
  /** Slanting sides, and all ways along which distances are measured. */
  side: 4,
  /** The ends of walls that lie across from each other: where corners turn, they give way rather than the walls. */
  wallEnd: 2,
  /** An arc and a side that it meets at any other angle. */
  oddArcJoint: 1,
} as const;

/** Of lengths: half as long costs 0.5 times the weight, a quarter 1 times, and twice as long 0.7 times (`prices.ts`). */
export const LENGTHS = {
  /** The radii of circles and arcs, and so the width of slots. */
  radius: 5,
  /** The widths and heights of outlines, and how far the bore of a turned part is from its axis. */
  outline: 3,
  /** Sides. */
  side: 1,
  /** From the end of a side, straight on to the next one. */
  gap: 1,
  /** The same to a slanting side, which is met from two directions. */
  gapAslant: 0.4,
  /** Between ends on a disc. */
  opening: 0.35,
} as const;

/**
 * Of places and distances, each by another size, as 1 mm is much for a wall and little for a plate: what changes by as much
 * as that costs the weight.
 */
export const PLACES = {
  // By the size of the sketch
  /** Where a shape was begun, and its middle. */
  start: 1,
  /** All other corners. */
  corner: 0.02,

  // By the width or height of an outline
  /** Sides that are in line with each other, also of different windows. */
  inLine: 100,
  /** Corners of an outline that are level with each other. */
  levelCorners: 12,
  /** What is symmetric about an axis of the sketch. */
  symmetry: 4,
  /** From what lies in an outline, or stands on it, to the nearest corner of that. */
  nearCorner: 4,
  /** Corners on the sketch's own axes. */
  onOrigin: 3,
  /** What is symmetric in itself. */
  mirrored: 2,

  // By their own length, radius or width
  /** Arcs of one size in an outline. */
  twins: 30,
  /** Windows and pockets of one width or height. */
  twinWindows: 20,
  /** Sides that repeat, as in stairs, teeth and fins. */
  equalSides: 4,

  // By how far out they lie in their disc
  /** Holes that are as far out as each other, and both sides of a handle. */
  equalReaches: 8,
  /** Holes, and by the radius of the disc also flats and the sides of handles. */
  reach: 2,

  // By the radius
  /** Arcs that were drawn about one centre, or nearly so. */
  oneCentre: 40,

  // By the thickness or distance itself
  /** That walls of a band are as thick as each other. */
  equalWalls: 25,
  /** The same of opposite walls, and around a window that gets another size itself. */
  equalRims: 5,
  /** The thickness of walls. */
  wall: 3,
  /** The same where a window has only this one: it would rather stay beside level and upright sides. */
  wallBesideWindow: 1,
  /** From one hole or window to the next: those that are about equal. */
  equalSteps: 20,
  /** The same from an outline to what lies in it. */
  equalMargins: 6,
  /** From a shape to what stands around it. */
  room: 1,
} as const;

/** Of what is left of a distance: the less, the more each further bit costs. Between outlines, times what that costs itself. */
export const ROOM = {
  /** Between outlines, once little is left. */
  littleLeft: 3,
  /** The same once less than half is left. */
  halfLeft: 1.5,
  /** From an arc to the next side of its outline. */
  beyondArc: 2,
} as const;

/** These cost so many times what they do elsewhere. */
export const SHARES = {
  /** The distance from a window to a side that is close to it. */
  thinWall: 6,
  /** The distance from one thing in an outline to the next: they rather move apart than all to one side. */
  neighbour: 0.85,
  /** All of a shape that others go along with: it doesn't bend for them. */
  base: 4,
  /** All of a window or a slot: it moves rather than change its size. */
  window: 2,
  /** What a disc leaves of a handle: long ones stay where they end, and short ones go along with the rim. */
  handle: 0.45,
  /** As earlier changes have left it, of all that they have moved: the rest would rather go back to how it was drawn. */
  shown: 0.45,
  /** Belts from one disc to another: they go where these are. */
  belt: 0.005,
} as const;
