import { add2, normalize2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";

export const GLYPH_BOX_PX = 16;
const CELL_PX = 48;

/** In pixels of the view. */
export interface LabelBox {
  readonly centre: Vec2;
  readonly w: number;
  readonly h: number;
}

export const labelBoxSize = (text: string, touch: boolean): Omit<LabelBox, "centre"> =>
  touch ? { w: 8.6 * text.length + 22, h: 34 } : { w: 7.3 * text.length + 14, h: 20 };

const overlap = (a: LabelBox, b: LabelBox, margin: number): boolean =>
  Math.abs(a.centre[0] - b.centre[0]) * 2 < a.w + b.w + 2 * margin &&
  Math.abs(a.centre[1] - b.centre[1]) * 2 < a.h + b.h + 2 * margin;

function cellsUnder({ centre: [x, y], w, h }: LabelBox, margin: number): readonly number[] {
  const cells: number[] = [];
  for (let row = Math.floor((y - h / 2 - margin) / CELL_PX); row * CELL_PX <= y + h / 2 + margin; row++) {
    for (let column = Math.floor((x - w / 2 - margin) / CELL_PX); column * CELL_PX <= x + w / 2 + margin; column++) {
      cells.push(row * 8192 + column);
    }
  }
  return cells;
}

/** The room that is taken on the screen. What a later one takes leaves the earlier one as it is. */
export class TakenRoom {
  readonly #earlier: TakenRoom | undefined;
  readonly #cells = new Map<number, LabelBox[]>();

  constructor(earlier?: TakenRoom) {
    this.#earlier = earlier;
  }

  take(box: LabelBox): void {
    for (const key of cellsUnder(box, 0)) addToList(this.#cells, key, box);
  }

  isFree(box: LabelBox, margin: number): boolean {
    return this.isFreeOfOwn(box, margin) && this.#earlier?.isFree(box, margin) !== false;
  }

  /** Whatever the earlier one has taken. */
  isFreeOfOwn(box: LabelBox, margin: number): boolean {
    return !cellsUnder(box, margin).some((key) => this.#cells.get(key)?.some((other) => overlap(box, other, margin)));
  }
}

export interface LabelToPlace extends LabelBox {
  readonly id: string;
  /** The unit vector along which it gives way. */
  readonly push: Vec2;
  /** The user has put it there. */
  readonly pinned: boolean;
}

const STEPS = [0, 1, -1, 2, -2, 3, -3, 4, -4];

/** How far each label moves to get clear of those before it: along its direction if it can, else also across. */
export function layoutDimensionLabels(labels: readonly LabelToPlace[], room: TakenRoom): ReadonlyMap<string, Vec2> {
  const shifts = new Map<string, Vec2>();
  for (const label of labels.toSorted((a, b) => Number(b.pinned) - Number(a.pinned))) {
    const shift = (!label.pinned && freeShift(label, room)) || [0, 0];
    room.take({ ...label, centre: add2(label.centre, shift) });
    shifts.set(label.id, shift);
  }
  return shifts;
}

function freeShift({ centre, w, h, push }: LabelToPlace, room: TakenRoom): Vec2 | undefined {
  const shiftBy = (along: number, across = 0): Vec2 =>
    scale2(add2(scale2(push, along), scale2(leftNormal(push), across)), h + 4);
  const boxAt = (shift: Vec2): LabelBox => ({ centre: add2(centre, shift), w, h });
  // For what was there before the labels, one step aside is all that it is worth.
  const clear = STEPS.slice(0, 3)
    .map((along) => shiftBy(along))
    .find((shift) => room.isFree(boxAt(shift), 2));
  return (
    clear ??
    STEPS.flatMap((across) => STEPS.map((along) => shiftBy(along, across))).find((shift) =>
      room.isFreeOfOwn(boxAt(shift), 2),
    )
  );
}

const GLYPH_DIRECTIONS: readonly Vec2[] = [
  [1, -1],
  [1, 0],
  [0, -1],
  [1, 1],
  [-1, -1],
  [0, 1],
  [-1, 0],
  [-1, 1],
];
/** The nearest just clears a point on the diagonal. */
const GLYPH_DISTANCES = [17.5, 30, 46] as const;
/** No part of a glyph is further from its place. */
export const GLYPH_REACH_PX = GLYPH_DISTANCES[2] + GLYPH_BOX_PX;
const GLYPH_RINGS = GLYPH_DISTANCES.map((distance) =>
  GLYPH_DIRECTIONS.map((direction) => scale2(normalize2(direction), distance)),
);

/**
 * Takes the nearest free square beside a place for a glyph, and answers the way there; nothing in a crowd. Of equally
 * near ones it prefers one that hides nothing.
 */
export function placeGlyph(
  place: Vec2,
  room: TakenRoom,
  hides: (centre: Vec2) => boolean = () => false,
): Vec2 | undefined {
  const boxAt = (shift: Vec2): LabelBox => ({ centre: add2(place, shift), w: GLYPH_BOX_PX, h: GLYPH_BOX_PX });
  for (const ring of GLYPH_RINGS) {
    const free = ring.filter((candidate) => room.isFree(boxAt(candidate), 1));
    const shift = free.find((candidate) => !hides(add2(place, candidate))) ?? free[0];
    if (!shift) continue;
    room.take(boxAt(shift));
    return shift;
  }
  return undefined;
}
