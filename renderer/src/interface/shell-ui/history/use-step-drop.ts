/*
 * Tracks where a dragged step would land in the list and carries out the drop. Each dragover
 * stores the index for the caller to draw, while the drop works it out afresh from its own event.
 */
import { useState, type DragEvent } from "react";

import { dropAt, insertionIndex } from "./history-drag.ts";

/** For the list of steps: before which of them a dragged one would go, null when nowhere. */
export function useStepDrop(stepCount: number) {
  const [dropIndex, setDropIndex] = useState<number | null>(null);
  const dropHandlers = {
    onDragOver(event: DragEvent): void {
      const index = insertionIndex(event, stepCount);
      // The browser allows a drop only where dragover was cancelled, so a spot without an index
      // stays closed.
      if (index !== null) event.preventDefault();
      setDropIndex(index);
    },
    onDrop(event: DragEvent): void {
      const index = insertionIndex(event, stepCount);
      setDropIndex(null);
      if (index === null) return;
      event.preventDefault();
      dropAt(event, index);
    },
    onDragEnd: () => setDropIndex(null),
    onDragLeave({ currentTarget, relatedTarget }: DragEvent): void {
      // Moving onto a child also fires dragleave; the index is cleared only when the pointer
      // really left the list.
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setDropIndex(null);
    },
  };
  return { dropIndex, dropHandlers };
}
