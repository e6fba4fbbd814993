/*
 * Answers the distance query for two posed bodies. A result from intricateNearest is taken as it
 * is; otherwise the exact search runs on the posed shapes, and its result passes through
 * withMissedNearest with the meshed faces.
 */
import { NO_PLACEMENT } from "#foundation/geometry/placement.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { meshedFacesOf } from "./body-mesh.ts";
import { intricateNearest } from "./intricate-nearest.ts";
import { withMissedNearest } from "./missed-nearest.ts";
import { nearestBetween, type Nearest } from "./nearest-between.ts";
import { PairMemory } from "./pair-memory.ts";
import { posedShape, type PosedBody } from "./posed-body.ts";

const known = new PairMemory<Nearest>();

/** The exact distance of two bodies; 0 where they meet or one holds the other. */
export function nearestOfBodies(model: QueriedModel, a: PosedBody, b: PosedBody): Nearest {
  // Poses are compared by identity and are not part of the memory's key, so only pairs at rest may
  // be remembered; a moved pair is computed on each call.
  const isAtRest = a.pose === NO_PLACEMENT && b.pose === NO_PLACEMENT;
  return isAtRest ? known.recall(a.body.shape, b.body.shape, () => compute(model, a, b)) : compute(model, a, b);
}

function compute(model: QueriedModel, a: PosedBody, b: PosedBody): Nearest {
  const intricate = intricateNearest(model, a, b);
  if (intricate) return intricate;
  const { oc } = model.context;
  const { isInner, ...found } = nearestBetween(
    oc,
    posedShape(oc, a.body.shape, a.pose),
    posedShape(oc, b.body.shape, b.pose),
  );
  const faces = [meshedFacesOf(model, a.body, a.pose), meshedFacesOf(model, b.body, b.pose)] as const;
  return { ...withMissedNearest(oc, found, ...faces), isInner };
}
