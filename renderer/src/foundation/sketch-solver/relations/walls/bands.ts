import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { together } from "../measures.ts";
import { changeTrait } from "../trait-kinds.ts";

import { wallsOf, type Wall } from "./walls.ts";

/** Fewer are equally thick by chance, unless they go all round a window. */
const FEWEST_WALLS = 3;

/** The sine of the angle between them. */
const SAME_WAY = 0.1;

/** Walls of one thickness within an outline or between two. */
export interface Band {
  readonly walls: readonly Wall[];
  readonly shapes: readonly Shape[];
  /** As around a window or of bent sheet, and not by chance. */
  readonly isMeant: boolean;
  /** The window, where they go all round it. */
  readonly inner: Shape | undefined;
}

export const bandsOf = (drawing: Drawing, layout: Layout): readonly Band[] =>
  groupAlike(wallsOf(drawing, layout), areEqual).map((walls) => {
    const shapes = shapesOf(walls[0]);
    const window = layout.outlines.find((outline) => {
      const frame = layout.frameOf(outline)?.shape;
      const isBetween = shapes.includes(outline.shape) && frame !== undefined && shapes.includes(frame);
      return isBetween && walls.length >= outline.curves.length;
    });
    const isSheet = walls.length >= FEWEST_WALLS && !walls.every((wall) => runsAlong(wall, walls[0]));
    return { walls, shapes, isMeant: window !== undefined || isSheet, inner: window?.shape };
  });

/** Sheet turns corners. Of parallel walls, such as fins, their equal sides tell enough. */
const runsAlong = ({ sides: [one] }: Wall, { sides: [other] }: Wall): boolean =>
  "wayX" in one && "wayX" in other && Math.abs(one.wayX * other.wayY - one.wayY * other.wayX) < SAME_WAY;

const shapesOf = ({ sides: [one, other] }: Wall): readonly Shape[] => [one.shape, other.shape];

const areEqual = (one: Wall, other: Wall): boolean =>
  Math.abs(one.thickness.drawn - other.thickness.drawn) < SAME_PLACE &&
  shapesOf(one).every((shape) => shapesOf(other).includes(shape)) &&
  shapesOf(other).every((shape) => shapesOf(one).includes(shape));

/** Walls keep their thickness. Where one gets another one, so do all that are meant as equal. */
export function bandTraits({ resized }: Drawing, { walls, shapes, isMeant }: Band): readonly Trait[] {
  // The gaps of its outline tell enough of a single one that is level or upright.
  const kept = walls.filter((wall) => isMeant || !wall.isLevelOrUpright);
  const thicknesses = kept.map(({ thickness }) => {
    const { drawn } = thickness;
    const size = resized.find(
      (each) => isMeant && Math.abs(each.drawn - drawn) < SAME_PLACE && shapes.some((shape) => each.shapes.has(shape)),
    );
    // Arcs of one circle have none.
    const unit = Math.max(drawn, SAME_PLACE);
    return changeTrait("gap", PLACES.wall, together([thickness, 1 / unit]), (size?.asked ?? drawn) / unit);
  });
  return [...thicknesses, ...kept.flatMap(({ alongside }) => alongside())];
}
