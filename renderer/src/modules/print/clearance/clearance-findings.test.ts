import { beforeEach, expect, it, vi } from "vitest";

import { bodiesByComponentRef } from "#foundation/model/assembly/component-bodies.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";

import { clearanceFindings, type ClearancePass } from "./clearance-findings.ts";
import { printGrouping } from "./print-grouping.ts";

// Only `performance` is faked, since that is the clock the kernel below reads and advances; other
// timers stay real. `void` keeps the hook from returning a value.
beforeEach(() => void vi.useFakeTimers({ toFake: ["performance"] }));

/** In a row, each 0.1 mm from the next. A name's letter is its component; "x" is none. */
const NAMES = ["a1", "a2", "b1", "c1", "x1", "x2"];
/**
 * Boxes 9.9 mm wide start every 10 mm, so a1 ends at 9.9 and a2 begins at 10. The next but one is
 * 10.1 mm away, which leaves five close pairs, the neighbours.
 */
const bodies = NAMES.map((id, at) => ({
  id,
  name: id,
  createdBy: id,
  min: [10 * at, 0, 0] as const,
  max: [10 * at + 9.9, 1, 1] as const,
}));

/**
 * Components not named in `prints` do not exist, so with `{}` all bodies are loose and all five
 * pairs are measured.
 */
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

/** A kernel that takes a second for each gap, and another for each volume. It remembers the gaps. */
function slowKernel(relation: "clear" | "overlap") {
  const known = new Set<string>();
  const calls: number[] = [];
  const [pointA, pointB] = [[0, 0, 0] as const, [0.1, 0, 0] as const];
  const meeting = { distance: 0, pointA, pointB: pointA, relation, overlapVolume: 2 };
  const gap = relation === "clear" ? { distance: 0.1, pointA, pointB, relation, overlapVolume: 0 } : meeting;
  const measureClearance: ClearancePass["kernel"]["measureClearance"] = (
    _,
    { pairs, overlap = true, budgetMs = 0 },
  ) => {
    const start = performance.now();
    // The clock is tested before each pair, so the first one is measured even with a budget of 0.
    // Time never runs backwards, so once a pair is refused the later ones are too, and the skipped
    // pairs are simply the tail of the list.
    const measured = pairs.filter((pair) => {
      if (performance.now() > start + budgetMs) return false;
      // A new clear pair costs 1000 ms. An overlapping pair costs 2000 ms when gap and volume are
      // asked for at once, and 1000 ms when its gap is already known.
      vi.advanceTimersByTime(1000 * (Number(!known.has(pair.a + pair.b)) + Number(overlap && relation !== "clear")));
      // `add` returns the set, which is truthy, so the filter keeps the pair.
      return known.add(pair.a + pair.b);
    });
    const ms = performance.now() - start;
    calls.push(ms);
    const answers = measured.map(({ a, b }) => ({ a, b, ...gap, ms: 0 }));
    return Promise.resolve({ pairs: answers, skipped: pairs.slice(measured.length), ms });
  };
  return { measureClearance, calls };
}

async function messages(pass: Partial<ClearancePass>): Promise<readonly string[]> {
  const usual = {
    kernel: slowKernel("clear"),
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

// The second gap starts at 1000 ms, within the budget of 1500, and ends at 2000, so three of five
// pairs remain.
it("tells how many pairs it left when time ran out or it was cancelled", async () => {
  expect((await messages({ budgetMs: 1500 })).slice(2)).toEqual([
    "Clearance not checked for 3 of 5 close body pairs (time budget).",
  ]);
  // Cancelling takes effect once progress reports four pairs, which leaves one.
  let measured = 0;
  const stopped = await messages({ onProgress: (done) => void (measured = done), cancelled: () => measured > 3 });
  expect(stopped.slice(4)).toEqual(["Clearance not checked for 1 of 5 close body pairs (cancelled)."]);
});

// A call that measured both the gap and the volume of a new pair would take 2000 ms, so a maximum
// of 1000 shows that the two are asked for separately.
it("keeps the kernel for no longer than one gap or one volume at a time, since edits wait behind it", async () => {
  const kernel = slowKernel("overlap");
  expect(await messages({ kernel })).toEqual(Array(5).fill(expect.stringContaining("overlap (2 mm³)")));
  expect(Math.max(...kernel.calls)).toBe(1000);
});
