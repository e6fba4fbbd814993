import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { idAllocator, type IdAllocator } from "#foundation/model/sketch/ids.ts";
import type { CurveEntity, PointEntity, Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

export interface DrawingSketchStats {
  curves: number;
  /** Points that stand alone. */
  points: number;
  /** Ends that met the end of an earlier curve. */
  connected: number;
  approximated: number;
  dropped: number;
}

/** Collects the entities that a drawing becomes, and lets curves share the ends that meet. */
export class SketchBuilder {
  readonly entities: SketchEntity[] = [];
  readonly stats: DrawingSketchStats = { curves: 0, points: 0, connected: 0, approximated: 0, dropped: 0 };
  readonly tolerance: number;
  readonly nextId: IdAllocator;
  /** By squares some tolerances wide; null when ends stay apart. */
  readonly #ends: Map<number, PointEntity[]> | null;

  constructor(sketch: Sketch, tolerance: number, connect: boolean) {
    this.tolerance = tolerance;
    this.nextId = idAllocator(sketch);
    this.#ends = connect ? new Map() : null;
  }

  point([x, y]: Vec2): string {
    const id = this.nextId("p");
    this.entities.push({ id, kind: "point", x, y });
    return id;
  }

  end(at: Vec2): string {
    const known = this.#endAt(at);
    if (known) {
      this.stats.connected++;
      return known.id;
    }
    const id = this.point(at);
    const [square] = this.#squaresNear(at, 0);
    const neighbours = this.#ends?.get(square) ?? [];
    this.#ends?.set(square, neighbours);
    neighbours.push({ id, kind: "point", x: at[0], y: at[1] });
    return id;
  }

  /** Whether a curve between them would begin where it ends. */
  areOnePoint(a: Vec2, b: Vec2): boolean {
    const known = this.#endAt(a);
    return this.#areClose(a, b) || (known !== undefined && known === this.#endAt(b));
  }

  curve(entity: CurveEntity): void {
    this.entities.push(entity);
    this.stats.curves++;
  }

  drop(): void {
    this.stats.dropped++;
  }

  #areClose(a: Vec2, b: Vec2): boolean {
    return Math.abs(a[0] - b[0]) <= this.tolerance && Math.abs(a[1] - b[1]) <= this.tolerance;
  }

  #endAt(at: Vec2): PointEntity | undefined {
    if (!this.#ends) return undefined;
    for (const square of this.#squaresNear(at, this.tolerance)) {
      const known = this.#ends.get(square)?.find(({ x, y }) => this.#areClose([x, y], at));
      if (known) return known;
    }
    return undefined;
  }

  /** Two points may be ever so close and still lie in neighbouring squares. */
  #squaresNear([x, y]: Vec2, reach: number): readonly [number, ...number[]] {
    const place = (value: number): number => Math.floor(value / (SQUARE * this.tolerance));
    const [left, right] = [place(x - reach), place(x + reach)];
    const [low, high] = [place(y - reach), place(y + reach)];
    const nearest = left * SQUARES_IN_A_ROW + low;
    if (left === right && low === high) return [nearest];
    return [nearest, left * SQUARES_IN_A_ROW + high, right * SQUARES_IN_A_ROW + low, right * SQUARES_IN_A_ROW + high];
  }
}

/** In tolerances. */
const SQUARE = 16;

/** Far more than lie across a drawing, of whose reach the tolerance is a millionth. */
const SQUARES_IN_A_ROW = 2 ** 26;
