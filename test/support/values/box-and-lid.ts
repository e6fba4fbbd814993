/** A box 20 mm high, and a lid that hangs down from 30 mm by the parameter `lid`: they meet at 10. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";

import { onXY } from "../kernel/solid-steps.ts";

export const LID_PARAMETER: Parameter = { id: "param-lid", name: "lid", unit: "mm", value: 8, min: 4, max: 14 };

const BLOCK = { kind: "primitive", shape: "box", suppressed: false, operation: "new", width: 40, depth: 30 } as const;

export const BOX_AND_LID: readonly FeatureRecord[] = [
  { ...BLOCK, id: "box", name: "Box", plane: onXY(), center: [0, 0, 0], height: 20 },
  {
    ...BLOCK,
    id: "lid",
    name: "Lid",
    plane: onXY(30),
    center: [0, 0, 30],
    flip: true,
    height: 8,
    heightExpression: "lid",
  },
];
