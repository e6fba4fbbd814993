import { patternPlaces, type GridPlace, type PatternFeature } from "../pattern.ts";

/** A pattern names no more copies of one sketch than this. */
const MOST_NUMBERS = 999;

/** The number in the name of a sketch's copy: its place in the row of all copies, unless the pattern recorded another. */
export const sketchNumber = ({ sketchNumbers }: PatternFeature, place: GridPlace, index: number): number =>
  sketchNumbers?.[place.join()] ?? index + 1;

/** With another count the copies of a grid change their places in the row, but steps go on using the same ones. */
export function withSketchNumbers(edited: PatternFeature, former: PatternFeature): PatternFeature {
  const { sketchNumbers: _, ...pattern } = edited;
  if (!pattern.sketchIds) return edited;
  const places = patternPlaces(pattern.pattern).map((place) => place.join());
  const known = former.sketchNumbers ?? inOrder(former);
  const last = Math.max(0, ...Object.values(known));
  const added = places.filter((place) => known[place] === undefined);
  const numbers = { ...known, ...Object.fromEntries(added.map((place, index) => [place, last + 1 + index])) };
  const isInOrder = places.every((place, index) => numbers[place] === index + 1);
  return isInOrder || last + added.length > MOST_NUMBERS ? pattern : { ...pattern, sketchNumbers: numbers };
}

const inOrder = ({ pattern }: PatternFeature): Readonly<Record<string, number>> =>
  Object.fromEntries(patternPlaces(pattern).map((place, index) => [place.join(), index + 1]));
