import { useLayoutEffect, type RefObject } from "react";

import { createStore } from "#store/observable.ts";
import { useSelected } from "#store/use-selected.ts";

const MIN_ROWS = 3;
const MAX_ROWS = 12;
const ROW_GAP = 2;

/** One for the column and its "More" list, so that the list holds exactly what the column left out. */
const capacityStore = createStore(() => ({ rows: 9 }));

/** Where not all fit, the last row is taken by "More". */
export function useFittedList<Item>(items: readonly Item[]): Record<"shown" | "more", readonly Item[]> {
  const rows = useSelected(capacityStore, (state) => state.rows);
  const visible = items.length <= rows ? items.length : rows - 1;
  return { shown: items.slice(0, visible), more: items.slice(visible) };
}

/** Counts the rows between the top of the list and the end of the room that the column has. */
export function useMeasuredCapacity(list: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = list.current;
    const column = element?.closest("nav");
    if (!element || !column) return;
    const measure = (): void => {
      const rowHeight = (element.querySelector("button")?.offsetHeight ?? 32) + ROW_GAP;
      const space = column.getBoundingClientRect().bottom - element.getBoundingClientRect().top;
      capacityStore.setState({ rows: Math.min(MAX_ROWS, Math.max(MIN_ROWS, Math.floor(space / rowHeight))) });
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(column);
    return () => observer.disconnect();
  }, [list]);
}
