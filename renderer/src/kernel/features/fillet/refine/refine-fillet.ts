/*
 * Takes a fillet that the library has already made and rebuilds its rounded faces for G2
 * continuity, set back corners or both. It gathers the rounded edges as tangent chains, hands them
 * with the topology before and after the fillet to rebuildFillet, and checks the solid that comes
 * back. At the end it carries the face names of the library's fillet over to the new faces.
 */
import type { FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import { SMALLEST_BLEND } from "../blend-options.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { rebuildFillet } from "./rebuild-fillet.ts";

/** Gives a fillet that the library made the evenly bending faces or the set back corners that the step asks for. */
export function refineFillet(
  { id, radius, continuity, corner, setback = 1.5 * radius }: FilletFeature,
  context: KernelContext,
  { body, topology: before, edges }: SelectedEdges,
  rounded: NamedShape,
  history: OperationHistory,
): NamedShape {
  const { oc, topologyOf, isSolidValid, isFailure, describeError, withKeys } = context;
  const fail = (message: string): never => context.fail(message, { bodyId: body.id, edgeKeys: [] });
  const [isEven, isSetBack] = [continuity === "g2", corner === "setback"];
  if (isSetBack && setback < SMALLEST_BLEND) fail("The corner setback must be positive");
  const spines = tangentChains(oc, body.shape, rawEdges(before, edges)).chains.flat();
  const fillet = { shape: rounded.shape, history, before, after: topologyOf(rounded.shape), spines };
  const rebuilt = rebuildFillet({ oc, fail, isFailure, describeError }, fillet, {
    isEven,
    setback: isSetBack ? setback : null,
  });
  // Without a rebuilt shape the library's fillet stands as it is, names included.
  if (!rebuilt) return rounded;
  if (!isSolidValid(rebuilt.shape)) {
    const part = isEven ? "G2 fillet" : "setback corner";
    fail(`Fillet failed: the ${part} did not make a valid solid (try G1, a rolling-ball corner or a smaller size)`);
  }
  const faces = context.describeShape(rebuilt.shape);
  // Origins hold positions in the rounded body's faces; one that leads to no face there, such as
  // −1, gets a new key.
  const names = rebuilt.origins.map((origin) => rounded.faces[origin] ?? { key: `${id}:new`, aliases: [] });
  return { shape: rebuilt.shape, faces: withKeys(faces, numberFaceNames(names, faces)) };
}
