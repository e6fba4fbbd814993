import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { CombineOperation, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { stampPrisms } from "../stamp/stamp-prisms.ts";

import { trustedBoolean } from "./trusted-boolean.ts";

/** Results of so few faces are checked in milliseconds. */
const MAX_CHEAP_FACES = 40;

/** Joins, cuts or intersects the target with the tool and puts the result in its place; a failure leaves it as it was. */
export function combine(
  context: KernelContext,
  target: BodyRecord,
  tool: NamedShape,
  operation: CombineOperation,
  featureId: string,
  featureOrder: FeatureOrder,
  isWholeStep = false,
): void {
  const { meshDerivedShapes, nameResult } = context;
  const isMeshDerived = [target, tool].some(({ shape }) => meshDerivedShapes.has(shape));
  // What a join leaves torn mostly touches along a line only, where no hair of overlap would hold it.
  const isCheap = isWholeStep && operation !== "join" && target.faces.length + tool.faces.length <= MAX_CHEAP_FACES;
  const stamped =
    isMeshDerived || operation === "intersect" ? undefined : stampPrisms(context, target, tool, operation);
  const { shape, history } = stamped ?? trustedBoolean(context, { target, tool, operation }, isMeshDerived || isCheap);

  const sources = [target, { ...tool, reversed: operation === "cut" }];
  const faces = nameResult(shape, history, sources, featureOrder, () => `${featureId}:new`);
  history.free();
  if (operation === "cut" && faces.length === 0) {
    const advice = "make the cut smaller or delete the body instead";
    throw new FeatureError(`Cut: nothing of "${target.name}" would remain; ${advice}`);
  }
  if (isMeshDerived) meshDerivedShapes.add(shape);
  target.shape = shape;
  target.faces = faces;
}
