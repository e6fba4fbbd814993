/*
 * Runs a boolean on two named shapes, then has the faces of the result named from the operation's
 * history and both inputs. The feature's order and id are bound first, so one feature can reuse
 * the returned function.
 */
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind, type BooleanOptions } from "#kernel/operations/boolean.ts";

export type NamedBoolean = (
  kind: BooleanKind,
  first: NamedShape,
  second: NamedShape,
  options?: BooleanOptions,
) => NamedShape;

/** Combines two shapes; each face keeps the name that it has on one of them. */
export const namedBoolean =
  ({ oc, nameResult }: KernelContext, featureOrder: FeatureOrder, featureId: string): NamedBoolean =>
  (kind, first, second, options) => {
    const { shape, history } = booleanWithHistory(oc, kind, first.shape, second.shape, options);
    // A cut turns the second shape's faces inside out.
    const sources = [first, { ...second, reversed: kind === "cut" }];
    const faces = nameResult(shape, history, sources, featureOrder, () => `${featureId}:new`);
    // Naming takes the history, so freeing it must come after.
    history.free();
    return { shape, faces };
  };
