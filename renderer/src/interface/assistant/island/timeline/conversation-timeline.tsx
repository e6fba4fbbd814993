/*
 * Draws a long list by giving elements only to the rows near the viewport, each shifted to its
 * offset inside a spacer as tall as the whole list. Measured heights and the viewport are state,
 * and the layout and visible range are derived from them, while the anchor and the selection are
 * refs that change without a render. After a render the drawn rows are measured; a new height
 * makes a new layout, and a new layout restores the scroll position from the anchor before
 * painting. This repeats until no height changes.
 */
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
} from "react";
import { flushSync } from "react-dom";

import {
  layoutRows,
  OVERSCAN_PX,
  pruneHeights,
  restoreScrollTop,
  scrollAnchor,
  visibleRange,
  type RowLayout,
  type ScrollAnchor,
  type TimelineRow,
} from "./row-layout.ts";
import {
  captureTextSelection,
  keepSelection,
  restoreTextSelection,
  selectionPlace,
  type TimelineSelection,
} from "./text-selection.ts";

import "./conversation-timeline.css";

interface ConversationTimelineProps<Row extends TimelineRow> {
  readonly rows: readonly Row[];
  readonly renderRow: (row: Row) => ReactNode;
  readonly startAtEnd?: boolean;
  /** Each higher number takes the reader to the end. */
  readonly endRequests?: number;
  /** In pixels above and below what is seen. */
  readonly overscan?: number;
  readonly busy?: boolean;
  readonly label?: string;
}

interface Viewport {
  readonly top: number;
  readonly height: number;
}

/** Less is the rounding of the browser. */
const NOTICED_PX = 0.5;

/** The same map when the rows that are drawn are as tall as they were. */
function measuredHeights(
  list: Element,
  former: ReadonlyMap<string, number>,
  rows: readonly TimelineRow[],
): ReadonlyMap<string, number> {
  const changed = new Map<string, number>();
  for (const row of list.querySelectorAll<HTMLElement>("[data-agent-row-id]")) {
    const { height } = row.getBoundingClientRect();
    const id = row.dataset.agentRowId ?? "";
    // A height of 0 is skipped, so the last known height or the estimate stands. With 56 noted,
    // 56.3 counts as the same and 72 replaces it.
    if (height > 0 && Math.abs((former.get(id) ?? 0) - height) > NOTICED_PX) changed.set(id, height);
  }
  // Measuring follows each render, so handing back the same map is what lets React skip the next
  // render and ends the cycle.
  return changed.size === 0 ? former : new Map([...pruneHeights(former, rows), ...changed]);
}

/** A long list of which only the part in sight has elements. It stays at its end, or where its reader is. */
export function ConversationTimeline<Row extends TimelineRow>({
  rows,
  renderRow,
  startAtEnd = true,
  endRequests = 0,
  overscan = OVERSCAN_PX,
  busy = false,
  label = "Agent conversation",
}: ConversationTimelineProps<Row>): ReactNode {
  const list = useRef<HTMLDivElement>(null);
  const anchor = useRef<ScrollAnchor | null>(null);
  const isLaidOut = useRef(false);
  const selection = useRef<TimelineSelection | null>(null);
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(() => new Map());
  // Until the list has been read, a height of 1 with the default overscan draws the rows within
  // the first 501 pixels.
  const [viewport, setViewport] = useState<Viewport>({ top: 0, height: 1 });
  const layout = useMemo(() => layoutRows(rows, heights), [rows, heights]);
  const [start, end] = visibleRange(layout, viewport.top, viewport.height, overscan);

  const readViewport = (): void => {
    if (!list.current) return;
    const { scrollTop: top, clientHeight } = list.current;
    const height = Math.max(1, clientHeight);
    // The anchor belongs to the layout of the current render, so it must be taken while the
    // elements still match that layout.
    anchor.current = scrollAnchor(layout, top, height);
    setViewport((former) => (former.top === top && former.height === height ? former : { top, height }));
  };
  const measureRows = (): void => {
    if (list.current) setHeights(measuredHeights(list.current, heights, rows));
  };

  const settle = useEffectEvent((next: RowLayout) => {
    if (!list.current) return;
    const height = Math.max(1, list.current.clientHeight);
    const isFirst = !isLaidOut.current;
    isLaidOut.current = true;
    // With no anchor, restoreScrollTop goes to the end. That is why a list that should start at
    // its top leaves the position alone the first time.
    if (!isFirst || startAtEnd) list.current.scrollTop = restoreScrollTop(anchor.current, next, height);
    selection.current = keepSelection(selection.current, next);
    // Read back at once rather than on the later scroll event, so that the rows for the new
    // position are drawn before the screen is.
    readViewport();
  });
  useLayoutEffect(() => settle(layout), [layout]);

  const showEnd = useEffectEvent(() => {
    anchor.current = null;
    settle(layout);
  });
  useLayoutEffect(() => {
    if (endRequests > 0) showEnd();
  }, [endRequests]);

  const followRendering = useEffectEvent(() => {
    measureRows();
    if (list.current && selection.current) restoreTextSelection(list.current, selection.current);
  });
  // Any rendering may have changed the height of a row, or the text under the selection.
  useLayoutEffect(() => followRendering());

  const resize = useEffectEvent(() =>
    // Before the screen is drawn, or the end of the list would jump.
    flushSync(() => {
      if (!list.current) return;
      const height = Math.max(1, list.current.clientHeight);
      // Must come before readViewport, which replaces the anchor. In a list of 2000 pixels at its
      // end, with top 1400 and height 600, shrinking to 400 would leave 200 pixels below and lose
      // the end; restoring first moves the top to 1600.
      if (height !== viewport.height) list.current.scrollTop = restoreScrollTop(anchor.current, layout, height);
      readViewport();
      measureRows();
    }),
  );
  useEffect(() => {
    if (!list.current) return;
    const observer = new ResizeObserver(() => resize());
    observer.observe(list.current);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    const listening = new AbortController();
    const follow = (): void => {
      if (!list.current) return;
      const place = selectionPlace(list.current);
      // What was selected in rows that are out of sight comes back with them.
      if (place !== "lost") selection.current = place === "rows" ? captureTextSelection(list.current) : null;
    };
    document.addEventListener("selectionchange", follow, { signal: listening.signal });
    return () => listening.abort();
  }, []);

  const spacer: CSSProperties = { height: layout.totalHeight };
  return (
    <div
      ref={list}
      className="kor-timeline"
      role="log"
      aria-live="polite"
      aria-relevant="additions text"
      aria-label={label}
      aria-busy={busy}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls with the keys
      tabIndex={0}
      data-agent-virtual-list="true"
      onPointerDown={({ button, shiftKey }) => {
        // A plain press begins a new selection, which the next render would otherwise overwrite
        // with the old one. With shift the old one is extended, so it is kept.
        if (button === 0 && !shiftKey) selection.current = null;
      }}
      onScroll={readViewport}
    >
      <div className="kor-timeline-rows" style={spacer}>
        {layout.rows.slice(start, end).map((row, index) => (
          <div
            key={row.id}
            className="kor-timeline-row"
            style={{ transform: `translateY(${layout.offsets[start + index]}px)` }}
            data-agent-row-id={row.id}
            data-agent-row-kind={row.kind}
          >
            {renderRow(row)}
          </div>
        ))}
      </div>
    </div>
  );
}
