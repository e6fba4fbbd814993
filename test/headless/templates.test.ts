import { afterAll, beforeAll, expect, test } from "vitest";

import { PROJECT_TEMPLATES } from "#modules/templates/templates-module.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

import { disc, Modeller, offCorner } from "./parts/part.ts";

let build: HeadlessBuild;
let client: HeadlessClient;

beforeAll(() => {
  build = buildHeadless();
  client = new HeadlessClient(build.program);
});
afterAll(async () => {
  await client.end();
  build.remove();
});

async function buildTemplate(id: string): Promise<void> {
  await client.ask("project.new");
  const modeller = new Modeller(client);
  await PROJECT_TEMPLATES.find((template) => template.id === id)?.build((method, params) =>
    modeller.ask(method, params),
  );
}

const solid = (name: string, volume: number) => ({ name, valid: true, volume: expect.closeTo(volume, 2) });
const rounded = (width: number, depth: number, radius: number): number => width * depth - 4 * offCorner(radius);
const box = (width: number): number =>
  rounded(width, 60, 4) * 30 - rounded(width - 4, 56, 2) * 28 + 4 * (disc(7) * 24 - disc(2.5) * 20);
const plainLid = (width: number): number => rounded(width, 60, 4) * 2 + rounded(width - 4.4, 55.6, 1.8) * 3;

test("the enclosure's box and lid follow its width", async () => {
  await buildTemplate("enclosure");
  expect(await client.ask("bodies.list")).toMatchObject([
    solid("Enclosure", box(80)),
    solid("Lid", plainLid(80) - 4 * disc(3.4) * 5),
  ]);
  expect(await client.ask("parameter.edit", { parameterId: "width", value: 83 })).toMatchObject({ errors: {} });
  expect(await client.ask("bodies.list")).toMatchObject([
    solid("Enclosure", box(83)),
    solid("Lid", plainLid(83) - 4 * disc(3.4) * 5),
  ]);
});

test("the bracket has its slot, holes and rounded edges", async () => {
  await buildTemplate("bracket");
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
  const ringInTab = disc(14) / 2 - strip(7, 6);
  const outline = ring + 24 * 5 - ringInTab - 2 * offCorner(1.5);
  expect(await client.ask("bodies.list")).toMatchObject([solid("Cable clip", outline * 8 - 2 * disc(3.5) * 5)]);
});
