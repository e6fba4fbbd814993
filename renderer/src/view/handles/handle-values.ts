import { vecDot } from "#foundation/basics/math/vec3.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewportToolFor } from "#view/extensions/viewport-tools.ts";
import { activeToolView } from "#view/scene/document-scene.ts";

import { moveSection, tiltSection } from "./section-values.ts";
import type { AxisHandle } from "./tool-view.ts";

/**
 * Gives a value to whom the handle belongs: the running tool or the section plane. `isFree` tells that the value comes
 * from a drag that snapped to nothing; all other values are kept exactly.
 */
export function applyHandleValue(handle: string, value: number, isFree: boolean): void {
  if (!Number.isFinite(value)) return;
  const { activeTool } = documentStore.getState();
  if (viewportToolFor(activeTool?.kind)?.applyHandleValue?.(handle, value, isFree)) return;
  if (handle === "section") moveSection(value, isFree);
  else if (handle === "sectionTilt:0") tiltSection(0, value);
  else if (handle === "sectionTilt:1") tiltSection(1, value);
}

/** The same for an arrow as it was when its drag began: one that has turned round since then counts the other way. */
export function applyArrowValue(
  { handle, dragDir }: Pick<AxisHandle, "handle" | "dragDir">,
  value: number,
  isFree: boolean,
): void {
  const arrow = activeToolView(documentStore.getState()).handles?.axis.find((other) => other.handle === handle);
  const isTurned = arrow !== undefined && vecDot(arrow.dragDir, dragDir) < 0;
  applyHandleValue(handle, isTurned ? -value : value, isFree);
}
