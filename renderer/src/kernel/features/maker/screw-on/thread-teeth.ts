/** A stretch of material on a line along a thread's axis. */
export type Interval = readonly [from: number, to: number];

/** The row of teeth that such a line passes through. */
export interface ThreadTeeth {
  readonly pitch: number;
  /** The middle of the first tooth, were it whole. */
  readonly first: number;
  /** Of a whole tooth. */
  readonly width: number;
  readonly lo: number;
  readonly hi: number;
  /** Whether no solid material follows the teeth. */
  readonly loFree: boolean;
  readonly hiFree: boolean;
  /** What else the line passes through: heads, shanks and floors. */
  readonly solids: readonly Interval[];
}

const widthOf = ([from, to]: Interval): number => to - from;
const middleOf = ([from, to]: Interval): number => (from + to) / 2;
const mean = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length;

/** In pitches: by how much the widths of whole teeth differ. */
const ALIKE = 0.002;

/** The longest regular row among the intervals, which are in order; null when none has so many teeth. */
export function fitThreadTeeth(
  intervals: readonly Interval[],
  knownPitch?: number,
  fewest: 3 | 2 = 3,
): ThreadTeeth | null {
  const steps = intervals
    .slice(1)
    .map((interval, index) => middleOf(interval) - middleOf(intervals[index] ?? interval));
  const typical = steps.toSorted((a, b) => a - b)[steps.length >> 1] ?? 0;
  // On a bottle the line also runs through the floor and the shoulder, whose steps can outweigh those of a short thread.
  const spacings = knownPitch === undefined ? [typical, ...steps] : [knownPitch];
  const row = spacings.reduce<Row | null>((found, each) => found ?? longestRow(intervals, steps, each, fewest), null);
  if (!row) return null;
  const { spacing, start, end } = row;
  const run = intervals.slice(start, end);

  // Where a chamfer has cut into a tooth, its middle has moved.
  const widest = Math.max(...run.map(widthOf));
  const teeth = run.flatMap((tooth, number) =>
    widthOf(tooth) > widest - ALIKE * spacing ? { number, middle: middleOf(tooth) } : [],
  );
  const [meanNumber, meanMiddle] = [mean(teeth.map(({ number }) => number)), mean(teeth.map(({ middle }) => middle))];
  const spread = mean(teeth.map(({ number }) => (number - meanNumber) ** 2));
  const slope = mean(teeth.map(({ number, middle }) => (number - meanNumber) * (middle - meanMiddle))) / spread;
  const pitch = knownPitch ?? (spread > 0 ? slope : spacing);
  // Beside two whole teeth even a thin floor stands out.
  const thickest = fewest === 2 ? 1.05 * widest : pitch;
  const isSolid = (interval: Interval): boolean => widthOf(interval) > thickest;
  const [before, after] = [intervals.slice(0, start).filter(isSolid), intervals.slice(end).filter(isSolid)];
  return {
    pitch,
    first: meanMiddle - pitch * meanNumber,
    width: widest,
    lo: Math.min(...run.flat()),
    hi: Math.max(...run.flat()),
    loFree: before.length === 0,
    hiFree: after.length === 0,
    solids: [...before, ...after],
  };
}

interface Row {
  readonly spacing: number;
  readonly start: number;
  readonly end: number;
}

/** Of teeth that stand this far apart. Two tell that distance only when both are whole. */
function longestRow(
  intervals: readonly Interval[],
  steps: readonly number[],
  spacing: number,
  fewest: 3 | 2,
): Row | null {
  if (spacing <= 1e-4) return null;
  let [start, end, runStart] = [0, 0, 0];
  for (const [index, interval] of intervals.entries()) {
    if (Math.abs((steps[index - 1] ?? spacing) - spacing) > 0.15 * spacing) runStart = index;
    if (widthOf(interval) >= 0.9 * spacing) runStart = index + 1;
    if (index + 1 - runStart > end - start) [start, end] = [runStart, index + 1];
  }
  const [first = 0, second = 0] = intervals.slice(start, end).map(widthOf);
  const isPair = end - start === 2 && Math.abs(second - first) < ALIKE * spacing;
  return end - start >= 3 || (fewest === 2 && isPair) ? { spacing, start, end } : null;
}
