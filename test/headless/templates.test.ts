/*
 * Builds project templates in the headless program and checks the volumes of their bodies against
 * formulas worked out from the dimensions. The tests share one client, so buildTemplate opens a
 * new project before it builds. The small functions at the top turn sizes into expected volumes,
 * and the enclosure's test calls them again with new arguments after editing parameters. There the
 * places of the screw holes are compared too, in the box and in the lid.
 */
import { expect, test } from "vitest";

import { PROJECT_TEMPLATES } from "#modules/templates/templates-module.ts";

import { headlessForTests } from "../support/program/headless-for-tests.ts";
import { near } from "../support/values/near.ts";
import { NO_ENTRIES } from "../support/values/no-entries.ts";

import { disc, Modeller, offCorner } from "./parts/part.ts";

const { client } = headlessForTests();

async function buildTemplate(id: string): Promise<void> {
  await client.ask("project.new");
  const modeller = new Modeller(client);
  // An id that no template has builds nothing, so it shows only later, when the list of bodies
  // doesn't match.
  await PROJECT_TEMPLATES.find((template) => template.id === id)?.build((method, params) =>
    modeller.ask(method, params),
  );
}

const solid = (name: string, volume: number) => ({ name, valid: true, volume: expect.closeTo(volume, 2) });
const rounded = (width: number, depth: number, radius: number): number => width * depth - 4 * offCorner(radius);
/**
 * The outer block less its cavity, plus four posts 7 across that end 4 below the rim, each with a
 * 2.5 hole at most 20 deep. At height 30 and wall 2 the posts are 24 high and the holes 20 deep;
 * at height 15 and wall 1 both are 10.
 */
const box = (width: number, depth: number, height = 30, wall = 2): number =>
  rounded(width, depth, 4) * height -
  rounded(width - 2 * wall, depth - 2 * wall, 4 - wall) * (height - wall) +
  4 * (disc(7) * (height - wall - 4) - disc(2.5) * Math.min(20, height - wall - 4));
/**
 * A plate as thick as the wall with a lip 3 high, which is 0.2 smaller than the cavity on each
 * side, less four holes through both.
 */
const lid = (width: number, depth: number, wall = 2): number =>
  rounded(width, depth, 4) * wall +
  rounded(width - 2 * wall - 0.4, depth - 2 * wall - 0.4, 3.8 - wall) * 3 -
  4 * disc(3.4) * (wall + 3);

/** The x and y of the round faces of that area, from left to right. */
async function holesOf(bodyId: string | undefined, area: number): Promise<readonly (readonly number[])[]> {
  const faces: readonly { readonly area: number; readonly centroid: readonly number[] }[] = Object(
    await client.ask("faces.list", { bodyId, select: "%CYLINDER" }),
  );
  // The area tells the screw holes from other cylinders, such as rounded corners and posts.
  const holes = faces.filter((face) => Math.abs(face.area - area) < 0.01).map(({ centroid }) => centroid.slice(0, 2));
  return holes.toSorted(([x = 0, y = 0], [otherX = 0, otherY = 0]) => x - otherX || y - otherY);
}

test("the enclosure's box and lid follow its size, with their screws", async () => {
  await buildTemplate("enclosure");
  const [width, depth] = [110, 45];
  expect(await client.ask("bodies.list")).toMatchObject([solid("Enclosure", box(80, 60)), solid("Lid", lid(80, 60))]);
  await client.ask("parameter.edit", { parameterId: "depth", value: depth });
  const edited = await client.ask("parameter.edit", { parameterId: "width", value: width });
  expect(edited).toMatchObject({ errors: NO_ENTRIES, warnings: NO_ENTRIES });
  const bodies: readonly { readonly id: string }[] = Object(await client.ask("bodies.list"));
  expect(bodies).toMatchObject([solid("Enclosure", box(width, depth)), solid("Lid", lid(width, depth))]);
  const inBox = await holesOf(bodies[0]?.id, Math.PI * 2.5 * 20);
  // For 110 by 45 the holes are at 8 and 102 across, and at 8 and 37 in depth.
  expect(inBox).toEqual([near([8, 8]), near([8, depth - 8]), near([width - 8, 8]), near([width - 8, depth - 8])]);
  const inLid = await holesOf(bodies[1]?.id, Math.PI * 3.4 * 5);
  expect(inLid).toEqual(inBox.map(([x = 0, y = 0]) => near([x + width + 10, y])));
  await client.ask("parameter.edit", { parameterId: "height", value: 15 });
  await client.ask("parameter.edit", { parameterId: "wall", value: 1 });
  const low = [solid("Enclosure", box(width, depth, 15, 1)), solid("Lid", lid(width, depth, 1))];
  expect(await client.ask("bodies.list")).toMatchObject(low);
});

test("the bracket has its slot, holes and rounded edges", async () => {
  await buildTemplate("bracket");
  // The fillet in the inner corner adds material, so its offCorner counts as a plus here, while
  // the rounded corners below are taken away.
  const plain = 60 * 30 * 5 + 60 * 5 * 40 + 60 * offCorner(4);
  const removed = 5 * (14 * 6 + disc(6) + 2 * disc(5) + 2 * offCorner(3));
  expect(await client.ask("bodies.list")).toMatchObject([solid("Bracket", plain - removed)]);
});

/** The part of a disc around the origin that lies above the x axis and within `half` of the y axis. */
const strip = (radius: number, half: number): number =>
  half * Math.sqrt(radius ** 2 - half ** 2) + radius ** 2 * Math.asin(half / radius);

test("the cable clip is an open ring on a tab with two holes", async () => {
  await buildTemplate("cableClip");
  const ring = disc(14) - disc(10) - (strip(7, 2.5) - strip(5, 2.5));
  // The tab's face is 6 from the ring's centre and the ring's radius is 7, so the two share a
  // sliver 1 deep, which must count once.
  const ringInTab = disc(14) / 2 - strip(7, 6);
  const outline = ring + 24 * 5 - ringInTab - 2 * offCorner(1.5);
  expect(await client.ask("bodies.list")).toMatchObject([solid("Cable clip", outline * 8 - 2 * disc(3.5) * 5)]);
});
