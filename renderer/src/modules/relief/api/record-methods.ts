/*
 * Declares the methods that list, describe and delete reliefs without running a job. They read the
 * live reliefs of the store and build their answers on `reliefSummary`, so the common fields match
 * those of the edit methods. Deleting is a command and thus passes the write checks in
 * `reliefMethod`; the two queries do not.
 */
import { flagSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";

import { deleteRelief, liveReliefs } from "../relief-store.ts";

import { reliefMethod, reliefSummary, requireRelief, type ReliefParams } from "./relief-method.ts";
import { reliefIdSchema } from "./schemas.ts";

export const RECORD_METHODS = {
  "relief.list": reliefMethod({
    kind: "query",
    summary: "Lists the reliefs with their grids, their heights and the number of operations applied.",
    params: objectSchema({}),
    result: "[{reliefId, name, bodyId, nx, ny, px, base, heights: {min, max, mean}, unknown, ops}]",
    // `reliefSummary` builds a new object for each call, so adding `ops` to it leaves the stored
    // relief untouched.
    run: () => liveReliefs().map((live) => Object.assign(reliefSummary(live), { ops: live.relief.log.length })),
  }),
  "relief.get": reliefMethod({
    kind: "query",
    summary:
      "One relief with its plane, outline and log. `includeHeights` adds every sample, row by row from (u0, v0), null where unknown: large.",
    params: objectSchema({ reliefId: reliefIdSchema, includeHeights: flagSchema }, ["reliefId"]),
    result:
      "{reliefId, name, bodyId, frame: {origin, u, v, normal}, outline, base, px, nx, ny, u0, v0, heights: {min, max, mean}, unknown, inside, volumeMm3?, log, grid?}",
    // The samples are added only for an explicit true, since their number is nx·ny: a grid of 1000
    // by 1000 would put a million values into the answer. NaN marks an unknown height and becomes
    // null, because JSON has no NaN.
    run(_, { reliefId, includeHeights }: ReliefParams) {
      const live = requireRelief(reliefId);
      const { frame, outline, u0, v0, log, heights } = live.relief;
      const described = { ...reliefSummary(live), frame, outline, u0, v0, log };
      if (includeHeights !== true) return described;
      return {
        ...described,
        grid: Array.from(heights, (height) => (Number.isNaN(height) ? null : roundTo(height, 4))),
      };
    },
  }),
  "relief.delete": reliefMethod({
    kind: "command",
    summary: "Deletes a relief and its mesh body (no undo).",
    params: objectSchema({ reliefId: reliefIdSchema }, ["reliefId"]),
    result: "{deleted: reliefId}",
    run(_, { reliefId }: ReliefParams) {
      // `requireRelief` runs first, so an unknown id ends in a "notFound" error with candidates
      // and nothing is deleted.
      deleteRelief(requireRelief(reliefId).mesh.id);
      return { deleted: reliefId };
    },
  }),
};
