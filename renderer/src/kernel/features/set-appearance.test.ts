import { expect, it } from "vitest";

import type { SetAppearanceFeature } from "#foundation/model/feature-kinds/document/appearance.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const session = await openKernelSession();
const block = [sketchStep("square", rectangle([0, 0], 20, 20)), extrudeStep("block", "square")];
const result = await session.evaluate(block);
const [top, side] = ["block:end:0", "block:side:0:line1"].map((key) => faceRef(result, "body:block", key));

const paint = (id: string, color: string, faces?: SetAppearanceFeature["faces"]): SetAppearanceFeature => ({
  id,
  name: "Paint",
  kind: "setAppearance",
  suppressed: false,
  bodyId: "body:block",
  color,
  ...(faces && { faces }),
});

it("colours the body and styles its faces, until the next step clears them", async () => {
  if (!top || !side) throw new Error("The block lacks faces");
  const gone = { ...side, key: "gone:side:0:x", signature: { ...side.signature, area: 1 } };
  const styled = paint("styled", "#112233", [
    { face: top, color: "#445566" },
    { face: side, material: "steel" },
    { face: gone, color: "#000000" },
  ]);
  const first = await session.evaluate([...block, styled]);
  expect(first.bodies).toMatchObject([
    { color: "#112233", faceStyles: { [top.key]: { color: "#445566" }, [side.key]: { material: "steel" } } },
  ]);
  expect(first.warnings).toEqual({ styled: "1 face keeps the body appearance: the face is gone" });

  const second = await session.evaluate([...block, styled, paint("plain", "#FFFFFF")]);
  expect(second.bodies[0]?.color).toBe("#FFFFFF");
  expect(second.bodies[0]?.faceStyles).toBeUndefined();
});
