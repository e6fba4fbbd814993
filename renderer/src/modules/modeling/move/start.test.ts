import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { circles, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { startSketchMove } from "./start.ts";

it("takes hold of a profile where the source of its projected geometry is now", () => {
  const signature = { curve: "circle", midpoint: [40, 0, 0], length: 19, direction: null } as const;
  const source = { kind: "edge", ref: { bodyId: "body:b", key: "rim", signature } } as const;
  const hole = sketchStep("s", circles([10, 0, 3]), onXY(), {
    projections: [{ id: "j1", source, entities: ["circle0"] }],
  });
  const shown = { featureId: "s", frame: principalPlaneFrame("XY", 0), profiles: [], curves: [] };
  const projectedEntities = [{ id: "centre0", kind: "point", x: 40, y: 0 }] as const;
  const evaluation = { ...EMPTY_EVALUATION, sketches: [{ ...shown, projectedEntities }] };
  const tool = startSketchMove({ kind: "sketchProfile", featureId: "s" }, { features: [hole], evaluation });
  expect(tool?.pivot).toEqual([40, 0, 0]);
});
