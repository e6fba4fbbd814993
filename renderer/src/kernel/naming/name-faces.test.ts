/*
 * Checks naming by place on handmade faces that look up, without the kernel library.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { translateFaceRecord } from "./move-face-records.ts";
import { nameFacesByIdentity } from "./name-faces.ts";

const top = (key: string, centroid: Vec3, area: number, aliases: readonly string[] = []): FaceRecord => ({
  surface: "plane",
  id: { type: "plane", normal: [0, 0, 1], offset: centroid[2] },
  normal: [0, 0, 1],
  centroid,
  area,
  key,
  aliases,
});
const featureOrder = new Map([
  ["a", 0],
  ["b", 1],
]);
/**
 * All three lie at height 5, and the last two even share a centroid, so only the area tells those
 * apart.
 */
const bosses = [top("b:end", [0, 0, 5], 4, ["a:end#1"]), top("a:end#2", [9, 0, 5], 4), top("b:end#3", [9, 0, 5], 1)];
const namesOf = (faces: readonly FaceRecord[]) =>
  nameFacesByIdentity(faces, bosses, featureOrder, (index, names) => `c:${index} of ${names.length}`);

// The first face's names lose their counters and a:end wins as the earlier feature's; both faces
// called a:end are then numbered by place.
it("lets faces at one height keep their own names when the body is made anew", () => {
  expect(namesOf(bosses)).toEqual([
    { key: "a:end#1", aliases: ["b:end"] },
    { key: "a:end#2", aliases: [] },
    { key: "b:end", aliases: [] },
  ]);
});

it("names a face without a counterpart after all that lie in its plane, and any other by its fallback", () => {
  // No boss has this centroid and area, so all three in the plane give their names; one unit
  // higher there is no plane to match.
  const bridge = top("", [4.5, 0, 5], 30);
  expect(namesOf([bridge, translateFaceRecord(bridge, [0, 0, 1])])).toEqual([
    { key: "a:end", aliases: ["b:end"] },
    { key: "c:1 of 2", aliases: [] },
  ]);
});
