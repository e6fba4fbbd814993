/*
 * Fills a table with single targets, runs and a part, then resolves ids across all of them.
 */
import { expect, it } from "vitest";

import { PickTable } from "./pick-table.ts";
import type { PickTarget } from "./pick-target.ts";

const handle = (name: string | number): PickTarget => ({ kind: "toolHandle", handle: String(name) });

it("names what each pick id stands for", () => {
  const table = new PickTable();
  expect(table.add(handle("first"))).toBe(1);
  // An empty run uses up no id, so the next run starts at 2 as well.
  expect(table.addRun(0, handle)).toBe(2);
  expect(table.addRun(3, handle)).toBe(2);

  const part = new PickTable(table.nextId);
  expect(part.add(handle("in the part"))).toBe(5);
  expect(part.addRun(2, (index) => handle(10 + index))).toBe(6);
  table.addPart(part);
  expect(table.add(handle("last"))).toBe(8);

  // Ids 1 to 8 are taken; 0 and 9 test both sides of the range.
  const names = Array.from({ length: 10 }, (_, id) => {
    const target = table.resolve(id);
    return target?.kind === "toolHandle" ? target.handle : null;
  });
  expect(names).toEqual([null, "first", "0", "1", "2", "in the part", "10", "11", "last", null]);
});
