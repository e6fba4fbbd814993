/*
 * Checks when the cache releases uploads, by age and by lack of memory, with plain objects as
 * sources and strings as resources. The release callback records the order in which they go.
 */
import { expect, test } from "vitest";

import { MemoryBudget, UploadCache } from "./upload-cache.ts";

function openCache(maxBytes = 100, maxIdleFrames = 120) {
  const budget = new MemoryBudget(maxBytes);
  const released: string[] = [];
  const cache = new UploadCache<object, string>(budget, maxIdleFrames, (resource) => released.push(resource));
  const sources = { a: {}, b: {}, c: {} };
  return { budget, released, cache, sources };
}

test("lets go of what wasn't drawn for more than 120 frames", () => {
  const { cache, released, sources } = openCache();
  cache.add(sources.a, "a", 10);
  cache.add(sources.b, "b", 10);
  // The 121st endFrame still finds "a" at 120 idle frames, which is not more than 120, and raises
  // it to 121; the next one drops it.
  for (let frame = 0; frame < 121; frame += 1) {
    cache.find(sources.b);
    cache.endFrame();
  }
  expect(released).toEqual([]);
  cache.find(sources.b);
  cache.endFrame();
  expect(released).toEqual(["a"]);
  expect(cache.find(sources.a)).toBeNull();
  expect(cache.find(sources.b)).toBe("b");
});

test("makes room with the oldest uploads that the frame didn't draw, and with no more than it takes", () => {
  const { budget, cache, released, sources } = openCache();
  cache.add(sources.a, "a", 40);
  cache.add(sources.b, "b", 40);
  cache.endFrame();
  // Now 130 of 100 bytes are taken: dropping "a" leaves 90, so "b" stays although it was idle too.
  cache.add(sources.c, "c", 50);
  cache.endFrame();
  expect(released).toEqual(["a"]);
  expect(budget.bytes).toBe(90);

  // What a frame draws stays, however much it takes.
  cache.find(sources.b);
  cache.add(sources.a, "a again", 500);
  cache.endFrame();
  expect(released).toEqual(["a", "c"]);
});
