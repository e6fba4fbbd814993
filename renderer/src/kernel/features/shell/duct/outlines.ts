import {
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { DuctSide, SidePlace } from "./duct.ts";

/** How the walls of a duct lie about it. */
export interface Offset {
  /** Of the sides, outwards, in millimetres. */
  readonly distance: number;
  /** The planes of the ends after they have moved as well. */
  readonly ends: readonly [SidePlace, SidePlace];
}

/** Sides after they have moved, without those that were swallowed. */
export interface MovedSides {
  readonly sides: readonly DuctSide[];
  /** Section after section, from end to end, the points of each side. */
  readonly sections: readonly (readonly (readonly Vec3[])[])[];
}

/** How many sections there are, and points of each side in a section. */
type Density = readonly [sections: number, points: number];

const COARSE = 17;
const FINEST = 65;
/** Of a side that goes all round, and may have the waves of many. */
const FINEST_ALL_ROUND = 513;
/** In millimetres: a side that is narrower has been swallowed. */
const NARROWEST = 1e-3;

const evenly = (count: number): readonly number[] => Array.from({ length: count }, (_, index) => index / (count - 1));

/** Null where sides don't meet any more, or a side would end on its way, or winds too much. */
export function moveSides(
  sides: readonly DuctSide[],
  offset: Offset,
  density: Density = [COARSE, COARSE],
): MovedSides | null {
  const [sectionCount, pointCount] = density;
  const sections = evenly(sectionCount).map((share) => sectionAt(sides, offset, share, pointCount));
  const whole = sections.flatMap((pieces) => (pieces ? [pieces.flatMap((points) => (points ? [points] : []))] : []));
  if (whole.length < sections.length) return null;
  if (whole.every((pieces) => pieces.length === sides.length)) {
    const around = whole.flat();
    const along = sides.flatMap((_, side) =>
      evenly(pointCount).map((_share, at) => whole.flatMap((pieces) => pieces[side]?.slice(at, at + 1) ?? [])),
    );
    const finer: Density = [
      along.some(strays) ? 2 * sectionCount - 1 : sectionCount,
      around.some(strays) ? 2 * pointCount - 1 : pointCount,
    ];
    if (finer[0] === sectionCount && finer[1] === pointCount) return { sides, sections: whole };
    const mostPoints = sides.length > 1 ? FINEST : FINEST_ALL_ROUND;
    return finer[0] > FINEST || finer[1] > mostPoints ? null : moveSides(sides, offset, finer);
  }
  const kept = sides.filter((_, index) => sections.some((pieces) => pieces?.[index]));
  return kept.length < sides.length && kept.length > 1 ? moveSides(kept, offset, density) : null;
}

/** In millimetres; a curve through all points is sixteen times as near as one through every other. */
const STRAYING = 16 * 0.001;

/** Whether a smooth curve through the points may miss what lies between them. */
const strays = (points: readonly Vec3[]): boolean =>
  points.some((point, index) => {
    const [a, b, c, d] = [-3, -1, 1, 3].map((step) => points[index + step]);
    if (!a || !b || !c || !d) return false;
    const drawn = vecSub(vecScale(vecAdd(b, c), 9 / 16), vecScale(vecAdd(a, d), 1 / 16));
    return vecDistance(drawn, point) > STRAYING;
  });

/** For each side its points at that share of the way, or null when it was swallowed there. */
export function sectionAt(
  sides: readonly DuctSide[],
  offset: Offset,
  share: number,
  pointCount: number,
): readonly (readonly Vec3[] | null)[] | null {
  const corners = sides.flatMap((side, index) => cornerOf(sides.at(index - 1) ?? side, side, offset, share) ?? []);
  if (corners.length < sides.length) return null;
  return sides.map((side, index) => {
    const [from, to] = [corners[index], corners[(index + 1) % corners.length]];
    if (!from || !to) return null;
    const width = to.before - from.after;
    const points = evenly(pointCount).map((at) => movedPlace(side, from.after + at * width, offset, share));
    const [start, end] = [side.at(from.after, share).point, side.at(to.before, share).point];
    const along = vecDot(vecSub(to.point, from.point), vecSub(end, start));
    // A side that goes all round ends where it starts.
    const isSwallowed = sides.length > 1 && along <= NARROWEST * vecDistance(start, end);
    if (width <= 0 || isSwallowed) return null;
    return [from.point, ...points.slice(1, -1), to.point];
  });
}

const ROUNDS = 30;
/** In millimetres. */
const PRECISION = 1e-10;

const heightOver = ({ point, normal }: SidePlace, place: Vec3): number => vecDot(vecSub(place, point), normal);

/** Where the side has moved to. */
function movedPlace(side: DuctSide, round: number, { distance, ends: [start, end] }: Offset, share: number): Vec3 {
  const placeAt = (along: number): Vec3 => {
    const { point, normal } = side.at(round, along);
    return vecAdd(point, vecScale(normal, distance));
  };
  /** Zero on a plane that turns from that of the start to that of the end. */
  const gapAt = (place: Vec3) => share * heightOver(end, place) - (1 - share) * heightOver(start, place);
  let [along, other] = [share, share + 0.01];
  let [place, gap, otherGap] = [placeAt(along), gapAt(placeAt(along)), gapAt(placeAt(other))];
  for (let tries = 0; tries < ROUNDS && Math.abs(gap) > PRECISION && gap !== otherGap; tries++) {
    const next = along - (gap * (along - other)) / (gap - otherGap);
    [other, otherGap, along] = [along, gap, next];
    place = placeAt(along);
    gap = gapAt(place);
  }
  return place;
}

interface Corner {
  readonly point: Vec3;
  /** The shares of the way round at which the side before it ends, and the one after it begins. */
  readonly before: number;
  readonly after: number;
}

const STEP = 1e-4;
/** The square of the sine of the angle below which sides pass into each other. */
const SMOOTH = 1e-10;
/** In millimetres. Some corners never come as near as PRECISION. */
const SAME_PLACE = 1e-6;

/** Where two neighbours meet after they have moved; null when they don't. */
function cornerOf(previous: DuctSide, next: DuctSide, offset: Offset, share: number): Corner | null {
  const speedAt = (side: DuctSide, round: number): Vec3 => {
    const [back, on] = [-STEP, STEP].map((step) => movedPlace(side, round + step, offset, share));
    return back && on ? vecScale(vecSub(on, back), 0.5 / STEP) : [0, 0, 0];
  };
  let [before, after] = [1, 0];
  for (let tries = 0; tries < ROUNDS; tries++) {
    const [end, start] = [movedPlace(previous, before, offset, share), movedPlace(next, after, offset, share)];
    const gap = vecSub(start, end);
    const [arriving, leaving] = [speedAt(previous, before), speedAt(next, after)];
    const [square, mixed, otherSquare] = [
      vecDot(arriving, arriving),
      vecDot(arriving, leaving),
      vecDot(leaving, leaving),
    ];
    const spread = square * otherSquare - mixed ** 2;
    const isSmooth = spread < SMOOTH * square * otherSquare;
    if (isSmooth || vecLength(gap) < PRECISION) return { point: vecMidpoint(end, start), before, after };
    const [along, across] = [vecDot(gap, arriving), vecDot(gap, leaving)];
    before += (along * otherSquare - across * mixed) / spread;
    after += (along * mixed - across * square) / spread;
    // Beyond that the surfaces have nothing to do with the sides.
    if (before > 2 || after < -1) return null;
  }
  const [end, start] = [movedPlace(previous, before, offset, share), movedPlace(next, after, offset, share)];
  return vecDistance(end, start) < SAME_PLACE ? { point: vecMidpoint(end, start), before, after } : null;
}
