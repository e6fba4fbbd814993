import { measure } from "./measure.ts";
import { report } from "./report.ts";

/** What the yardstick takes on the idle machine for which the aims were set. */
const IDLE_MS = 14;

/** Plain work of the sort that the program does: small records, texts as keys, some arithmetic. */
function yardstick(): number {
  const points = Array.from({ length: 20_000 }, (_, n) => ({ id: `p${n}`, x: Math.sqrt(n), y: (n * 7919) % 1000 }));
  const byId = new Map(points.map((point) => [point.id, point]));
  return points.toSorted((a, b) => a.y - b.y).reduce((sum, { id }) => sum + (byId.get(id)?.x ?? 0), 0);
}

/**
 * For work that has nothing like it to be compared with. The aim, in milliseconds on an idle machine, grows and shrinks
 * with the time that a fixed piece of work takes right now.
 */
export function reportAgainstYardstick(what: string, ours: number, aim: number): void {
  const reference = measure(yardstick, 21).median;
  report({ what, ours, aim, reference, referenceIs: "the yardstick", limit: Number((aim / IDLE_MS).toPrecision(2)) });
}
