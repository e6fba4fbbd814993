import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import type { EqualUnknowns } from "../equal-unknowns.ts";

const SAME_CHANGE = 1e-6;

interface Told {
  readonly trait: Trait;
  /** What it names, without those that are equal to each other. */
  readonly places: readonly Unknown[];
}

/** Opposite sides of a rectangle are as long as each other in any case: what is said of one counts for both. */
export function toldOnce(traits: readonly Trait[], equals: EqualUnknowns, besideDrawing: ValueOf): readonly Trait[] {
  const slopes = new Float64Array(MOST_TERMS);
  const changeOf = ({ measure }: Trait): number => Math.abs(measure(besideDrawing, slopes));
  /** By the sum of the places, which few others have. */
  const told = new Map<number, Told[]>();
  const placeOf = placeFinder(equals);
  let places: readonly Unknown[] = [];
  let former: readonly Unknown[] = places;
  return traits.filter((trait) => {
    if (trait.kind === "turn" || trait.about === "point") return true;
    // Both traits of a length name the same.
    if (trait.unknowns !== former) {
      const named = trait.unknowns.map(placeOf);
      places = named.filter((place) => named.indexOf(place) === named.lastIndexOf(place));
      former = trait.unknowns;
    }
    const own = { trait, places };
    const sum = places.reduce((total, place) => total + place, 0);
    // The same hole may be asked to stay clear of one slanting side in several directions.
    const isSame = (other: Told): boolean =>
      nameSame(own, other) && Math.abs(changeOf(other.trait) - changeOf(trait)) < SAME_CHANGE;
    if (told.get(sum)?.some(isSame)) return false;
    addToList(told, sum, own);
    return true;
  });
}

const nameSame = (one: Told, other: Told): boolean =>
  one.trait.kind === other.trait.kind &&
  one.trait.about === other.trait.about &&
  one.trait.weight === other.trait.weight &&
  one.places.length === other.places.length &&
  one.places.every((place) => other.places.includes(place));

/** Finds the unknown that stands for all that have its value in any case, constants among them. */
function placeFinder(equals: EqualUnknowns): (unknown: Unknown) => Unknown {
  const constants = new Map<string, Unknown>();
  const known: Unknown[] = [];
  const find = (own: Unknown): Unknown => {
    if (!equals.isFixed(own)) return own;
    const value = equals.valueOf(own).toFixed(5);
    const first = constants.get(value) ?? own;
    constants.set(value, first);
    return first;
  };
  return (unknown) => (known[unknown] ??= find(equals.representative(unknown)));
}
