/** What the list needs of a row; whoever renders it knows more. */
export interface TimelineRow {
  readonly id: string;
  readonly kind: string;
  /** Stays when a row is replaced by one that shows the same. */
  readonly trail?: string;
  readonly text?: string;
  readonly summary?: string;
}

export interface RowLayout<Row extends TimelineRow = TimelineRow> {
  readonly rows: readonly Row[];
  /** In pixels: where each row begins, and at last where the list ends. */
  readonly offsets: readonly number[];
  readonly heights: readonly number[];
  readonly indexById: ReadonlyMap<string, number>;
  readonly totalHeight: number;
}

/** Where the reader is. */
export interface ScrollAnchor {
  readonly rowId: string;
  readonly trail: string | undefined;
  readonly offsetWithinRow: number;
  readonly wasAtEnd: boolean;
}

export const OVERSCAN_PX = 500;
const AT_END_PX = 8;
/** Rows that vanish while a message streams in often come back. */
const MAX_STALE_HEIGHTS = 1024;

const textHeight = (text = "", perLine: number, lineHeight: number, most: number): number =>
  Math.min(most, Math.ceil(text.length / perLine) * lineHeight);

function estimateRowHeight({ kind, text, summary }: TimelineRow): number {
  if (kind === "message") return 54 + textHeight(text, 90, 19, 480);
  if (kind === "reasoning") return 44 + textHeight(summary, 100, 17, 180);
  if (kind === "approval") return 112;
  return kind === "error" ? 86 : 56;
}

export function layoutRows<Row extends TimelineRow>(
  rows: readonly Row[],
  measured: ReadonlyMap<string, number>,
): RowLayout<Row> {
  const heights = rows.map((row) => measured.get(row.id) || estimateRowHeight(row));
  const offsets = [0];
  let totalHeight = 0;
  for (const height of heights) {
    totalHeight += height;
    offsets.push(totalHeight);
  }
  return { rows, offsets, heights, indexById: new Map(rows.map(({ id }, index) => [id, index])), totalHeight };
}

/** How many of the first entries are at most the value. */
export function upperBound(sorted: readonly number[], value: number): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sorted[middle] ?? 0) <= value) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** The rows to draw: up to, but not including, the second number. */
export function visibleRange(
  { offsets, rows, totalHeight }: RowLayout,
  scrollTop: number,
  viewportHeight: number,
  overscan = OVERSCAN_PX,
): readonly [start: number, end: number] {
  const top = Math.max(0, scrollTop - overscan);
  const bottom = Math.min(totalHeight, scrollTop + viewportHeight + overscan);
  return [Math.max(0, upperBound(offsets, top) - 1), Math.min(rows.length, upperBound(offsets, bottom) + 1)];
}

export function scrollAnchor(
  { rows, offsets, totalHeight }: RowLayout,
  scrollTop: number,
  viewportHeight: number,
): ScrollAnchor | null {
  const index = Math.min(Math.max(0, upperBound(offsets, Math.max(0, scrollTop)) - 1), rows.length - 1);
  const row = rows[index];
  if (!row) return null;
  return {
    rowId: row.id,
    trail: row.trail,
    offsetWithinRow: scrollTop - (offsets[index] ?? 0),
    wasAtEnd: totalHeight - (scrollTop + viewportHeight) <= AT_END_PX,
  };
}

export function restoreScrollTop(
  anchor: ScrollAnchor | null,
  { rows, offsets, indexById, totalHeight }: RowLayout,
  viewportHeight: number,
): number {
  if (!anchor || anchor.wasAtEnd) return Math.max(0, totalHeight - viewportHeight);
  const { rowId, trail, offsetWithinRow } = anchor;
  const index = indexById.get(rowId) ?? (trail === undefined ? -1 : rows.findLastIndex((row) => row.trail === trail));
  return index < 0 ? 0 : Math.max(0, (offsets[index] ?? 0) + offsetWithinRow);
}

/** The same map when nothing went. */
export function pruneHeights(
  measured: ReadonlyMap<string, number>,
  rows: readonly TimelineRow[],
): ReadonlyMap<string, number> {
  if (measured.size <= rows.length + MAX_STALE_HEIGHTS) return measured;
  const ids = new Set(rows.map(({ id }) => id));
  return new Map([...measured].filter(([id]) => ids.has(id)));
}
