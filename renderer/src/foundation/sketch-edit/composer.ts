import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { idAllocator, nextDimensionName } from "#foundation/model/sketch/ids.ts";
import {
  ORIGIN_POINT_ID,
  type ConstraintKind,
  type DimensionKind,
  type Sketch,
  type SketchConstraint,
  type SketchDimension,
  type SketchEntity,
  type SketchPattern,
  type SketchProjection,
} from "#foundation/model/sketch/sketch.ts";

import { pruneSketch } from "./prune.ts";
import { RecordList } from "./record-list.ts";
import type { PlacedPoint, SketchEdit } from "./sketch-edit.ts";

/**
 * Gathers one edit on a copy of a sketch. Operations add through the methods, which hand out the ids, and change what
 * is there through the lists.
 */
export class SketchComposer {
  readonly entities: RecordList<SketchEntity>;
  readonly constraints: RecordList<SketchConstraint>;
  readonly dimensions: RecordList<SketchDimension>;
  readonly projections: RecordList<SketchProjection>;
  readonly patterns: RecordList<SketchPattern>;
  /** The next free id with that prefix. */
  readonly id: (prefix: string) => string;
  readonly #source: Sketch;
  readonly #optional: string[] = [];

  constructor(sketch: Sketch) {
    this.#source = sketch;
    this.id = idAllocator(sketch);
    this.entities = new RecordList(sketch.entities);
    this.constraints = new RecordList(sketch.constraints);
    this.dimensions = new RecordList(sketch.dimensions);
    this.projections = new RecordList(sketch.projections);
    this.patterns = new RecordList(sketch.patterns);
  }

  /** The sketch as it stands, not pruned. */
  get data(): Sketch {
    const { regionMemory, reservedNames } = this.#source;
    const projections = this.projections.items;
    const patterns = this.patterns.items;
    return {
      entities: this.entities.items,
      constraints: this.constraints.items,
      dimensions: this.dimensions.items,
      ...(projections.length > 0 && { projections }),
      ...(regionMemory && { regionMemory }),
      ...(patterns.length > 0 && { patterns }),
      ...(reservedNames && { reservedNames }),
    };
  }

  addPoint([x, y]: Vec2): string {
    return this.add({ id: this.id("p"), kind: "point", x, y });
  }

  addLine(a: string, b: string, construction = false): string {
    return this.add({ id: this.id("l"), kind: "line", a, b, ...(construction && { construction }) });
  }

  addCircle(center: string, radius: number, construction = false): string {
    return this.add({ id: this.id("c"), kind: "circle", center, radius, ...(construction && { construction }) });
  }

  /** Counter-clockwise: a clockwise arc is added from its end to its start. */
  addArc(center: string, start: string, end: string, construction = false): string {
    return this.add({ id: this.id("a"), kind: "arc", center, start, end, ...(construction && { construction }) });
  }

  /** For the kinds without a method of their own; their id comes from `id`. */
  add(entity: SketchEntity): string {
    this.entities.set(entity);
    return entity.id;
  }

  /** An optional constraint gives way when it conflicts with the others. */
  constrain(kind: ConstraintKind, refs: readonly string[], optional = false): string {
    const id = this.id("k");
    this.constraints.set({ id, kind, refs });
    if (optional) this.#optional.push(id);
    return id;
  }

  /**
   * The point that a pointer position stands for: the one that it caught, or a new one tied to what it caught. What is
   * gone since it was caught ties nothing.
   */
  pointFor({ pos, pointId, midpointOf, curveId }: PlacedPoint): string {
    if (pointId !== undefined && this.entities.get(pointId)?.kind === "point") return pointId;
    const point = this.addPoint(pos);
    if (pointId === ORIGIN_POINT_ID) this.constrain("coincident", [point, ORIGIN_POINT_ID]);
    else if (midpointOf !== undefined) {
      if (this.entities.get(midpointOf)?.kind === "line") this.constrain("midpoint", [point, midpointOf]);
    } else if (curveId !== undefined && isCurveEntity(this.entities.get(curveId))) {
      this.constrain("pointOnObject", [point, curveId]);
    }
    return point;
  }

  result(select?: readonly string[]): SketchEdit {
    const sketch = pruneSketch(this.data, this.#source);
    const kept = new Set(this.#optional.length > 0 ? sketch.constraints.map(({ id }) => id) : []);
    return { sketch, optional: this.#optional.filter((id) => kept.has(id)), ...(select && { select }) };
  }
}

/** A new driving dimension under the next free name. */
export function addComposerDimension(
  composer: SketchComposer,
  kind: DimensionKind,
  refs: readonly string[],
  value: number,
): string {
  const id = composer.id("m");
  composer.dimensions.set({ id, name: nextDimensionName(composer.data), kind, refs, value });
  return id;
}
