/** A part with a face of each common kind: a plate of 60 × 30 × 10 mm with a bore, a pin and a cone in a row. */
import { openKernelSession } from "./kernel-session.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "./solid-steps.ts";

export const PLATE = "body:plate";

const joined = { operation: "join", targetBodyId: PLATE } as const;

export const plateSteps = [
  sketchStep("outline", rectangle([0, 0], 60, 30)),
  extrudeStep("plate", "outline", { name: "Plate" }),
  sketchStep("disc", circles([15, 15, 5])),
  extrudeStep("bore", "disc", { ...joined, name: "Bore", operation: "cut", extent: { kind: "throughAll" } }),
  sketchStep("ring", circles([30, 15, 3]), onXY(10)),
  extrudeStep("pin", "ring", { ...joined, name: "Pin", distance: 5 }),
  sketchStep("foot", circles([45, 15, 4]), onXY(10)),
  extrudeStep("cone", "foot", { ...joined, name: "Cone", distance: 6, taper: 20 }),
];

const session = await openKernelSession();
export const plateEvaluation = await session.evaluate(plateSteps);
