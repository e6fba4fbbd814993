import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { facesOf } from "../library/shapes.ts";
import { isValidShape } from "../library/valid-shape.ts";

import { booleanWithHistory } from "./boolean.ts";

const oc = await loadKernelLibrary();
const make = solidMaker(oc);

it("joins the faces of blocks with a notch that ends where the parameter of its wall begins", () => {
  const lower = make.cut(make.box([40, 30, 10]), make.cylinder(8, 10, [20, 0, 0]));
  const turned = make.placed(make.cylinder(8, 10), [0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 20, 0, 10, 1]);
  const upper = make.cut(make.box([40, 30, 10], [0, 0, 10]), turned);
  const { shape } = booleanWithHistory(oc, "fuse", lower, upper);
  expect([facesOf(oc, shape).length, isValidShape(oc, shape)]).toEqual([8, true]);
});
