import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { StepExportBody } from "../exports.ts";

import { readStepShape } from "./read-step-shape.ts";

/** Readers compute the borders of these anew without trouble. */
const PLAIN_SURFACES: ReadonlySet<string> = new Set(["plane", "cylinder", "cone", "sphere"]);
/** As a share of the volume. */
const SAME_VOLUME = 0.002;
/** As a share of the whole body, for crumbs beside it. */
const NO_VOLUME = 1e-6;

export const hasFreeForm = ({ describeShape }: KernelContext, shape: TopoDS_Shape): boolean =>
  describeShape(shape).some(({ surface }) => !PLAIN_SURFACES.has(surface));

/** Whether a file may spoil the body. One that is unsound already has nothing to lose. */
export const isAtRisk = (context: KernelContext, shape: TopoDS_Shape): boolean =>
  (hasFreeForm(context, shape) || context.facesOf(shape).some((face) => hasTouchingBorders(context.oc, face))) &&
  context.isSolidValid(shape);

function hasTouchingBorders(oc: Oc, face: TopoDS_Face): boolean {
  if (face.NbChildren() < 2) return false;
  const corners = new DistinctShapes<TopoDS_Shape>(oc);
  return [...explore(oc, face, "TopAbs_WIRE")].some((border) => {
    const others = corners.items.length;
    return [...explore(oc, border, "TopAbs_VERTEX")].some((corner) => corners.add(corner, () => corner) < others);
  });
}

/** Those of the bodies that don't come back from the file as sound solids of their volume. */
export function lostBodies(
  { oc, volumeOf, isSolidValid }: KernelContext,
  bodies: readonly StepExportBody[],
  file: Uint8Array,
): readonly StepExportBody[] {
  if (bodies.length === 0) return [];
  const unclaimed = new Set(solidsOf(oc, readStepShape(oc, file)));
  const comesBack = (solid: TopoDS_Shape, whole: TopoDS_Shape): boolean => {
    const volume = volumeOf(solid);
    const allowed = Math.max(SAME_VOLUME * volume, NO_VOLUME * volumeOf(whole));
    const twin = [...unclaimed].find((read) => Math.abs(volumeOf(read) - volume) <= allowed && isSolidValid(read));
    return twin !== undefined && unclaimed.delete(twin);
  };
  return bodies.filter(({ shape }) => !solidsOf(oc, shape).every((solid) => comesBack(solid, shape)));
}
