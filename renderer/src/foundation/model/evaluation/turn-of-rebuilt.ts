import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { vecAdd, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { stripDuplicateSuffix } from "../references/topology-keys.ts";

import { isSamePlace, turnLeading } from "./body-motion.ts";
import type { ResultBody, ResultFace } from "./result-body.ts";

/** More ways than these, such as those of a gear's teeth, tell nothing. */
const MOST_WAYS = 12;
/** Of 1 for a body that only has other sizes. */
const LEAST_LIKENESS = 0.5;
const CLEARLY_MORE = 0.2;

/** The faces of one name. */
interface NamedFaces {
  /** In which the plane ones look. */
  readonly ways: readonly Vec3[];
  /** From the middle of the body's surface to theirs. */
  readonly offset: Vec3;
}

type Turn = (way: Vec3) => Vec3;

/**
 * How a body was turned that has other faces too now, such as a hinge with more knuckles: so that faces of one name look
 * where they did, and lie on the same side of it. Null where that is uncertain.
 */
export function turnOfRebuilt(before: ResultBody, after: ResultBody): Turn | null {
  const present = facesByName(after);
  const named = Array.from(facesByName(before), ([name, from]) => ({ from, to: present.get(name) }));
  const known = named.flatMap(({ from, to }) => (to ? [{ from, to }] : []));
  const flat = known
    .filter(({ from, to }) => [from, to].every(({ ways }) => ways.length > 0 && ways.length <= MOST_WAYS))
    .toSorted((a, b) => a.to.ways.length - b.to.ways.length);
  const [first] = flat;
  const [way] = first?.from.ways ?? [];
  const beside = flat
    .flatMap(({ from, to }) => from.ways.map((other) => ({ other, to })))
    .find(({ other }) => way && vecLength(vecCross(way, other)) > 0.1);
  if (!first || !way || !beside) return null;

  const likeness = (turn: Turn): number => {
    const whole = sumOf(known, ({ from, to }) => vecLength(from.offset) * vecLength(to.offset));
    return sumOf(known, ({ from, to }) => vecDot(turn(from.offset), to.offset)) / (whole || 1);
  };
  const [best, next] = first.to.ways
    .flatMap((to) => beside.to.ways.map((other) => turnLeading([way, to], [beside.other, other])))
    .filter((turn) => flat.every(({ from, to }) => looksAlike(from.ways.map(turn), to.ways)))
    .map((turn) => ({ turn, likeness: likeness(turn) }))
    .toSorted((a, b) => b.likeness - a.likeness);
  const isClear = best && best.likeness > Math.max(LEAST_LIKENESS, (next?.likeness ?? 0) + CLEARLY_MORE);
  return isClear ? best.turn : null;
}

function facesByName({ faces }: ResultBody): ReadonlyMap<string, NamedFaces> {
  const middle = middleOf(faces);
  const named = groupBy(faces, ({ key }) => stripDuplicateSuffix(key));
  return new Map(
    Array.from(named, ([name, alike]) => [name, { ways: waysOf(alike), offset: vecSub(middleOf(alike), middle) }]),
  );
}

function waysOf(faces: readonly ResultFace[]): readonly Vec3[] {
  const ways: Vec3[] = [];
  for (const { normal } of faces) {
    if (normal && ways.length <= MOST_WAYS && !ways.some((way) => isSamePlace(way, normal))) ways.push(normal);
  }
  return ways;
}

function middleOf(faces: readonly ResultFace[]): Vec3 {
  const area = sumOf(faces, (face) => face.area);
  return vecScale(faces.map((face) => vecScale(face.centroid, face.area)).reduce(vecAdd, [0, 0, 0]), 1 / (area || 1));
}

/** One of them may have lost some. */
const looksAlike = (a: readonly Vec3[], b: readonly Vec3[]): boolean => isAmong(a, b) || isAmong(b, a);

const isAmong = (few: readonly Vec3[], many: readonly Vec3[]): boolean =>
  few.every((way) => many.some((other) => isSamePlace(way, other)));
