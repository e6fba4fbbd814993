import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import type { KernelSession } from "./kernel-session.ts";

/**
 * Builds a small part, since the first use of each part of the library compiles it: that takes a second in all, better
 * now than under the user's first drag. Real work goes first.
 */
export async function warmUp(session: KernelSession, hasRealWork: () => boolean): Promise<void> {
  for (let count = 1; count <= SMALL_PART.length; count += 1) {
    // oxlint-disable-next-line no-await-in-loop -- requests may come in between
    await new Promise((resolve) => void setTimeout(resolve));
    if (hasRealWork()) return;
    // oxlint-disable-next-line no-await-in-loop
    await session.evaluate(SMALL_PART.slice(0, count));
  }
}

const step = (id: string, kind: string, fields: object): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  ...fields,
});

const plane = { kind: "plane", plane: "XY", offset: 0 };
const bodyId = "body:block";

/** A block with a hole and rounded edges. */
export const SMALL_PART: readonly FeatureRecord[] = [
  step("square", "sketch", { plane, ...addRectangle(EMPTY_SKETCH, [0, 0], [20, 20]).sketch }),
  step("block", "extrude", {
    profile: { kind: "sketch", featureId: "square" },
    distance: 10,
    symmetric: false,
    operation: "new",
  }),
  step("circle", "sketch", { plane, ...addCircle(EMPTY_SKETCH, [10, 10], 4).sketch }),
  step("hole", "extrude", {
    profile: { kind: "sketch", featureId: "circle" },
    distance: 10,
    symmetric: false,
    operation: "cut",
    targetBodyId: bodyId,
  }),
  step("edges", "fillet", { edges: [], rules: [{ kind: "convex", bodyId }], radius: 1 }),
];
