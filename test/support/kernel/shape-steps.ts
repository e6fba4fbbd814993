/** Steps that bring any solid that a test can make into a real kernel session. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { registerKernelModule } from "#kernel/model/evaluator-registry.ts";

import { solidMaker } from "./kernel-solids.ts";

export type MakeShape = (solids: ReturnType<typeof solidMaker>, oc: Oc) => TopoDS_Shape;

const makers: MakeShape[] = [];

registerKernelModule({
  id: "test-shapes",
  featureEvaluators: {
    testShape({ id, maker }, state, context) {
      const shape = makers[Number(maker)]?.(solidMaker(context.oc), context.oc) ?? context.fail("No such shape");
      const described = context.describeShape(shape);
      const names = described.map((_, index) => ({ key: `${id}:${index}`, aliases: [`former:${index}`] }));
      context.addBody(state, { id, name: id, createdBy: id, shape, faces: context.withKeys(described, names) });
    },
  },
});

/** One step for each entry, whose body has the entry's name as its id; its faces are "{id}:{number}". */
export const shapeSteps = (shapes: Readonly<Record<string, MakeShape>>): readonly FeatureRecord[] =>
  Object.entries(shapes).map(([id, make]) => ({
    id,
    name: id,
    kind: "testShape",
    suppressed: false,
    maker: makers.push(make) - 1,
  }));
