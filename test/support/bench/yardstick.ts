import { measure } from "./measure.ts";
import { report } from "./report.ts";

/** A fixed piece of work, by which other work is measured that has nothing like it to be compared with. */
interface Yardstick {
  readonly run: () => unknown;
  /** Milliseconds on the idle machine for which the aims were set. */
  readonly idle: number;
}

/** Of the sort that most of the program does: small records, texts as keys, some arithmetic. */
const RECORDS: Yardstick = {
  idle: 14,
  run() {
    const points = Array.from({ length: 20_000 }, (_, n) => ({ id: `p${n}`, x: Math.sqrt(n), y: (n * 7919) % 1000 }));
    const byId = new Map(points.map((point) => [point.id, point]));
    return points.toSorted((a, b) => a.y - b.y).reduce((sum, { id }) => sum + (byId.get(id)?.x ?? 0), 0);
  },
};

/** Of the sort that solving equations does: a machine may be quick at one of them and slow at the other. */
export const NUMBERS: Yardstick = {
  idle: 7.8,
  run() {
    const size = 220;
    const entries = Float64Array.from(
      { length: size * size },
      (_, n) => ((n * 7919) % 1000) / 1000 + (n % (size + 1) === 0 ? size : 0),
    );
    const at = (row: number, column: number): number => entries[row * size + column] ?? 0;
    for (let pivot = 0; pivot < size; pivot++) {
      for (let row = pivot + 1; row < size; row++) {
        const share = at(row, pivot) / at(pivot, pivot);
        for (let column = pivot; column < size; column++)
          entries[row * size + column] = at(row, column) - share * at(pivot, column);
      }
    }
    return entries.at(-1);
  },
};

/** The aim, in milliseconds on an idle machine, grows and shrinks with the time that the yardstick takes right now. */
export function reportAgainstYardstick(what: string, ours: number, aim: number, { run, idle } = RECORDS): void {
  const reference = measure(run, 21).median;
  report({ what, ours, aim, reference, referenceIs: "the yardstick", limit: Number((aim / idle).toPrecision(2)) });
}
