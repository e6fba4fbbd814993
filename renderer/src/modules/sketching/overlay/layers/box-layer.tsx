/*
 * Shows the box selection that is under way as a chip with its filters, and nothing while the
 * marks hold no box.
 */
import type { ReactNode } from "react";

import { BoxSelectChip } from "#interface/viewport/picking/box-select-chip.tsx";
import { useSelected } from "#store/use-selected.ts";
import { boxSelectionMode } from "#view/picking/window-select.ts";

import { SKETCH_BOX_FILTERS } from "../box-select.ts";
import type { SketchSurface } from "../sketch-surface.ts";

export function BoxLayer({ surface }: { readonly surface: SketchSurface }): ReactNode {
  const box = useSelected(surface.marks, (marks) => marks.box);
  if (!box) return null;
  // The corners stay in the order of the drag, unsorted, because the mode is derived from x0 and
  // x1.
  const [[x0, y0], [x1, y1]] = [box.from, box.to];
  const filters = SKETCH_BOX_FILTERS.map(({ id, key, label }) => ({ key, label, active: id === box.filter }));
  return (
    <BoxSelectChip
      {...{ x0, y0, x1, y1, filters }}
      mode={boxSelectionMode(x0, x1)}
      filterLabel={filters.find(({ active }) => active)?.label ?? ""}
      hint="Tab cycles"
    />
  );
}
