/*
 * Feeds the volume check a made-up result, a tiny cube in place of a drilled box, and expects it
 * to be turned down.
 */
import { expect, it } from "vitest";

import { box } from "#test/support/kernel/blend-block.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { hasPlausibleVolume } from "./plausible-volume.ts";

it("lets no blend take the body away, even if the seam of a round face is among its edges", () => {
  const model = emptyModel();
  const { context } = model;
  const make = solidMaker(context.oc);
  const body = addBlock(model, make.cut(box(make), make.cylinder(3, 10, [10, 15, 0])));
  const topology = context.topologyOf(body.shape);
  const edges = topology.edges.map((_, edge) => edge);
  const crumb = addBlock(model, make.box([1, 1, 1]), "body:crumb");
  // Keyed to the feature, all six faces count as new: 6 mm² times the size of 0.5 explains a
  // change of just 3 mm³.
  const names = crumb.faces.map(() => ({ key: "f:chamfer:0", aliases: [] }));
  const left = { shape: crumb.shape, faces: context.withKeys(crumb.faces, names) };
  const selected = { body, topology, edges, listed: edges };
  // An angle near 180° among the edges would bring the cosine in the last bound close to zero, and
  // so let any loss pass.
  expect(hasPlausibleVolume(context, selected, left, { featureId: "f", size: 0.5 })).toBe(false);
});
