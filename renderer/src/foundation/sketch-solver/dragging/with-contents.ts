import { add2, cross2, dist2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { Outline } from "../drawing/drawing.ts";
import { MOST_TERMS } from "../drawing/measures.ts";
import { isWithin, SAME_PLACE } from "../drawing/places.ts";
import { SHORT } from "../least-change/prices.ts";
import type { Shape } from "../problem/drawn-shapes.ts";
import { heldPoints } from "../problem/held-geometry.ts";
import { buildSolverPrimitives, type SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import type { Band } from "../relations/walls.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { DragStart } from "./drag-start.ts";
import { followHeld } from "./follow-held.ts";
import { tiedPart } from "./tied-part.ts";

/** With more of them it takes too long for a step of a drag: they stay where they are, unless all go the same way. */
const MOST_ENTITIES = 80;

/**
 * A dragged sketch in which what lies in outlines goes along with their sides, as it does when sizes change: a plate would
 * otherwise leave its holes behind.
 */
export function withContents(
  { sketch: before, pointIds, values, shapes, outlines, walls }: DragStart,
  dragged: Sketch,
): Sketch {
  const [entities, after] = [sketchIndex(before).entities, sketchIndex(dragged).entities];
  const shapeOf = (id: string): ReadonlySet<string> => shapes.of(entityPointIds(entities.get(id))[0] ?? id);
  const wayOf = (id: string): Vec2 => sub2(pointOf(after, id) ?? [0, 0], pointOf(entities, id) ?? [0, 0]);
  const moved = outlines.filter((outline) => [...outline.shape].some((id) => dist2(wayOf(id), [0, 0]) > SAME_VALUE));
  const pushing = moved.filter(({ drawn }) => drawn.some(hasGone));
  const staying = new Set([...pointIds, ...heldPoints(before, entities)].map(shapeOf));
  const attached = attachedShapes();
  const isContent = ({ shape, box }: (typeof outlines)[number]): boolean =>
    !staying.has(shape) &&
    (attached.has(shape) || pushing.some((frame) => frame.shape !== shape && isWithin(frame.box, box)));
  const contents = new Set(outlines.filter(isContent).flatMap(pointsOf));
  if (contents.size === 0) return dragged;

  const carrying = moved.flatMap(pointsOf).filter((id) => !contents.has(id));
  const ways = carrying.map(wayOf);
  const way: Vec2 = [middleOf(ways.map(([x]) => x)), middleOf(ways.map(([, y]) => y))];
  const drawing = goneAlong([...carrying, ...contents]);
  const isWhole = ways.every((each) => dist2(each, way) < SAME_VALUE);
  if (!isWhole && drawing.part.entities.length > MOST_ENTITIES) return dragged;
  return followHeld(dragged, { ...drawing, isHeld: (id) => !contents.has(id), values }) ?? dragged;

  /** As it is. A corner that is dragged alone only turns the sides beside it, and takes nothing along. */
  function hasGone(entity: SketchEntity): boolean {
    if (entity.kind !== "line")
      return entity.kind !== "point" && dist2(wayOf(entityPointIds(entity)[0] ?? ""), [0, 0]) > SAME_VALUE;
    const along = sub2(pointOf(entities, entity.b) ?? [0, 0], pointOf(entities, entity.a) ?? [0, 0]);
    const [from = 0, to = 0] = [entity.a, entity.b].map((end) => cross2(normalize2(along), wayOf(end)));
    return Math.abs(from) > SAME_VALUE && Math.abs(to - from) < SAME_VALUE;
  }

  /** By offset, about what moved or beside it, or on its edge, such as lugs on a boss. */
  function attachedShapes(): ReadonlySet<ReadonlySet<string>> {
    const isAround = outlines.some(({ shape, box }) =>
      moved.some((each) => each.shape !== shape && boxesOverlap(box, each.box, SAME_PLACE) && !isWithin(each.box, box)),
    );
    if (!isAround) return new Set();
    const { drawing: drawn, bands } = walls();
    const movedIds = new Set(moved.flatMap(pointsOf));
    const places = new Map(
      drawn.points.flatMap(({ id, point }) => {
        const [x, y] = pointOf(after, id) ?? [0, 0];
        return [[point.x, x] as const, [point.y, y] as const];
      }),
    );
    const now = (unknown: Unknown): number => places.get(unknown) ?? drawn.at(unknown);
    /** An inner side makes the wall thicker or thinner, for as long as some of that is left. */
    const hasRoom = (band: Band): boolean =>
      band.inner !== undefined &&
      [...band.inner].some((id) => dist2(wayOf(id), [0, 0]) < SAME_VALUE) &&
      band.walls.every(({ thicknesses }) =>
        thicknesses.every((each) => each.measure(now, new Float64Array(MOST_TERMS)) > SHORT * each.drawn),
      );
    const isMoved = (shape: Shape): boolean => [...shape].some((id) => movedIds.has(id));
    const isCarried = ({ base }: Outline): boolean => base !== undefined && (isMoved(base.shape) || isCarried(base));
    const offsets = bands
      .filter(({ isMeant }) => isMeant)
      .flatMap((band) => {
        const left = band.walls[0].shapes.filter((shape) => !isMoved(shape));
        return left.length !== 1 || (left[0] !== band.inner && hasRoom(band)) ? [] : left;
      });
    const onEdge = drawn.outlines.flatMap((outline) =>
      !isMoved(outline.shape) && isCarried(outline) ? [outline.shape] : [],
    );
    return new Set([...offsets, ...onEdge].flatMap((shape) => [...shape].slice(0, 1).map(shapeOf)));
  }

  /** The drawing where most of its outlines have gone. */
  function goneAlong(going: readonly string[]): { readonly part: Sketch; readonly problem: SolverProblem } {
    const goes = new Set(going);
    const still = tiedPart(before, going);
    const placed = mapChanged(still.entities, (entity) => {
      if (entity.kind !== "point") return entity;
      const [x, y] = goes.has(entity.id) ? add2([entity.x, entity.y], way) : (pointOf(after, entity.id) ?? [0, 0]);
      return { ...entity, x, y };
    });
    const part = { ...still, entities: placed };
    return { part, problem: buildSolverPrimitives(part, values) };
  }
}

const pointsOf = ({ shape }: { readonly shape: ReadonlySet<string> }): readonly string[] => [...shape];

/** Between the two in the middle, what is nearest to nothing. */
function middleOf(ways: readonly number[]): number {
  const sorted = ways.toSorted((a, b) => a - b);
  const half = (ways.length - 1) / 2;
  return Math.max(sorted[Math.floor(half)] ?? 0, Math.min(sorted[Math.ceil(half)] ?? 0, 0));
}
