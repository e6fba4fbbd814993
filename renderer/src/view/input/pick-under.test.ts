import { expect, it } from "vitest";

import { boxBody } from "#test/support/view/box-body.ts";

import { pickUnder } from "./pick-under.ts";

const face = { kind: "face", bodyId: "box", faceKey: "+z" } as const;
const edge = { kind: "edge", bodyId: "box", edgeKey: "+x|+z" } as const;

it.each([
  [98, [edge, face], edge],
  // The side of an edge's wide line that is drawn reaches far enough already.
  [94, [edge, face], face],
  // An edge that is hidden stays out of reach.
  [98, [face], face],
])("takes a pointer at %s on a face that ends at 100", (x, seen, meant) => {
  const view: Parameters<typeof pickUnder>[0] = {
    pickAt: () => face,
    targetsNear: () => seen,
    visibleBodies: () => [boxBody("box", [0, 0, 0], [100, 100, 10])],
    project: (point) => [point[0], point[1]],
    toView: (place) => place,
  };
  expect(pickUnder(view, [x, 50])).toBe(meant);
});
