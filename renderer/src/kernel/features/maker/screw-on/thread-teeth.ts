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

/** In pitches: by how much whole teeth differ in width, and what is thicker is none. */
const WHOLE = 0.002;
const THICKER = 0.05;

const widthOf = ([from, to]: Interval): number => to - from;
const middleOf = ([from, to]: Interval): number => (from + to) / 2;
const mean = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length;

/** The longest regular row among the intervals, which are in order; null when none has so many teeth. */
export function fitThreadTeeth(
  intervals: readonly Interval[],
  fewest = 3,
  known?: Pick<ThreadTeeth, "pitch" | "width">,
): ThreadTeeth | null {
  const steps = intervals
    .slice(1)
    .map((interval, index) => middleOf(interval) - middleOf(intervals[index] ?? interval));
  const typical = steps.toSorted((a, b) => a - b)[steps.length >> 1] ?? 0;
  // On a bottle the line also runs through the floor and the shoulder, whose steps can outweigh those of a short thread.
  const spacings = known ? [known.pitch] : [typical, ...steps];
  const rowOf = (spacing: number): Row | null => {
    const row = longestRow(intervals, steps, spacing);
    const teeth = row && withoutFloors(intervals, row, known?.width);
    return teeth && teeth.end - teeth.start >= fewest ? teeth : null;
  };
  const row = spacings.reduce<Row | null>((found, each) => found ?? rowOf(each), null);
  if (!row) return null;
  const { spacing, start, end } = row;
  const run = intervals.slice(start, end);

  // Where a chamfer has cut into a tooth, its middle has moved.
  const widest = Math.max(...run.map(widthOf));
  const teeth = run.flatMap((tooth, number) =>
    widthOf(tooth) > widest - WHOLE * spacing ? { number, middle: middleOf(tooth) } : [],
  );
  const [meanNumber, meanMiddle] = [mean(teeth.map(({ number }) => number)), mean(teeth.map(({ middle }) => middle))];
  const spread = mean(teeth.map(({ number }) => (number - meanNumber) ** 2));
  const slope = mean(teeth.map(({ number, middle }) => (number - meanNumber) * (middle - meanMiddle))) / spread;
  const pitch = known?.pitch ?? (spread > 0 ? slope : spacing);
  const isSolid = (interval: Interval): boolean => widthOf(interval) > widest + THICKER * pitch;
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

/** Of intervals that stand this far apart. */
function longestRow(intervals: readonly Interval[], steps: readonly number[], spacing: number): Row | null {
  if (spacing <= 1e-4) return null;
  let [start, end, runStart] = [0, 0, 0];
  for (const [index, interval] of intervals.entries()) {
    if (Math.abs((steps[index - 1] ?? spacing) - spacing) > 0.15 * spacing) runStart = index;
    if (widthOf(interval) >= 0.9 * spacing) runStart = index + 1;
    if (index + 1 - runStart > end - start) [start, end] = [runStart, index + 1];
  }
  return { spacing, start, end };
}

/** The thin floor of a lid can pass for the last tooth, but it is thicker. Of two, both have to be whole. */
function withoutFloors(intervals: readonly Interval[], { spacing, start, end }: Row, toothWidth?: number): Row {
  const widths = intervals.slice(start, end).map(widthOf);
  const between = toothWidth === undefined ? widths.slice(1, -1) : [toothWidth];
  const limit = between.length > 0 ? Math.max(...between) + THICKER * spacing : Math.min(...widths) + WHOLE * spacing;
  const isFloor = (width = 0): boolean => width > limit;
  return { spacing, start: start + Number(isFloor(widths[0])), end: end - Number(isFloor(widths.at(-1))) };
}
