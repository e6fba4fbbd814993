/** A row and a column, in either order. */
export type Place = readonly [row: number, column: number];

interface Elimination {
  /** Turns a right-hand side into the solution. */
  readonly solve: (side: Float64Array) => void;
  /** The logarithm of the determinant's magnitude. */
  readonly logDeterminant: () => number;
}

/** A row to eliminate: its neighbours, the numbers of the entries that join it to them, and of those that change. */
interface Step {
  readonly row: number;
  readonly columns: readonly number[];
  readonly entries: readonly number[];
  readonly changes: readonly number[];
}

/**
 * Prepares to solve equations with symmetric matrices that are zero but for the diagonal and the given places. The order
 * that keeps them sparse, and where new entries arise, are worked out once; the rest is quick. A row with next to
 * nothing on the diagonal gets something there when a strong neighbour is eliminated: `after` names it.
 */
export function planElimination(
  size: number,
  places: readonly Place[],
  after: ReadonlyMap<number, number>,
): (diagonal: Float64Array, values: Float64Array) => Elimination {
  const rows = Array.from({ length: size }, () => new Map<number, number>());
  let count = 0;
  const entryAt = (a: number, b: number): number => {
    const known = rows[a]?.get(b);
    if (known !== undefined) return known;
    rows[a]?.set(b, count);
    rows[b]?.set(a, count);
    return count++;
  };
  for (const [row, column] of places) entryAt(row, column);

  const steps: Step[] = [];
  for (const row of leastConnectedFirst(rows, after)) {
    const columns = [...(rows[row]?.keys() ?? [])];
    const entries = [...(rows[row]?.values() ?? [])];
    const changes: number[] = [];
    columns.forEach((column, index) => {
      rows[column]?.delete(row);
      for (let i = 0; i < index; i++) changes.push(entryAt(column, columns[i] ?? column));
    });
    steps.push({ row, columns, entries, changes });
  }
  return (diagonal, values) => {
    const entries = new Float64Array(count);
    entries.set(values);
    return eliminate(steps, diagonal.slice(), entries);
  };
}

function* leastConnectedFirst(
  rows: readonly ReadonlyMap<number, number>[],
  after: ReadonlyMap<number, number>,
): Generator<number> {
  const waiting: number[][] = [];
  const wait = (row: number): void => void (waiting[rows[row]?.size ?? 0] ??= []).push(row);
  const isDone = new Uint8Array(rows.length);
  const isReady = (row: number): boolean => isDone[row] === 0 && isDone[after.get(row) ?? -1] !== 0;
  for (const row of rows.keys()) wait(row);
  for (let least = 0; least < waiting.length;) {
    const row = waiting[least]?.pop();
    if (row === undefined) least += 1;
    // A row waits anew whenever its connections change.
    else if (rows[row]?.size === least && isReady(row)) {
      isDone[row] = 1;
      const neighbours = [...rows[row].keys()];
      yield row;
      neighbours.forEach(wait);
      least = Math.max(0, least - 1);
    }
  }
}

function eliminate(steps: readonly Step[], diagonal: Float64Array, entries: Float64Array): Elimination {
  const values = new Float64Array(diagonal.length);
  for (const { row, columns, entries: own, changes } of steps) {
    const pivot = diagonal[row] ?? 0;
    let change = 0;
    for (let i = 0; i < columns.length; i++) {
      const column = columns[i] ?? 0;
      const value = entries[own[i] ?? 0] ?? 0;
      values[i] = value;
      const factor = value / pivot;
      diagonal[column] = (diagonal[column] ?? 0) - factor * value;
      for (let j = 0; j < i; j++) {
        const changed = changes[change++] ?? 0;
        entries[changed] = (entries[changed] ?? 0) - factor * (values[j] ?? 0);
      }
    }
  }
  return {
    logDeterminant: () => diagonal.reduce((sum, pivot) => sum + Math.log(Math.abs(pivot)), 0),
    solve(side) {
      for (const { row, columns, entries: own } of steps) {
        const share = (side[row] ?? 0) / (diagonal[row] ?? 0);
        for (let i = 0; i < columns.length; i++) {
          const column = columns[i] ?? 0;
          side[column] = (side[column] ?? 0) - share * (entries[own[i] ?? 0] ?? 0);
        }
      }
      for (const { row, columns, entries: own } of steps.toReversed()) {
        let rest = side[row] ?? 0;
        for (let i = 0; i < columns.length; i++) rest -= (entries[own[i] ?? 0] ?? 0) * (side[columns[i] ?? 0] ?? 0);
        side[row] = rest / (diagonal[row] ?? 0);
      }
    },
  };
}
