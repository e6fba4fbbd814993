/*
 * Turns one entity into the weighted traits that hold its size and form, by its kind. Two closures
 * build the common ones: one for the line between two points, the other for the radius alone. Arcs
 * take most of the work: how far they are opened as drawn, and what their ends join, decide which
 * traits they get and how much these weigh. An arc then leaves by one of two ways, held either by
 * its bend or by its radius.
 */
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../../drawing.ts";
import { lengthTraits, stretchTraits, tiltTrait, turnTraits, type Trait } from "../../trait.ts";
import { LENGTHS, SHARES, TURNS } from "../../weights.ts";

import { bulbTraits, depthTraits, isAlmostHalf, isMoreThanHalf, openingTraits, yielding } from "./arc-bend.ts";
import type { ArcJoints } from "./arc-joints.ts";
import type { Heads } from "./ends-on-discs.ts";

/** Sizes and bends. */
export function curveTraits(
  drawing: Drawing,
  entity: SketchEntity,
  { headAt }: Heads,
  { jointsAt, isFree, isSmooth, chords }: ArcJoints,
): readonly Trait[] {
  const { geometry, at } = drawing;
  const about = entity.kind === "spline" ? "line" : "radius";
  // A weight of 0 leaves that trait out, so a caller can hold the length without the direction. A
  // missing end point or line gives an empty list.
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
    if (radius === undefined) return [];
    return lengthTraits("line", LENGTHS.radius, [radius], at(radius), (valueOf, slopes) => {
      slopes[0] = 1;
      return valueOf(radius);
    });
  };
  switch (entity.kind) {
    case "circle":
      return discSize();
    case "arc": {
      const { center, start, end } = entity;
      // Exactly half a turn isn't whole yet: the limit lies 1e-6 radians above it.
      const isWhole = isMoreThanHalf(geometry, entity);
      const isBow = !isWhole && ![start, end].some(isSmooth);
      const bulb = isBow ? bulbTraits(geometry, entity) : [];
      const isHead = isAlmostHalf(geometry, entity);
      const isHalfRing = isBow && isHead;
      const joints = [start, end].flatMap((id) =>
        jointsAt(center, id).flatMap(({ spoke: radius, line, isSquare, isOdd }) => {
          // What ends on a disc meets it at another angle.
          if (isOdd && isWhole) return [];
          // The odd joint goes first, whatever the arc's form. Otherwise a square joint on a bow
          // opened by 180° is a ring's foot, as that is above the 135° of a head, while on one of
          // 90° it has the usual weight.
          const weight = isOdd ? TURNS.oddArcJoint : isSquare && isHalfRing ? TURNS.ringFoot : TURNS.arcJoint;
          // The order is swapped between the ends because yielding makes just a negative change
          // cheaper, so it matters which of the two comes first.
          const [one, other] = id === start ? [line, radius] : [radius, line];
          return yielding(tiltTrait("alignment", weight, one, other, at), SHARES.cornerAtArc);
        }),
      );
      if (chords.has(entity.id) && !isWhole) {
        // One smooth end is enough, however small the opening.
        const isFirm = isHead || [start, end].some(isSmooth);
        const bend = isFirm
          ? openingTraits(LENGTHS.roundEnd, geometry, entity)
          : [...openingTraits(LENGTHS.bow, geometry, entity), ...depthTraits(LENGTHS.bow, geometry, entity, at)];
        // Its ends stay where they are on their discs.
        const seats = [start, end].flatMap((id) => {
          const point = geometry.point(id);
          const rim = point && headAt(point);
          return rim ? turnTraits(TURNS.arcEnd, { a: rim.center, b: point }, at) : [];
        });
        // What gets longer is the neck.
        const size = isHead ? spoke(0, LENGTHS.radius, center, start) : [];
        return [...joints, ...bend, ...bulb, ...seats, ...size];
      }
      const turnOf = (id: string): number => (isFree(id) ? TURNS.arcEnd : 0);
      // The radius is held once: by the spoke to the start, or for a whole arc by the disc's size.
      // That is why the spoke to the end has a length weight of 0.
      return [
        ...joints,
        ...bulb,
        ...spoke(turnOf(start), isWhole ? 0 : LENGTHS.radius, center, start),
        ...spoke(turnOf(end), 0, center, end),
        ...(isWhole ? discSize() : []),
      ];
    }
    case "ellipse":
    case "ellipticArc":
      // The minor axis needs no turn of its own, as it is square to the major one.
      return [
        ...spoke(TURNS.side, LENGTHS.radius, entity.center, entity.major),
        ...spoke(0, LENGTHS.radius, entity.center, entity.minor),
      ];
    case "spline": {
      const { points, handles = [] } = entity;
      const ends = [points[0] ?? "", points.at(-1) ?? ""];
      // Slicing off the first point makes i the index of the one before, so four points give three
      // pieces. The first handle belongs to the first point and the second to the last.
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
