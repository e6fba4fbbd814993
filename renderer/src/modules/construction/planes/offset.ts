/*
 * Defines a plane at a distance from a reference plane. A click or the badge sets the base, the
 * arrow handle sets the distance, and the definition joins the two.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";
import { pickPlaneReference } from "#store/tools/picked-references.ts";

import { baseBadge } from "./base-badge.ts";
import type { PlaneMode } from "./draft.ts";

export const offsetPlane: PlaneMode = {
  label: "Offset",
  prompt: ({ base }) =>
    base
      ? "Drag the arrow or type the offset; click another face or plane to change the base."
      : "Click a planar face or a construction plane (or pick XY/XZ/YZ) to offset from.",
  accept(pick, _draft, evaluation) {
    const base = pickPlaneReference(pick, evaluation);
    return base && { base };
  },
  definition: ({ base, distance }) => base && { kind: "offset", base, distance },
  badges: (draft) => [baseBadge(draft)],
  handle({ base, distance }, evaluation) {
    const plane = base && planePointNormal(base, evaluation);
    // There is no arrow until a base is chosen and resolves in the evaluation.
    if (!plane) return null;
    // The arrow is at least HANDLE_REACH long, so a small offset still leaves something to grip,
    // and it keeps the sign of the distance. With a reach of 20, −3 would be drawn as −20 and 35
    // as 35; 0 counts as positive.
    return {
      kind: "linear",
      id: "offset",
      label: "Plane offset",
      unit: "mm",
      value: distance,
      base: plane.point,
      dir: plane.normal,
      length: distance < 0 ? Math.min(distance, -HANDLE_REACH) : Math.max(distance, HANDLE_REACH),
      snap: { zero: plane.point, start: false },
      apply: (draft, value) => withFields(draft, { distance: value }),
    };
  },
};
