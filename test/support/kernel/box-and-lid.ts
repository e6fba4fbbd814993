import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";

import type { WrittenSketch } from "../sketch/written-sketch.ts";

import { circles, extrudeStep, rectangle, sketchStep } from "./solid-steps.ts";

const alongX = (id: string, profile: WrittenSketch, offset: number, fields: Partial<ExtrudeFeature>) => [
  sketchStep(`${id}-sketch`, profile, { kind: "plane", plane: "YZ", offset }),
  extrudeStep(id, `${id}-sketch`, fields),
];

/**
 * The bodies "body:box" and "body:lid", from x = 0 to 40 and up to y = 30. Their knuckles, of radius 3 and 4, lie side by
 * side on the line y = −1, z = 22.
 */
export const boxAndLid = (): readonly FeatureRecord[] => [
  ...alongX("box", rectangle([0, 0], 30, 20), 0, { distance: 40, resultBodyName: "Box" }),
  ...alongX("pin", circles([-1, 22, 3]), 0, { distance: 20, operation: "join", targetBodyId: "body:box" }),
  ...alongX("lid", rectangle([2.5, 21], 27.5, 3), 0, { distance: 40, resultBodyName: "Lid" }),
  ...alongX("eye", circles([-1, 22, 4]), 21, { distance: 19, operation: "join", targetBodyId: "body:lid" }),
];
