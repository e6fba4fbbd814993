import { ORIGIN_POINT_ID, type SketchEntityKind } from "./sketch.ts";

/** The records of a sketch that are no entities have code 0. */
const CODES: Readonly<Record<SketchEntityKind, number>> = {
  point: 1,
  line: 2,
  circle: 3,
  arc: 4,
  ellipse: 5,
  ellipticArc: 6,
  spline: 7,
  text: 8,
};
const CODES_OF_A_SKETCH = 9;
const MOST_KEPT = 10_000;

/**
 * The ids met so far in a sketch of unchecked records, with the kind of their entity. The sketches of a file name their
 * records much alike, so one table serves them all: to grow one for each would cost more than all other checks.
 */
export class KnownIds {
  #codes = new Map<unknown, number>();
  /** Lower codes come from sketches before. */
  #first = CODES_OF_A_SKETCH;

  beginSketch(): this {
    if (this.#codes.size > MOST_KEPT) this.#codes = new Map();
    this.#first += CODES_OF_A_SKETCH;
    return this;
  }

  add(id: unknown, kind?: SketchEntityKind): void {
    this.#codes.set(id, this.#first + (kind ? CODES[kind] : 0));
  }

  has(id: unknown): boolean {
    return (this.#codes.get(id) ?? 0) >= this.#first;
  }

  hasEntity(id: unknown, kind?: SketchEntityKind): boolean {
    const code = (this.#codes.get(id) ?? 0) - this.#first;
    return kind ? code === CODES[kind] : code > 0;
  }
}

type IdTest = (id: unknown, known: KnownIds) => boolean;

export const isEntityId: IdTest = (id, known) => known.hasEntity(id);
export const isEntityOrOriginId: IdTest = (id, known) => id === ORIGIN_POINT_ID || known.hasEntity(id);
export const isPointId: IdTest = (id, known) => known.hasEntity(id, "point");
export const isLineId: IdTest = (id, known) => known.hasEntity(id, "line");
export const isCurveId: IdTest = (id, known) => isEntityId(id, known) && !isPointId(id, known);

/** Whether the value is a list, possibly empty, whose every entry passes. */
export function isIdList(value: unknown, test: IdTest, known: KnownIds): value is readonly string[] {
  if (!Array.isArray(value)) return false;
  for (const id of value) if (!test(id, known)) return false;
  return true;
}
