import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";

import type { PathCheckResult } from "./check-paths.ts";

/** A result, with what it was found on. */
export interface PathCheckRecord {
  readonly result: PathCheckResult;
  readonly view: ExplodeView;
  readonly context: BodyTransformContext;
}

/** None once the steps or the model are others: what was free then may be blocked now. */
export function currentPathCheck(
  record: PathCheckRecord | undefined,
  view: ExplodeView,
  context: BodyTransformContext,
): PathCheckResult | undefined {
  if (!record) return undefined;
  const { view: checked, context: model, result } = record;
  const isSame =
    model.bodies === context.bodies &&
    model.assemblyDocument.assembly === context.assemblyDocument.assembly &&
    model.items.parent === context.items.parent &&
    (checked === view || sameContent([checked.auto, checked.steps], [view.auto, view.steps]));
  return isSame ? result : undefined;
}
