import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { EquationGroup } from "./independent-groups.ts";
import { SparseSymmetric } from "./sparse-symmetric.ts";
import type { Unknown } from "./unknowns.ts";

/** Millimetres, well below what counts as solved. */
const TOLERANCE = 1e-11;
const MOST_STEPS = 25;
/** The step for slopes: rounding and curvature both spoil only the ninth digit. */
const PROBE = 1e-5;
/** Gives way where equations depend on one another. */
const SLACK = 1e-10;
/** How much rather a pulled unknown moves than the others. */
const PULL_WEIGHT = 1e4;

/**
 * Moves a group from where it stands to the nearest place where its equations hold. The effort grows with the sketch,
 * where the library's grows with the cube. False where no way is found; the group may then stand anywhere.
 */
export const moveToSolution = (group: EquationGroup, equals: EqualUnknowns): boolean =>
  new Mover(group, equals, new Map()).settle();

/** Moves a solved group as far towards the targets, by representative, as its equations allow. */
export const moveTowards = (group: EquationGroup, equals: EqualUnknowns, targets: ReadonlyMap<Unknown, number>): void =>
  new Mover(group, equals, targets).follow();

interface Row {
  readonly error: number;
  readonly slopes: readonly (readonly [index: number, slope: number])[];
}

class Mover {
  readonly #equals: EqualUnknowns;
  readonly #equations: EquationGroup["equations"];
  readonly #unknowns: readonly Unknown[];
  readonly #indices: ReadonlyMap<Unknown, number>;
  readonly #targets = new Map<number, number>();

  constructor({ equations, unknowns }: EquationGroup, equals: EqualUnknowns, targets: ReadonlyMap<Unknown, number>) {
    this.#equals = equals;
    this.#equations = equations;
    this.#unknowns = [...unknowns];
    this.#indices = new Map(this.#unknowns.map((unknown, index) => [unknown, index]));
    this.#unknowns.forEach((unknown, index) => {
      const target = targets.get(unknown);
      if (target !== undefined) this.#targets.set(index, target);
    });
  }

  /** Meets the equations by the shortest way. */
  settle(): boolean {
    let error = this.#error();
    for (let step = 0; step < MOST_STEPS && error > TOLERANCE; step++) {
      const start = this.#values();
      const way = this.#way(new Float64Array(this.#unknowns.length));
      let share = 1;
      let next = Infinity;
      for (; share > 0.01; share /= 2) {
        this.#place(start, way, share);
        next = this.#error();
        if (next < error) break;
      }
      if (!(next < error)) {
        this.#place(start, way, 0);
        return error < 1e-9;
      }
      error = next;
    }
    return error < 1e-9;
  }

  /** Goes towards the targets while that brings them closer. */
  follow(): void {
    let distance = this.#distance();
    for (let step = 0; step < MOST_STEPS && distance > TOLERANCE; step++) {
      const start = this.#values();
      const wish = new Float64Array(start.length);
      for (const [index, target] of this.#targets) wish[index] = target - (start[index] ?? 0);
      const way = this.#way(wish);
      let next = Infinity;
      for (let share = 1; share > 0.01; share /= 2) {
        this.#place(start, way, share);
        next = this.settle() ? this.#distance() : Infinity;
        if (next < distance) break;
      }
      if (!(next < distance)) {
        this.#place(start, way, 0);
        return;
      }
      if (distance - next < 1e-7 * distance) return;
      distance = next;
    }
  }

  #values(): Float64Array {
    return Float64Array.from(this.#unknowns, this.#equals.valueOf);
  }

  #place(start: Float64Array, way: Float64Array, share: number): void {
    this.#unknowns.forEach((unknown, index) =>
      this.#equals.setValue(unknown, (start[index] ?? 0) + share * (way[index] ?? 0)),
    );
  }

  #error(): number {
    let sum = 0;
    for (const { errors } of this.#equations) for (const error of errors(this.#equals.valueOf)) sum += error * error;
    return Math.sqrt(sum);
  }

  #distance(): number {
    let sum = 0;
    for (const [index, target] of this.#targets) {
      const unknown = this.#unknowns[index];
      if (unknown !== undefined) sum += (this.#equals.valueOf(unknown) - target) ** 2;
    }
    return Math.sqrt(sum);
  }

  /** The step that comes closest to the wish and, as far as slopes tell, meets the equations. */
  #way(wish: Float64Array): Float64Array {
    const rows = this.#rows();
    const count = wish.length;
    const matrix = new SparseSymmetric(count + rows.length);
    const side = new Float64Array(count + rows.length);
    for (let index = 0; index < count; index++) {
      const weight = this.#targets.has(index) ? PULL_WEIGHT : 1;
      matrix.add(index, index, weight);
      side[index] = weight * (wish[index] ?? 0);
    }
    rows.forEach(({ error, slopes }, row) => {
      matrix.add(count + row, count + row, -SLACK);
      side[count + row] = -error;
      for (const [index, slope] of slopes) matrix.add(count + row, index, slope);
    });
    matrix.solve(side);
    return side.subarray(0, count);
  }

  #rows(): readonly Row[] {
    const { valueOf } = this.#equals;
    return this.#equations.flatMap(({ unknowns, errors }) => {
      const slopes = errors(valueOf).map((error) => ({ error, slopes: [] as [number, number][] }));
      for (const unknown of new Set(unknowns.map((each) => this.#equals.representative(each)))) {
        const index = this.#indices.get(unknown);
        if (index === undefined) continue;
        const value = valueOf(unknown);
        this.#equals.setValue(unknown, value + PROBE);
        const after = errors(valueOf);
        this.#equals.setValue(unknown, value - PROBE);
        const before = errors(valueOf);
        this.#equals.setValue(unknown, value);
        slopes.forEach((row, i) => {
          const slope = ((after[i] ?? 0) - (before[i] ?? 0)) / (2 * PROBE);
          if (slope !== 0) row.slopes.push([index, slope]);
        });
      }
      return slopes;
    });
  }
}
