/*
 * Skins a row of wires into one solid with the library's section lofter, then puts it through the
 * check for a sound solid and the step for flat sides. The history goes along with the shape,
 * since only the maker that built it can answer for its faces.
 */
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Wire } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireSoundSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { withFlatSides, type ProfileSolid } from "#kernel/operations/solids/flat-sides.ts";

import { onEndlessCone } from "./endless-cone.ts";

interface Options {
  readonly ruled?: boolean | undefined;
  readonly periodic?: boolean | undefined;
  /** Whether the wires have matching edges. */
  readonly isMatched: boolean;
}

/** Higher ones only make the surfaces slow to measure. */
const MAX_DEGREE = 5;

/** The solid whose sides run through the wires. */
export function loftThrough(
  context: KernelContext,
  wires: readonly TopoDS_Wire[],
  { ruled = false, periodic, isMatched }: Options,
): ProfileSolid {
  const maker = new context.oc.BRepOffsetAPI_ThruSections(true, ruled, 1e-6);
  for (const wire of wires) maker.AddWire(wire);
  // Matched wires already pair edge by edge, so the library's own matching pass, which may cut
  // them anew or move their starts, is left off.
  maker.CheckCompatibility(!isMatched);
  if (isMatched) maker.SetMaxDegree(MAX_DEGREE);
  maker.Build();
  if (!maker.IsDone()) throw new FeatureError("Loft failed: the profiles cannot be connected");
  const lofted: ProfileSolid = {
    shape: requireSoundSolid(context, maker.Shape(), "Loft"),
    history: {
      // The closure keeps the maker for later look-ups. A periodic loft closes on itself, so it
      // names no first or last shape.
      generated: (edge) => [maker.GeneratedFace(edge)],
      ...(!periodic && { first: maker.FirstShape(), last: maker.LastShape() }),
    },
  };
  return withFlatSides(context, lofted, onEndlessCone);
}
