interface Elimination {
  readonly row: number;
  readonly pivot: number;
  readonly others: readonly (readonly [column: number, value: number])[];
}

/**
 * A symmetric matrix that is mostly zero, for solving linear equations. Its diagonal must not be zero: it consists of a
 * positive and a negative definite block.
 */
export class SparseSymmetric {
  readonly #diagonal: Float64Array;
  readonly #rows: readonly Map<number, number>[];

  constructor(size: number) {
    this.#diagonal = new Float64Array(size);
    this.#rows = Array.from({ length: size }, () => new Map());
  }

  add(row: number, column: number, value: number): void {
    if (row === column) {
      this.#diagonal[row] = (this.#diagonal[row] ?? 0) + value;
      return;
    }
    const entry = (this.#rows[row]?.get(column) ?? 0) + value;
    this.#rows[row]?.set(column, entry);
    this.#rows[column]?.set(row, entry);
  }

  /** Uses the matrix up, and gives a function that turns right-hand sides into solutions. */
  eliminate(): (side: Float64Array) => void {
    const eliminations: Elimination[] = [];
    for (const row of this.#leastConnectedFirst()) {
      const pivot = this.#diagonal[row] ?? Number.NaN;
      const others = [...(this.#rows[row] ?? [])];
      others.forEach(([a, value], index) => {
        this.#rows[a]?.delete(row);
        this.add(a, a, (-value * value) / pivot);
        for (const [b, other] of others.slice(0, index)) this.add(a, b, (-value * other) / pivot);
      });
      eliminations.push({ row, pivot, others });
    }
    return (side) => {
      for (const { row, pivot, others } of eliminations) {
        const share = (side[row] ?? 0) / pivot;
        for (const [column, value] of others) side[column] = (side[column] ?? 0) - value * share;
      }
      for (const { row, pivot, others } of eliminations.toReversed()) {
        let rest = side[row] ?? 0;
        for (const [column, value] of others) rest -= value * (side[column] ?? 0);
        side[row] = rest / pivot;
      }
    };
  }

  /** The order that fills in the fewest zeros. */
  *#leastConnectedFirst(): Generator<number> {
    const waiting: number[][] = [];
    const degree = (row: number): number => this.#rows[row]?.size ?? 0;
    const wait = (row: number): void => void (waiting[degree(row)] ??= []).push(row);
    for (const row of this.#rows.keys()) wait(row);
    const done = new Uint8Array(this.#rows.length);
    for (let least = 0; least < waiting.length;) {
      const row = waiting[least]?.pop();
      if (row === undefined) least += 1;
      // A row waits anew whenever its connections change.
      else if (done[row] === 0 && degree(row) === least) {
        done[row] = 1;
        const neighbours = [...(this.#rows[row]?.keys() ?? [])];
        yield row;
        neighbours.forEach(wait);
        least = Math.max(0, least - 1);
      }
    }
  }
}
