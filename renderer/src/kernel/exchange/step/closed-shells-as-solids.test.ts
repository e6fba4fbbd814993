/*
 * Checks that closedShellsAsSolids fills a part only if all its faces close, and keeps the faces
 * in order either way. Each case gives a shape and the volume expected of it, with undefined for a
 * part that must stay without a solid.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, contains, copyOf, facesOf } from "#kernel/library/shapes.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { closedShellsAsSolids } from "./closed-shells-as-solids.ts";

const { context } = emptyModel();
const { oc } = context;

/**
 * Copying each face by itself parts the edges that neighbours share, so only sewing can close
 * them.
 */
const ofLooseFaces = (count: number) => {
  const faces = facesOf(oc, skin(0)).slice(0, count);
  return compoundOf(
    oc,
    faces.map((face) => copyOf(oc, face)),
  );
};
const skin = (x: number) => new oc.BRepPrimAPI_MakeBox(new oc.gp_Pnt(x, 0, 0), 1, 2, 3).Shell();

it.each([
  ["one skin", skin(0), 6],
  ["two skins of one part", compoundOf(oc, [skin(0), skin(5)]), 12],
  ["a skin beside an open surface", compoundOf(oc, [skin(0), ...facesOf(oc, skin(5)).slice(1)]), undefined],
  ["a skin whose faces share no edge", ofLooseFaces(6), 6],
  ["such a skin that lacks a face", ofLooseFaces(5), undefined],
])("fills %s if all is closed", (_what, shape, volume) => {
  const [part] = closedShellsAsSolids(context, [{ shape, name: "Part" }]);
  const filled =
    part && contains(oc, part.shape, "TopAbs_SOLID") ? Math.round(context.volumeOf(part.shape)) : undefined;
  expect(filled).toBe(volume);
  // Compared in order, as the names of faces depend on it.
  const places = (of: TopoDS_Shape = shape) => context.describeShape(of).map(({ centroid }) => centroid);
  expect(places(part?.shape)).toEqual(places());
});
