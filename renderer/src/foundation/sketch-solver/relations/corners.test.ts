import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { roundComb } from "#test/support/sketch/round-comb.ts";

test("the teeth of a comb stay level where deeper notches leave hardly any floor", async () => {
  const comb = { ...roundComb(5), dimensions: { deep: "distance r1- = 25", round: "radius r2- = 8" } };
  const places = await resizedPlaces(comb, "distance z- = 35");
  expect(["r1", "m1", "l1", "z"].map((id) => places[id]?.[1])).toEqual(
    Array.from({ length: 4 }, () => places["c"]?.[1]),
  );
});
