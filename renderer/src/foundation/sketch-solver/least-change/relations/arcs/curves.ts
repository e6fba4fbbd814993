import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../../drawing.ts";
import { lengthTraits, stretchTraits, tiltTrait, turnTraits, type Trait } from "../../trait.ts";

import { bendTraits, bulbTraits, isAlmostHalf, isMoreThanHalf, openingTraits, yielding } from "./arc-bend.ts";
import type { ArcJoints } from "./arc-joints.ts";
import type { Heads } from "./ends-on-discs.ts";

const TURN = 4;
const SPOKE_TURN = 2;
/** Of the angle at which an arc meets a line, smoothly or square... */
const JOINT = 12;
/** ...and half a ring its feet: higher ones may cut some of it off. */
const FOOT = 4;
/** Of any other angle between an arc and a line. */
const ODD_JOINT = 1;
/** The share that a corner between them costs, compared with a bulge over the line. */
const CORNER = 0.5;
const RADIUS = 5;
const OPENING = 1.2;
/** Of heads and bays, rounded corners, and other arcs that run on smoothly. */
const FIRM_OPENING = 3;
const SPLINE = 0.5;

/** Sizes and bends. */
export function curveTraits(
  { geometry, at }: Drawing,
  entity: SketchEntity,
  { rimAt }: Heads,
  { jointsAt, isFree, isSmooth, chords }: ArcJoints,
  isPulled: boolean,
): readonly Trait[] {
  const about = entity.kind === "spline" ? "line" : "radius";
  const spoke = (turn: number, length: number, from: string, to: string | null | undefined): readonly Trait[] => {
    const line = geometry.lineBetween(from, to ?? undefined);
    if (!line) return [];
    return [
      ...(turn > 0 ? turnTraits(turn, line, at) : []),
      ...(length > 0 ? stretchTraits(about, length, line, at) : []),
    ];
  };
  switch (entity.kind) {
    case "circle": {
      const radius = geometry.circle(entity.id)?.radius;
      if (radius === undefined) return [];
      return lengthTraits("line", RADIUS, [radius], at(radius), (valueOf, slopes) => {
        slopes[0] = 1;
        return valueOf(radius);
      });
    }
    case "arc": {
      const { center, start, end } = entity;
      const isWhole = isMoreThanHalf(geometry, entity);
      const isBow = !isWhole && ![start, end].some(isSmooth);
      const bulb = isBow ? bulbTraits(geometry, entity) : [];
      const isHead = isAlmostHalf(geometry, entity);
      const isHalfRing = isBow && isHead;
      const joints = [start, end].flatMap((id) =>
        jointsAt(center, id).flatMap(({ spoke: radius, line, isSquare, isOdd }) => {
          // What ends on a disc or is pulled along an arc meets it at another angle.
          if (isOdd && (isWhole || isPulled)) return [];
          const weight = isOdd ? ODD_JOINT : isSquare && isHalfRing ? FOOT : JOINT;
          const [one, other] = id === start ? [line, radius] : [radius, line];
          return yielding(tiltTrait("alignment", weight, one, other, at), CORNER);
        }),
      );
      if (chords.has(entity.id) && !isWhole) {
        const isFirm = isHead || [start, end].some(isSmooth);
        const bend = isFirm ? openingTraits(FIRM_OPENING, geometry, entity) : bendTraits(OPENING, geometry, entity, at);
        // Its ends stay where they are on their discs.
        const seats = [start, end].flatMap((id) => {
          const point = geometry.point(id);
          const rim = point && rimAt(point);
          return rim ? turnTraits(SPOKE_TURN, { a: rim.center, b: point }, at) : [];
        });
        // What gets longer is the neck.
        const size = isHead ? spoke(0, RADIUS, center, start) : [];
        return [...joints, ...bend, ...bulb, ...seats, ...size];
      }
      const turnOf = (id: string): number => (isFree(id) ? SPOKE_TURN : 0);
      return [
        ...joints,
        // Half a ring goes on being one where lines meet it aslant.
        ...(isHalfRing ? openingTraits(OPENING, geometry, entity) : []),
        ...(!isWhole && [start, end].every(isSmooth) ? openingTraits(FIRM_OPENING, geometry, entity) : []),
        ...bulb,
        ...spoke(turnOf(start), RADIUS, center, start),
        ...spoke(turnOf(end), 0, center, end),
      ];
    }
    case "ellipse":
    case "ellipticArc":
      return [...spoke(TURN, RADIUS, entity.center, entity.major), ...spoke(0, RADIUS, entity.center, entity.minor)];
    case "spline": {
      const { points, handles = [] } = entity;
      const ends = [points[0] ?? "", points.at(-1) ?? ""];
      return [
        ...points.slice(1).flatMap((id, i) => spoke(SPLINE, SPLINE, points[i] ?? id, id)),
        ...ends.flatMap((id, i) => spoke(SPLINE, SPLINE, id, handles[i])),
      ];
    }
    case "line":
    case "point":
    case "text":
      return [];
  }
}
