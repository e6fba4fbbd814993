import { cross2, dist2, dot2, length2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverCircle, SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
import { AXES, type Drawing, type Shape } from "../drawing.ts";
import { widthOf, type Layout } from "../layout.ts";
import { lineDistance, placeTrait, type Trait } from "../trait.ts";

const THICKNESS = 40;

/** One side alone runs along many others by chance. */
const FEWEST_SIDES = 2;
/** The share of the inner outline's width and height above which a wall is a plate with an opening. */
const THICK = 0.6;
/** Millimetres. */
const SAME_DISTANCE = 0.02;
/** The sine of the angle between lines that count as parallel. */
const PARALLEL = 0.002;

/** Between two sides that run along each other. */
interface Wall {
  readonly thickness: number;
  /** So many times as thick as it was drawn. */
  readonly traits: (times: number) => readonly Trait[];
}

/** Between an outline and another at the same distance all along, as offsets are: in it, or beside one that is open. */
export interface Rim {
  readonly inner: Shape;
  readonly outer: Shape;
  readonly walls: readonly Wall[];
}

/** They keep that distance, and where one wall gets another thickness, so do all. */
export const evenWallTraits = ({ resized: distances }: Drawing, rims: readonly Rim[]): readonly Trait[] =>
  rims.flatMap(({ inner, outer, walls }) => {
    const thickness = walls[0]?.thickness ?? 0;
    const resized = distances.find(
      ({ shapes, drawn }) => shapes.has(inner) && shapes.has(outer) && Math.abs(drawn - thickness) < SAME_DISTANCE,
    );
    const times = resized ? resized.asked / resized.drawn : 1;
    return walls.flatMap(({ traits }) => traits(times));
  });

export function rimsOf({ geometry, at }: Drawing, layout: Layout): readonly Rim[] {
  const { figures, frameOf } = layout;
  const straight = groupBy(layout.straight, ({ shape }) => shape);
  const round = groupBy(layout.round, ({ shape }) => shape);
  return figures.flatMap((figure, i) => {
    const frame = frameOf(figure);
    const most = Math.min(widthOf(figure, 0), widthOf(figure, 1)) * THICK;
    for (const other of frame ? [frame] : figures.slice(0, i)) {
      const walls = wallsBetween(figure.shape, other.shape, most);
      if (walls.length > 0) return [{ inner: figure.shape, outer: other.shape, walls }];
    }
    return [];
  });

  /** None where they aren't equally thick. */
  function wallsBetween(inner: Shape, outer: Shape, most: number): readonly Wall[] {
    const [lines, arcs] = [straight.get(inner) ?? [], round.get(inner) ?? []];
    const [first] = lines;
    if (!first || lines.length + arcs.length < FEWEST_SIDES) return [];
    const wallsAlong = (line: SolverLine): readonly Wall[] =>
      (straight.get(outer) ?? []).flatMap((other) => wallAlong(line, other));
    const wallsAround = (arc: SolverCircle): readonly Wall[] =>
      (round.get(outer) ?? []).flatMap((other) => wallAround(arc, other));
    for (const { thickness } of wallsAlong(first).filter((wall) => wall.thickness < most)) {
      const sides = [...lines.map(wallsAlong), ...arcs.map(wallsAround)];
      const even = sides.map((walls) => walls.find((wall) => Math.abs(wall.thickness - thickness) < SAME_DISTANCE));
      if (even.every((wall) => wall !== undefined)) return even;
    }
    return [];
  }

  function wallAlong(inner: SolverLine, outer: SolverLine): readonly Wall[] {
    const from = geometry.position(outer.a);
    const side = sub2(geometry.position(outer.b), from);
    const way = normalize2(side);
    const [toStart, toEnd] = [sub2(geometry.position(inner.a), from), sub2(geometry.position(inner.b), from)];
    const thickness = Math.abs(cross2(way, toStart));
    // A roof may go on in the same line behind its chimney.
    const along = [dot2(way, toStart), dot2(way, toEnd)];
    if (Math.max(...along) < SAME_DISTANCE || Math.min(...along) > length2(side) - SAME_DISTANCE) return [];
    if (thickness < SAME_DISTANCE || Math.abs(cross2(way, normalize2(sub2(toEnd, toStart)))) > PARALLEL) return [];
    return [{ thickness, traits: (times) => [inner.a, inner.b].map((end) => distanceTrait(end, outer, times)) }];
  }

  function wallAround(inner: SolverCircle, outer: SolverCircle): readonly Wall[] {
    const thickness = Math.abs(at(outer.radius) - at(inner.radius));
    const isAround = dist2(geometry.position(inner.center), geometry.position(outer.center)) < SAME_DISTANCE;
    if (!isAround || thickness < SAME_DISTANCE) return [];
    const pairs = [
      ...AXES.map((axis) => [inner.center[axis], outer.center[axis]] as const),
      [inner.radius, outer.radius] as const,
    ];
    const traits = (times: number): readonly Trait[] => {
      const rim = at(inner.radius) + times * (at(outer.radius) - at(inner.radius));
      const asked = (unknown: Unknown): number => (unknown === outer.radius ? rim : at(unknown));
      return pairs.map(([one, other]) => {
        const terms = [
          [one, -1],
          [other, 1],
        ] as const;
        return placeTrait("gap", THICKNESS, terms, thickness, asked);
      });
    };
    return [{ thickness, traits }];
  }

  function distanceTrait(point: SolverPoint, line: SolverLine, times: number): Trait {
    const { unknowns, drawn, measure } = lineDistance([point], line, at);
    const change: Trait["measure"] = (valueOf, slopes) => {
      const distance = measure(valueOf, slopes);
      for (let i = 0; i < unknowns.length; i++) slopes[i] = (slopes[i] ?? 0) / drawn;
      return distance / drawn - times;
    };
    return { kind: "place", about: "gap", weight: THICKNESS, unknowns, measure: change };
  }
}
