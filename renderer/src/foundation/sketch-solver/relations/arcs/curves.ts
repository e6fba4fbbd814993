import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Drawing, Shape } from "../../drawing/drawing.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import { placeTrait, stretchTraits, sumTraits, tiltTrait, turnTraits } from "../trait-kinds.ts";

import { bendTraits, isAlmostHalf } from "./arc-bend.ts";
import type { ArcJoints } from "./arc-joints.ts";
import type { Discs } from "./discs.ts";

/**
 * Sizes and bends. Discs, round ends and corners keep their radius. A bent side counts like the straight one between its
 * ends, and keeps its bend.
 */
export function curveTraits(
  drawing: Drawing,
  entity: SketchEntity,
  discs: Discs,
  { jointsAt, isFree, chords }: ArcJoints,
  keepsArcEnds: boolean,
): readonly Trait[] {
  const { geometry, at } = drawing;
  const about = entity.kind === "spline" ? "line" : "radius";
  const spoke = (turn: number, length: number, from: string, to: string | null | undefined): readonly Trait[] => {
    const line = geometry.lineBetween(from, to ?? undefined);
    if (!line) return [];
    return [
      ...(turn > 0 ? turnTraits(turn, line, at) : []),
      ...(length > 0 ? stretchTraits(about, length, line, at) : []),
    ];
  };
  /** What is cut off a disc, or ends on it, leaves the rest of it as large. */
  const discSize = (): readonly Trait[] => {
    const radius = geometry.circle(entity.id)?.radius;
    return radius === undefined ? [] : sumTraits("line", LENGTHS.radius, [[radius, 1]], at(radius));
  };
  switch (entity.kind) {
    case "circle":
      return discSize();
    case "arc": {
      const { center, start, end } = entity;
      const ends = [start, end];
      const isWhole = discs.has(entity.id);
      const isSide = chords.has(entity.id) && !isWhole;
      const isBow = isSide && !isAlmostHalf(geometry, entity);
      const joints = ends.flatMap((id) =>
        jointsAt(center, id).flatMap(({ spoke: radius, line, isOdd }) => {
          // What ends on a disc meets it at another angle.
          if (isOdd && isWhole) return [];
          const weight = isOdd ? TURNS.oddArcJoint : TURNS.arcJoint;
          const [one, other] = id === start ? [line, radius] : [radius, line];
          return tiltTrait("angle", weight, one, other, at);
        }),
      );
      const places = ends.flatMap((id) =>
        !isSide && isFree(id) ? spoke(keepsArcEnds ? TURNS.arcEndBeforeCrossing : TURNS.arcEnd, 0, center, id) : [],
      );
      return [
        ...joints,
        ...places,
        ...(isWhole ? [] : bendTraits(geometry, entity, isSide)),
        ...(isWhole ? discSize() : isBow ? [] : spoke(0, LENGTHS.radius, center, start)),
      ];
    }
    case "ellipse":
    case "ellipticArc":
      return [
        ...spoke(TURNS.side, LENGTHS.radius, entity.center, entity.major),
        ...spoke(0, LENGTHS.radius, entity.center, entity.minor),
      ];
    case "spline": {
      const { points, handles = [] } = entity;
      const ends = [points[0] ?? "", points.at(-1) ?? ""];
      return [
        ...points.slice(1).flatMap((id, i) => spoke(TURNS.spline, LENGTHS.spline, points[i] ?? id, id)),
        ...ends.flatMap((id, i) => spoke(TURNS.spline, LENGTHS.spline, id, handles[i])),
      ];
    }
    case "line":
    case "point":
    case "text":
      return [];
  }
}

/**
 * Arcs of one size, such as the ends of notches or the lobes of a heart, stay of one size. An offset goes
 * along with its outline instead.
 */
export function twinArcTraits(
  { sketch, geometry, at, shapeOf }: Drawing,
  offsets: ReadonlySet<Shape>,
): readonly Trait[] {
  const arcs = sketch.entities.flatMap((entity) => {
    const radius = entity.kind === "arc" ? geometry.circle(entity.id)?.radius : undefined;
    if (entity.kind !== "arc" || radius === undefined || offsets.has(shapeOf(entity.start))) return [];
    return [{ radius, shape: shapeOf(entity.start) }];
  });
  const families = groupAlike(
    arcs,
    (one, other) => one.shape === other.shape && Math.abs(at(one.radius) - at(other.radius)) < SAME_PLACE,
  );
  return families.flatMap((family) =>
    family.slice(1).map(({ radius }, i) => {
      const terms = [
        [radius, 1],
        [family[i]?.radius ?? radius, -1],
      ] as const;
      return placeTrait("alike", PLACES.twins, terms, at(radius), at);
    }),
  );
}
