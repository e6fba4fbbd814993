/**
 * A symmetric matrix that is mostly zero, for equations solved by elimination. It must have no zero on its diagonal
 * while it is solved, as with positive and negative definite blocks.
 */
export class SparseSymmetric {
  readonly #diagonal: Float64Array;
  readonly #rows: Map<number, number>[];

  constructor(size: number) {
    this.#diagonal = new Float64Array(size);
    this.#rows = Array.from({ length: size }, () => new Map());
  }

  add(row: number, column: number, value: number): void {
    if (row === column) {
      this.#diagonal[row] = (this.#diagonal[row] ?? 0) + value;
      return;
    }
    this.#rows[row]?.set(column, (this.#rows[row].get(column) ?? 0) + value);
    this.#rows[column]?.set(row, (this.#rows[column].get(row) ?? 0) + value);
  }

  /** Solves for the right-hand side, which becomes the solution; the matrix is used up. */
  solve(side: Float64Array): void {
    const eliminated: { readonly row: number; readonly factors: ReadonlyMap<number, number> }[] = [];
    for (const row of this.#leastConnectedFirst()) {
      const entries = this.#rows[row] ?? new Map<number, number>();
      const pivot = this.#diagonal[row] ?? Number.NaN;
      const columns = [...entries];
      const own = side[row] ?? 0;
      columns.forEach(([a, value], index) => {
        const factor = value / pivot;
        this.#rows[a]?.delete(row);
        this.add(a, a, -factor * value);
        side[a] = (side[a] ?? 0) - factor * own;
        for (let i = 0; i < index; i++) {
          const other = columns[i];
          if (other) this.add(a, other[0], -factor * other[1]);
        }
      });
      eliminated.push({ row, factors: entries });
    }
    for (const { row, factors } of eliminated.toReversed()) {
      let value = side[row] ?? 0;
      for (const [column, factor] of factors) value -= factor * (side[column] ?? 0);
      side[row] = value / (this.#diagonal[row] ?? Number.NaN);
    }
  }

  /** Keeps the matrix sparse while it is solved. */
  *#leastConnectedFirst(): Generator<number> {
    const waiting: number[][] = [];
    const put = (row: number): void => {
      const count = this.#rows[row]?.size ?? 0;
      (waiting[count] ??= []).push(row);
    };
    this.#rows.forEach((_, row) => put(row));
    const done = new Set<number>();
    for (let count = 0; count < waiting.length;) {
      const row = waiting[count]?.pop();
      if (row === undefined) {
        count += 1;
        continue;
      }
      if (done.has(row) || this.#rows[row]?.size !== count) continue;
      done.add(row);
      const neighbours = [...(this.#rows[row]?.keys() ?? [])];
      yield row;
      for (const neighbour of neighbours) put(neighbour);
      count = Math.max(0, count - 1);
    }
  }
}
