import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** A distance along an axis in an outline. */
export interface Room {
  readonly kind: keyof typeof WEIGHTS;
  readonly axis: Axis;
  readonly base: Outline;
  readonly length: number;
  readonly terms: readonly Term[];
  /** Only what has the same is alike: a square window is no twin of a triangular one, nor a straight wall of a slanting one. */
  readonly form: number;
}

/** The share of an outline's width by which distances in it may differ that are meant as equal: by hand they hardly ever are. */
const ABOUT_EQUAL = 0.07;

const WEIGHTS = {
  /** From the outline to what lies in it. */
  wall: PLACES.equalMargins,
  /** From one to the next. */
  step: PLACES.equalSteps,
  /** Of windows and pockets. */
  width: PLACES.twinWindows,
} as const;

/** Distances that are about equal go on being so, the firmer the more they are: what lies midway, mirrored or in even steps. */
export function equalRoomTraits(rooms: readonly Room[], { at, near }: Drawing): readonly Trait[] {
  const areBeside = (one: Room, other: Room): boolean =>
    (["kind", "axis", "base", "form"] as const).every((part) => one[part] === other[part]);
  return groupAlike(rooms, areBeside).flatMap((family) => {
    const inOrder = family.toSorted((one, other) => one.length - other.length);
    return inOrder.flatMap((room, i) => {
      // Each is held to the next shorter one, and the shortest to the longest, so that none hangs on a single other.
      const former = inOrder.at(i - 1) ?? room;
      const likeness = 1 - Math.abs(room.length - former.length) / (ABOUT_EQUAL * widthOf(room.base, room.axis));
      const terms = joinTerms([...room.terms, ...former.terms.map(([place, factor]): Term => [place, -factor])]);
      if (likeness <= 0 || terms.length === 0 || terms.length > MOST_TERMS) return [];
      return placeTrait("alike", WEIGHTS[room.kind] * likeness, terms, Math.max(room.length, near), at);
    });
  });
}
