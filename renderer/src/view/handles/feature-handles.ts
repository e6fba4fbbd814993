/*
 * Translates the handles that a draft describes into the arrows, arcs and value chips of the view.
 * Ids get a prefix on the way out, and draftHandleId strips it when a value comes back.
 */
import { vecAdd, vecNegate, vecScale } from "#foundation/basics/math/vec3.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";

import { arcPoint } from "./arc-point.ts";
import type { AngleHandle, AxisHandle, ToolHandles, ValueChip } from "./tool-view.ts";

const PREFIX = "feature:";

/** The draft's own name for one of its handles; null for a handle of somebody else. */
export const draftHandleId = (handle: string): string | null =>
  handle.startsWith(PREFIX) ? handle.slice(PREFIX.length) : null;

/** What the view shows for the handles of a draft. */
export function featureHandles(handles: readonly DraftHandle[]): Pick<ToolHandles, "axis" | "angles" | "chips"> {
  const axis: AxisHandle[] = [];
  const angles: AngleHandle[] = [];
  const chips: ValueChip[] = [];
  for (const draftHandle of handles) {
    const { id, label, prefix, unit, value } = draftHandle;
    const handle = `${PREFIX}${id}`;
    const chip = { handle, label, unit, value, ...(prefix !== undefined && { prefix }) };
    if (draftHandle.kind === "linear") {
      const { base, dir: dragDir, length, snap } = draftHandle;
      // A negative length turns the arrow round but leaves dragDir alone: with dir +X and length
      // -20 the arrow points to -X and is 20 long, while the value still grows towards +X.
      const dir = length < 0 ? vecNegate(dragDir) : dragDir;
      const arrow = { handle, base, dir, length: Math.abs(length), dragDir, value };
      axis.push({ ...arrow, ...(snap && { snap: () => ({ dir: dragDir, ...snap }) }) });
      chips.push({ ...chip, at: vecAdd(base, vecScale(dragDir, length)), pointing: dir });
    } else if (draftHandle.kind === "angle") {
      const { center, ref, radius, drag, lever, snapDeg } = draftHandle;
      angles.push({
        handle,
        center,
        axis: draftHandle.axis,
        ref,
        radius,
        value,
        ring: false,
        color: null,
        ...(drag && { drag }),
        ...(lever !== undefined && { lever }),
        ...(snapDeg !== undefined && { snapDeg }),
      });
      // The value stands at half the angle and a quarter beyond the radius: 180° on a radius of 8
      // puts it at 90°, 10 from the centre. The knob sits on the arc itself, at the full 180°.
      chips.push({
        ...chip,
        at: arcPoint({ ...draftHandle, radius: 1.25 * radius }, value / 2),
        knob: arcPoint(draftHandle, value),
      });
    } else chips.push({ ...chip, at: draftHandle.at });
  }
  return { axis, angles, chips };
}
