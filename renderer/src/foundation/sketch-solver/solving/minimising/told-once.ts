import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { MOST_TERMS } from "../../drawing/measures.ts";
import { changeOf } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import type { EqualUnknowns } from "../equal-unknowns.ts";

import type { Dependent } from "./dependence.ts";

const SAME_CHANGE = 1e-6;
/** More than the unknowns of a drawing add up to. */
const SPREAD = 1e6;

/**
 * Opposite sides of a rectangle are as long as each other in any case: what is said of one counts for both. What is said of
 * others and only comes to the same, as the distance to a wall from both of its ends, is put together.
 */
export function toldOnce(
  traits: readonly Dependent<Trait>[],
  equals: EqualUnknowns,
  besideDrawing: ValueOf,
): readonly Dependent<Trait>[] {
  const slopes = new Float64Array(MOST_TERMS);
  const placeOf = placeFinder(equals);
  const kept: Dependent<Trait>[] = [];
  /** Their places in that list, by a sum that few others have. */
  const told = new Map<number, number[]>();
  for (const trait of traits) {
    const { part, unknowns } = trait;
    if (part.about === "point") {
      kept.push(trait);
      continue;
    }
    let sum = Math.round(Math.abs(changeOf(part, part.measure(besideDrawing, slopes))) / SAME_CHANGE) * SPREAD;
    for (const unknown of unknowns) sum += unknown;
    const index = told.get(sum)?.find((each) => comeToTheSame(kept[each], trait)) ?? kept.length;
    const other = kept[index];
    if (!other) {
      addToList(told, sum, index);
      kept.push(trait);
    } else if (!sayTheSame(part, other.part)) {
      kept[index] = { ...other, part: { ...other.part, weight: other.part.weight + part.weight } };
    }
  }
  return kept;

  function sayTheSame(one: Trait, other: Trait): boolean {
    if (one.kind === "turn" || one.weight !== other.weight) return false;
    const [places, others] = [one, other].map(placesIn);
    return places?.length === others?.length && places?.every((place) => others?.includes(place)) === true;
  }

  /** All that it names but for what is equal to each other. */
  function placesIn({ unknowns }: Trait): readonly Unknown[] {
    const named = unknowns.map(placeOf);
    return named.filter((place) => named.indexOf(place) === named.lastIndexOf(place));
  }
}

const comeToTheSame = (one: Dependent<Trait> | undefined, other: Dependent<Trait>): boolean =>
  one !== undefined &&
  one.part.kind === other.part.kind &&
  one.part.about === other.part.about &&
  one.unknowns.length === other.unknowns.length &&
  one.unknowns.every((unknown) => other.unknowns.includes(unknown));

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
