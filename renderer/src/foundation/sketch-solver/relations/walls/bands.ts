import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM } from "../../least-change/weights.ts";
import { together } from "../measures.ts";
import { changeTrait } from "../trait-kinds.ts";

import { wallsOf, type Wall } from "./walls.ts";

/** Fewer are equally thick by chance, unless they go all round a window. */
const FEWEST_WALLS = 3;
/** The share that is left of a ring: a hole may come nearer to the edge of its disc. */
const RING_LEFT = 0.5;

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
    const isMeant = walls[0].thickness.drawn > SAME_PLACE && (window !== undefined || walls.length >= FEWEST_WALLS);
    return { walls, shapes, isMeant, inner: window?.shape };
  });

const shapesOf = ({ sides: [one, other] }: Wall): readonly Shape[] => [one.shape, other.shape];

const areEqual = (one: Wall, other: Wall): boolean =>
  Math.abs(one.thickness.drawn - other.thickness.drawn) < SAME_PLACE &&
  shapesOf(one).every((shape) => shapesOf(other).includes(shape)) &&
  shapesOf(other).every((shape) => shapesOf(one).includes(shape));

/** Walls keep their thickness. Where one gets another one, so do all that are meant as equal. */
export const bandTraits = ({ resized }: Drawing, { walls, shapes, isMeant }: Band): readonly Trait[] =>
  walls.flatMap(({ kind, thickness, alongside, ends }) => {
    const { drawn } = thickness;
    // Arcs of one circle have none.
    const unit = Math.max(drawn, SAME_PLACE);
    if (kind === "ring") {
      const lost = changeTrait("gap", ROOM.ring, together([thickness, -1 / unit]), -RING_LEFT);
      return [{ ...lost, kind: "limit" }];
    }
    if (!isMeant && kind === "slanting") return [...lengthTraits("gap", LENGTHS.slantingWall, thickness), ...alongside];
    // The gaps of its outline tell enough of a single one.
    if (!isMeant && kind === "straight") return [];

    const size = resized.find(
      (each) => isMeant && Math.abs(each.drawn - drawn) < SAME_PLACE && shapes.some((shape) => each.shapes.has(shape)),
    );
    const weight = kind === "round" ? PLACES.roundWall : PLACES.band;
    return [
      changeTrait("gap", weight, together([thickness, 1 / unit]), (size?.asked ?? drawn) / unit),
      ...alongside,
      ...ends,
    ];
  });
