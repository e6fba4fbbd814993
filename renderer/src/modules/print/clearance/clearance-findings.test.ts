import { expect, it } from "vitest";

import { bodiesByComponentRef } from "#foundation/model/assembly/component-bodies.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";

import { clearanceFindings, type ClearancePass } from "./clearance-findings.ts";
import { printGrouping } from "./print-grouping.ts";

/** In a row, each 0.1 mm from the next. A name's letter is its component; "x" is none. */
const NAMES = ["a1", "a2", "b1", "c1", "x1", "x2"];
const bodies = NAMES.map((id, at) => ({
  id,
  name: id,
  createdBy: id,
  min: [10 * at, 0, 0] as const,
  max: [10 * at + 9.9, 1, 1] as const,
}));

function groupingOf(prints: Readonly<Record<string, "separate" | "inPlace">>) {
  const components = Object.entries(prints).map(([id, print]) => ({
    id,
    name: id,
    folderId: id,
    grounded: false,
    print,
  }));
  const parent = Object.fromEntries(NAMES.map((id) => [bodyItemKey(id), id.charAt(0)]));
  const membership = bodiesByComponentRef({ components }, { parent }, bodies);
  return printGrouping({ assembly: assemblyOf([], { components }), membership, instanceSteps: [] });
}

async function messages(pass: Partial<ClearancePass>, pairsPerCall = Infinity): Promise<readonly string[]> {
  const gap = {
    distance: 0.1,
    pointA: [0, 0, 0],
    pointB: [0.1, 0, 0],
    relation: "clear",
    overlapVolume: null,
    ms: 0,
  } as const;
  const measureClearance: ClearancePass["kernel"]["measureClearance"] = (_, { pairs }) =>
    Promise.resolve({
      pairs: pairs.slice(0, pairsPerCall).map((pair) => Object.assign({}, pair, gap)),
      skipped: pairs.slice(pairsPerCall),
      ms: 0,
    });
  const usual = {
    kernel: { measureClearance },
    features: [],
    bodies,
    minClearanceMm: 0.3,
    grouping: groupingOf({}),
    budgetMs: Infinity,
  };
  return (await clearanceFindings({ ...usual, ...pass })).map(({ message }) => message);
}

it("measures only what an assembly prints together, and says why", async () => {
  expect(
    await messages({ grouping: groupingOf({ a: "separate", b: "separate", c: "inPlace", empty: "separate" }) }),
  ).toEqual([
    'Clearance a1 ↔ a2 0.1 mm < 0.3 mm. Both are in the component "a" (one part).',
    "Clearance c1 ↔ x1 0.1 mm < 0.3 mm. They print together (print-in-place).",
    "Clearance x1 ↔ x2 0.1 mm < 0.3 mm. They print together (bodies in no component).",
    expect.stringContaining(
      "Assembly: 2 close pairs of parts printed separately not checked — 3 parts print on their own (components, instance copies), 1 in place. ",
    ),
  ]);
});

it("tells how many pairs it left when time ran out or it was cancelled", async () => {
  expect((await messages({}, 2)).slice(2)).toEqual([
    "Clearance not checked for 3 of 5 close body pairs (time budget).",
  ]);
  let measured = 0;
  const stopped = await messages({ onProgress: (done) => void (measured = done), cancelled: () => measured > 0 });
  expect(stopped.slice(4)).toEqual(["Clearance not checked for 1 of 5 close body pairs (cancelled)."]);
});
