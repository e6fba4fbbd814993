import { stripDuplicateSuffix } from "#foundation/references/topology-keys.ts";

import { FeatureError } from "../library/kernel-errors.ts";
import type { BodyRecord, FeatureOrder } from "../model/evaluation-state.ts";
import type { CombineOperation, KernelContext, NamedShape } from "../model/kernel-context.ts";
import type { OperationResult } from "../topology/operation-history.ts";

import { haveCommonInside } from "./common-inside.ts";
import { stampPrisms } from "./stamp/stamp-prisms.ts";
import { effectiveCut, isSameVolume, trustedBoolean } from "./trusted-boolean.ts";

/** Joins, cuts or intersects the target with the tool and puts the result in its place; a failure leaves it as it was. */
export function combine(
  context: KernelContext,
  target: BodyRecord,
  tool: NamedShape,
  operation: CombineOperation,
  featureId: string,
  featureOrder: FeatureOrder,
): void {
  const isMeshDerived = [target, tool].some(({ shape }) => context.meshDerivedShapes.has(shape));
  const name = ({ shape, history }: OperationResult): NamedShape => {
    const sources = [target, { ...tool, reversed: operation === "cut" }];
    const faces = context.nameResult(shape, history, sources, featureOrder, () => `${featureId}:new`);
    history.free();
    return { shape, faces };
  };

  const stamped = operation !== "intersect" && !isMeshDerived && stampPrisms(context, target, tool, operation);
  let result = name(stamped || trustedBoolean(context, target, tool, operation, isMeshDerived));
  if (operation === "cut") {
    if (result.faces.length === 0) {
      const advice = "make the cut smaller or delete the body instead";
      throw new FeatureError(`Cut: nothing of "${target.name}" would remain; ${advice}`);
    }
    const effective = !stamped && missedTheTarget(context, target, tool, result) && effectiveCut(context, target, tool);
    if (effective) result = name(effective);
  }
  if (isMeshDerived) context.meshDerivedShapes.add(result.shape);
  target.shape = result.shape;
  target.faces = result.faces;
}

/** Whether a cut removed nothing although it should have: the library overlooks some nearly coincident faces. */
function missedTheTarget(context: KernelContext, target: NamedShape, tool: NamedShape, result: NamedShape): boolean {
  // A face that the target never had shows at once that something was removed.
  const known = new Set(target.faces.map(({ key }) => stripDuplicateSuffix(key)));
  const isNew = ({ key, aliases }: NamedShape["faces"][number]) =>
    ![key, ...aliases].some((name) => known.has(stripDuplicateSuffix(name)));
  if (result.faces.some(isNew)) return false;
  return (
    isSameVolume(context.volumeOf(result.shape), context.volumeOf(target.shape)) &&
    haveCommonInside(context, target, tool)
  );
}
