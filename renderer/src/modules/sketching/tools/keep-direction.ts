import type { SketchComposer } from "#foundation/sketch-edit/composer.ts";

import type { ToolSnap } from "./sketch-tool-event.ts";

/** The line goes on running as it snapped, unless other constraints say otherwise. */
export function keepDirection(composer: SketchComposer, line: string, snap: ToolSnap): void {
  if (snap.horizontal) composer.constrain("horizontal", [line], true);
  else if (snap.vertical) composer.constrain("vertical", [line], true);
  else if (snap.perpendicularTo) composer.constrain("perpendicular", [line, snap.perpendicularTo], true);
  else if (snap.parallelTo) composer.constrain("parallel", [line, snap.parallelTo], true);
}
