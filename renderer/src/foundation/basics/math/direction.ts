import type { Vec2 } from "./vec2.ts";

// JavaScript engines, and versions of one engine, differ in the last bit of Math.sin, Math.cos and Math.atan2, and a
// last bit can decide which of two regions comes first. These series use only operations that every engine rounds
// alike, so a document gives the same geometry everywhere; they are also faster.

const QUARTER_TURN = Math.PI / 2;
/** A quarter turn in three parts: whole multiples of the first two are exact. */
const QUARTER_TURN_HEAD = 1.5707963267341256;
const QUARTER_TURN_MIDDLE = 6.077100506303966e-11;
const QUARTER_TURN_TAIL = 2.0222662487959506e-21;
/** So many quarters of such parts are exact. */
const MOST_QUARTERS = 2 ** 20;

/** The unit vector at an angle in radians from the x axis: [cosine, sine]. */
export function directionAt(angle: number): Vec2 {
  const quarters = Math.round(angle / QUARTER_TURN);
  // Otherwise far more than an eighth of a turn could be left, and no unit vector come out.
  if (Math.abs(quarters) > MOST_QUARTERS) return directionAt(angle % (4 * QUARTER_TURN));
  const rest = angle - quarters * QUARTER_TURN_HEAD - quarters * QUARTER_TURN_MIDDLE - quarters * QUARTER_TURN_TAIL;
  const cos = cosNearZero(rest);
  const sin = sinNearZero(rest);
  switch (quarters & 3) {
    case 0:
      return [cos, sin];
    case 1:
      return [-sin, cos];
    case 2:
      return [-cos, -sin];
    default:
      return [sin, -cos];
  }
}

/** The Taylor series: within an eighth of a turn the terms left out are below the last bit. */
function sinNearZero(x: number): number {
  const z = x * x;
  const tail =
    1 / 362_880 +
    z * (-1 / 39_916_800 + z * (1 / 6_227_020_800 + z * (-1 / 1_307_674_368_000 + z / 355_687_428_096_000)));
  return x + x * z * (-1 / 6 + z * (1 / 120 + z * (-1 / 5040 + z * tail)));
}

function cosNearZero(x: number): number {
  const z = x * x;
  const tail = 1 / 3_628_800 + z * (-1 / 479_001_600 + z * (1 / 87_178_291_200 - z / 20_922_789_888_000));
  const rest = z * z * (1 / 24 + z * (-1 / 720 + z * (1 / 40_320 - z * tail)));
  const half = z / 2;
  const rounded = 1 - half;
  return rounded + (1 - rounded - half + rest);
}

/** The angles whose tangents are 0, ¼, ½, ¾ and 1. */
const ANGLES_BY_SLOPE = [0, 0.24497866312686414, 0.4636476090008061, 0.6435011087932844, Math.PI / 4] as const;

/** The angle of a vector from the x axis, in [−π, π]; 0 for a zero vector. */
export function angleOf(vector: Vec2): number {
  const x = vector[0];
  const y = vector[1];
  const width = Math.abs(x);
  const height = Math.abs(y);
  const run = Math.max(width, height);
  const rise = Math.min(width, height);
  if (run === 0) return 0;
  const quarters = Math.round((4 * rise) / run);
  const slope = quarters / 4;
  const flat = (ANGLES_BY_SLOPE[quarters] ?? 0) + arctanNearZero((rise - slope * run) / (run + slope * rise));
  const upright = width < height ? QUARTER_TURN - flat : flat;
  const angle = x < 0 ? Math.PI - upright : upright;
  return y < 0 ? -angle : angle;
}

function arctanNearZero(x: number): number {
  const z = x * x;
  const tail = 1 / 9 + z * (-1 / 11 + z * (1 / 13 + z * (-1 / 15 + z / 17)));
  return x + x * z * (-1 / 3 + z * (1 / 5 + z * (-1 / 7 + z * tail)));
}

/** Turned counter-clockwise by an angle in radians. */
export function rotate2(a: Vec2, angle: number): Vec2 {
  const turned = directionAt(angle);
  return [a[0] * turned[0] - a[1] * turned[1], a[0] * turned[1] + a[1] * turned[0]];
}
