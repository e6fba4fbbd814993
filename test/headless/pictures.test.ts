/*
 * Walks through one job in which each step rests on what a picture or its data showed before. A
 * box is inspected, an edge is picked by its label in a rendered view, and the reference that came
 * with the label goes into a fillet. Then the box is hollowed, a distance check fails on its wall,
 * and two sections are compared by their share of red.
 */
import { expect, test } from "vitest";

import { pixelsOfOwnPng } from "../support/files/own-png.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";
/** An agent that has nothing but pictures to judge its work by. */
import { NO_ENTRIES } from "../support/values/no-entries.ts";

const { client } = headlessForTests();

/** The share of the picture that is much more red than anything else. */
function redShare(data: string): number {
  const pixels = pixelsOfOwnPng(Buffer.from(data, "base64"));
  let red = 0;
  // Each pixel takes four bytes, of which the last is skipped.
  for (let at = 0; at < pixels.length; at += 4) {
    const [r = 0, g = 0, b = 0] = pixels.subarray(at, at + 3);
    // The floor of 30 keeps nearly black pixels out, as red must be above 54. A pixel of 200, 90,
    // 60 counts, since 200 is more than 1.8 * 90.
    if (r > 1.8 * Math.max(g, b, 30)) red += 1;
  }
  // The same as red pixels over length / 4 pixels.
  return (4 * red) / pixels.length;
}

test("fillets the edge whose number it saw, and finds a thin wall in a section", async () => {
  const box = { kind: "primitive", params: { shape: "box", width: 60, depth: 40, height: 20 } };
  const { createdBodyIds } = Object(await client.ask("feature.create", box));
  const [bodyId] = createdBodyIds;
  const { images, manifest } = Object(await client.ask("view.inspect", {}));
  expect(images).toHaveLength(4);
  expect(manifest).toMatchObject({
    bodies: [{ id: bodyId, valid: true }],
    totals: { volume: 48_000 },
    errors: NO_ENTRIES,
  });

  const corner = { view: { azimuth: -45, elevation: 20 }, annotate: "edges" };
  const { annotations } = Object(await client.ask("view.render", corner));
  // It reads the number 8 on the upright edge that comes towards the viewer.
  const chosen = annotations.items[7];
  expect(chosen).toMatchObject({
    label: "8",
    name: "Line +Z 20 mm at 30, -20, 10",
    at: [expect.closeTo(451, 0), expect.closeTo(403, 0)],
  });
  await client.ask("feature.create", { kind: "fillet", params: { edges: [chosen.ref], radius: 6 } });
  // A radius of 6 takes about 154.5 off the upright edge of 20 mm, so about 47845.5 is left.
  expect(await client.ask("body.get", { bodyId })).toMatchObject({
    volume: expect.closeTo(48_000 - (1 - Math.PI / 4) * 36 * 20, 6),
  });

  const open = { bodyId, faces: [{ bodyId, select: "+Z" }], thickness: 2 };
  await client.ask("feature.create", { kind: "shell", params: open });
  const wall = (select: string) => ({ kind: "face", face: { bodyId, select } });
  // The first face is the outside of the front wall and the second its inside, which looks the
  // other way. They are 2 apart, less than the 3 asked for.
  const check = { name: "Wall", kind: "distance", params: { a: wall("-Y and <Y"), b: wall("+Y and <Y"), min: 3 } };
  expect(await client.ask("checks.add", check)).toMatchObject({ result: { status: "fail" } });
  const cut = { section: { axis: "x" }, overlay: ["checks"] };
  const { data, checks, renderer } = Object(await client.ask("view.render", cut));
  expect([checks.failed, checks.listed[0].name, renderer]).toEqual([1, "Wall", "software"]);
  // The same section without the overlay shows that the red comes from the check and not from the
  // model.
  const plain = Object(await client.ask("view.render", { section: cut.section }));
  expect([redShare(plain.data) < 0.001, redShare(data) > 0.03]).toEqual([true, true]);
});
