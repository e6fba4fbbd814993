import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, solidsOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { isClosed } from "#kernel/measures/solid-validity.ts";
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

/**
 * Those of the bodies that don't come back from the file as sound solids of their volume. Free-form faces are read back
 * as splines, whose exact volume can take a minute; measured quickly on both sides, the errors are the same.
 */
export function lostBodies(
  context: KernelContext,
  bodies: readonly StepExportBody[],
  file: Uint8Array,
): readonly StepExportBody[] {
  if (bodies.length === 0) return [];
  const { oc } = context;
  const unclaimed = new Map(solidsOf(oc, readStepShape(oc, file)).map((read) => [read, quickVolumeOf(oc, read)]));
  const comesBack = (solid: TopoDS_Shape, whole: number): boolean => {
    const volume = quickVolumeOf(oc, solid);
    const allowed = Math.max(SAME_VOLUME * volume, NO_VOLUME * whole);
    const twin = [...unclaimed].find(([read, found]) => Math.abs(found - volume) <= allowed && isSound(context, read));
    return twin !== undefined && unclaimed.delete(twin[0]);
  };
  return bodies.filter(({ shape }) => {
    const whole = quickVolumeOf(oc, shape);
    return !solidsOf(oc, shape).every((solid) => comesBack(solid, whole));
  });
}

const isSound = ({ oc, topologyOf }: KernelContext, solid: TopoDS_Shape): boolean =>
  isValidShape(oc, solid) && isClosed(oc, topologyOf(solid));
