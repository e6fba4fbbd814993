import { resolve } from "node:path";
/** Real parts, modelled from nothing as an agent would, and driven by their parameters afterwards. */
import { expect, test } from "vitest";

import { headlessForTests } from "#test/support/program/headless-for-tests.ts";

import { BRACKET } from "./parts/bracket.ts";
import { ENCLOSURE } from "./parts/enclosure.ts";
import { FLANGE } from "./parts/flange.ts";
import { LINK } from "./parts/link.ts";
import { Modeller, modelPart, onFace, XY, type Part } from "./parts/part.ts";

const { client } = headlessForTests();

test.each<Part>([BRACKET, ENCLOSURE, FLANGE, LINK])("models $name, whose size follows its parameters", async (part) => {
  await client.ask("project.new", { name: part.name });
  await modelPart(client, part);
  const values = { ...part.parameters };
  const expectVolumes = async (change: string): Promise<void> => {
    const bodies = Object.entries(part.volumes(values)).map(([name, volume]) => ({
      name,
      valid: true,
      volume: expect.toSatisfy((actual: number) => Math.abs(actual / volume - 1) < 1e-6, `${volume} mm³`),
    }));
    expect({ change, bodies: await client.ask("bodies.list") }).toMatchObject({ change, bodies });
  };
  await expectVolumes("as modelled");
  for (const [name, value] of part.changes) {
    // oxlint-disable-next-line no-await-in-loop -- each builds on the one before
    expect(await client.ask("parameter.edit", { parameterId: name, value })).toMatchObject({
      errors: {},
      warnings: {},
    });
    values[name] = value;
    // oxlint-disable-next-line no-await-in-loop
    await expectVolumes(`${name} = ${value}`);
  }
});

test("engraves a text with the font that comes along", async () => {
  await client.ask("project.new");
  const part = new Modeller(client);
  const plate = { kind: "rectangle", center: [0, 0], width: 80, height: 20 };
  const { bodyId } = await part.step("extrude", "Plate", {
    profile: await part.sketch("Outline", XY, plate),
    distance: 3,
  });
  const profile = await part.sketch("Text", onFace(bodyId, "+Z"));
  const text = { text: "Größe 8", position: [0, -4], height: 8, align: "center" };
  const { regions } = await part.ask("sketch.addText", { featureId: profile.featureId, ...text });
  const areas = Array.isArray(regions) ? regions.map(({ area }) => Number(area)) : [];
  // Six letters and two dots.
  expect(areas).toHaveLength(8);
  await part.step("extrude", "Engraving", { profile, distance: -0.5, operation: "cut", targetBodyId: bodyId });
  const [body] = Object(await client.ask("bodies.list"));
  expect(body.volume).toBeCloseTo(80 * 20 * 3 - 0.5 * areas.reduce((sum, area) => sum + area, 0), 3);
});

test("keeps the bearing seats of the example on its cover when that shrinks", async () => {
  await client.ask("project.open", { path: resolve("examples/gearbox-cover.orvk") });
  const input = await client.ask("parameter.edit", { parameterId: "input_radius", value: 24 });
  const output = await client.ask("parameter.edit", { parameterId: "output_radius", value: 21 });
  for (const { errors, warnings, bodies } of [input, output].map(Object)) {
    expect({ errors, warnings, bodies }).toEqual({
      errors: {},
      warnings: {},
      bodies: [expect.objectContaining({ valid: true })],
    });
  }
}, 120_000);
