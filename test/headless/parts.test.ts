/*
 * Models parts step by step through the requests of the running program, then changes parameters
 * or earlier steps and compares what comes out with volumes worked out by hand. The first tests
 * check whole parts, an engraving and a finished example. The later ones draw lids, lips and rings
 * on the rim of a hollow case and alter the case beneath them. For that, the steps to come are
 * mostly made before the lid and suppressed at once, because a step has to stand earlier in the
 * history to change the rim under it. The tests share one program, so each begins by making or
 * opening a project.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";

import { headlessForTests } from "../support/program/headless-for-tests.ts";
/** Real parts, modelled from nothing as an agent would, and driven by their parameters afterwards. */
import { NO_ENTRIES } from "../support/values/no-entries.ts";

import { BRACKET } from "./parts/bracket.ts";
import { ENCLOSURE } from "./parts/enclosure.ts";
import { FLANGE } from "./parts/flange.ts";
import { LINK } from "./parts/link.ts";
import { disc, Modeller, modelPart, offCorner, onFace, XY, type Part } from "./parts/part.ts";

const { client, folder } = headlessForTests();

test.each<Part>([BRACKET, ENCLOSURE, FLANGE, LINK])("models $name, whose size follows its parameters", async (part) => {
  await client.ask("project.new", { name: part.name });
  await modelPart(client, part);
  // A copy, because the values are overwritten below while the part itself is shared with other
  // tests.
  const values = { ...part.parameters };
  const expectVolumes = async (change: string): Promise<void> => {
    // The order of the volumes must be the order in which the bodies were made. The tolerance is
    // relative: a body of 100000 mm³ may be off by 0.1.
    const bodies = Object.entries(part.volumes(values)).map(([name, volume]) => ({
      name,
      valid: true,
      volume: expect.toSatisfy((actual: number) => Math.abs(actual / volume - 1) < 1e-6, `${volume} mm³`),
    }));
    // The change is put on both sides so that a failure names the edit that caused it.
    expect({ change, bodies: await client.ask("bodies.list") }).toMatchObject({ change, bodies });
  };
  await expectVolumes("as modelled");
  for (const [name, value] of part.changes) {
    // oxlint-disable-next-line no-await-in-loop -- each builds on the one before
    expect(await client.ask("parameter.edit", { parameterId: name, value })).toMatchObject({
      errors: NO_ENTRIES,
      warnings: NO_ENTRIES,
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
  // The negative distance cuts down into the plate from the sketch on its top.
  await part.step("extrude", "Engraving", { profile, distance: -0.5, operation: "cut", targetBodyId: bodyId });
  const [body] = Object(await client.ask("bodies.list"));
  // The plate holds 4800 mm³, less half a millimetre under the area of the letters. This adds up
  // only if the openings within letters such as ö and 8 don't count as area.
  expect(body.volume).toBeCloseTo(80 * 20 * 3 - 0.5 * areas.reduce((sum, area) => sum + area, 0), 3);
});

test("keeps the bearing seats of the example on its cover when that shrinks", async () => {
  await client.ask("project.open", { path: resolve("examples/gearbox-cover.orvk") });
  // The second edit works on the result of the first, so the cover has to survive both together.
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

/** Files of earlier versions don't say which edges the curves of a lid were drawn from. */
function forgetEdges(path: string): void {
  const project = JSON.parse(readFileSync(path, "utf8"));
  // Steps without projections are passed over by way of the empty default. Without the two fields
  // the program has to work out for itself what each curve belongs to.
  for (const { projections = [] } of project.features) {
    for (const projection of projections) {
      delete projection.edges;
      delete projection.offsets;
    }
  }
  writeFileSync(path, JSON.stringify(project));
}

test.each([
  ["keeps a lid and its lip on the rim of a case that is rounded, cut open and resized afterwards", false],
  ["does so with lids from older files, too", true],
])("%s", async (_name, isOlder) => {
  await client.ask("project.new");
  const part = new Modeller(client);
  await part.ask("parameter.create", { name: "length", value: 80 });
  const outline = { kind: "rectangle", x: 0, y: 0, width: 80, height: 60, expressions: { width: "length" } };
  const base = await part.sketch("Base", XY, outline);
  const { bodyId } = await part.step("extrude", "Case", { profile: base, distance: 30 });
  // Switches a step off, or on again with false. Steps keep their place in the history, so one
  // that was made before the lid changes the rim under it when it returns.
  const suppress = ({ featureId }: { readonly featureId: string }, suppressed = true) =>
    part.ask("feature.suppress", { featureId, suppressed });

  const corners = await part.step("fillet", "Corners", { edges: [{ bodyId, select: "|Z" }], radius: 5 });
  await suppress(corners);
  await part.step("shell", "Hollow", { faces: [{ bodyId, select: "+Z" }], thickness: 2 });
  // The slot spans y from −1 to 3 and so goes through the 2 mm south wall. It starts at height 20,
  // which opens the top 10 mm of the 30 mm case and leaves the walls joined below.
  const slot = await part.sketch("Slot", XY, { kind: "rectangle", x: 30, y: -1, width: 12, height: 4 });
  const cut = { operation: "cut", targetBodyId: bodyId };
  const gap = await part.step("extrude", "Gap", { ...cut, profile: slot, distance: 40, startOffset: 20 });
  await suppress(gap);
  // This one goes through the north wall at y = 60. Together the two gaps split the rim into
  // separate pieces.
  const slit = await part.sketch("Slit", XY, { kind: "rectangle", x: 20, y: 30, width: 6, height: 40 });
  const otherGap = await part.step("extrude", "Other gap", { ...cut, profile: slit, distance: 40, startOffset: 20 });
  await suppress(otherGap);
  // Takes away the corner at the origin, up to x = 11 and y = 15, together with the rim on it.
  const notch = await part.sketch("Notch", XY, { kind: "rectangle", x: -1, y: -1, width: 12, height: 16 });
  const lostCorner = await part.step("extrude", "Corner", { ...cut, profile: notch, distance: 40, startOffset: 20 });
  await suppress(lostCorner);
  const bevel = await part.step("chamfer", "Bevel", { edges: [{ bodyId, select: ">Z" }], distance: 0.5 });
  await suppress(bevel);

  // Two conditions are needed, as the floor of the hollow case faces up as well; >Z leaves the
  // topmost face.
  const rim = { bodyId, select: "+Z and >Z" };
  const { featureId } = await part.sketch("Lid", { kind: "face", face: rim });
  const { entityIds } = await part.ask("sketch.project", { featureId, face: rim, construction: false });
  // The four lines of the outer outline come first, beginning with south and east, and the rest
  // belong to the inside of the rim. Deleting those makes the lid a full plate, not a ring.
  const [south, east, , , ...inside] = Array.isArray(entityIds) ? entityIds : [];
  await part.ask("sketch.deleteItems", { featureId, ids: inside });
  const pin = { id: "pin", kind: "point", x: 72, y: 8 };
  // The edit replaces the whole list of entities, so the projected lines must be read first and
  // sent along with the new point and circle.
  const [drawn] = Object(await part.ask("sketches.list", { featureId }));
  const entities = [...drawn.entities, pin, { id: "hole", kind: "circle", center: "pin", radius: 2 }];
  await part.ask("feature.edit", { featureId, params: { entities } });
  // The pin is held at 8 from two projected lines, so it moves with the east and south edges of
  // the case.
  await part.ask("sketch.addDimension", { featureId, kind: "distance", refs: ["pin", south], value: 8 });
  await part.ask("sketch.addDimension", { featureId, kind: "distance", refs: ["pin", east], value: 8 });
  const profile = { kind: "sketch", featureId, regions: ["l1+l2+l3+l4"] };
  await part.step("extrude", "Lid", { profile, distance: 3 });

  const lip = await part.sketch("Lip", { kind: "face", face: rim });
  const drawnLip = { featureId: lip.featureId };
  const projected = Object(await part.ask("sketch.project", { ...drawnLip, face: rim }));
  // The wall is 2 thick, so an offset of 2.2 leaves the lip 0.2 of play. One line of the outline
  // is named, yet the expected volume needs the offset to run all the way round.
  await part.ask("sketch.offset", { ...drawnLip, ids: [projected.entityIds[0]], distance: 2.2, side: "inside" });
  await part.step("extrude", "Lip", { profile: lip, distance: 3 });
  // The reopened project takes the place of the one in memory, so the edits below act on a lid
  // without its records.
  if (isOlder) {
    const path = join(folder, "older.orvk");
    await part.ask("project.save", { path });
    forgetEdges(path);
    await part.ask("project.open", { path });
  }

  // Compares the lid, the lip and the pin with their values for a given length, corner radius and
  // bevel. As drawn, the lid holds 3 · (80 · 60 − 4π), about 14362.3 mm³, and the lip 3 · 75.6 ·
  // 55.6 = 12610.08 mm³. The bodies are expected in the order case, lid, lip.
  const expectLid = async (change: string, length: number, radius: number, less = 0): Promise<void> => {
    const [, onRim, inCase] = Object(await client.ask("bodies.list"));
    const [sketch] = Object(await client.ask("sketches.list", { featureId }));
    const { x, y } = sketch.entities.find(({ id }: typeof pin) => id === "pin");
    const steps: readonly { readonly warning?: string }[] = Object(await client.ask("features.list"));
    const warnings = steps.flatMap(({ warning }) => warning ?? []);
    // Without a record the lip counts as offset from the inside of the rim, where a bevel goes the other way.
    const wall = 4.4 + 2 * (isOlder ? -less : less);
    // With a bevel of 0.5 at length 50, the pin is at x = 41.5 and y = 8.5. The wall counts 5.4
    // with the record and 3.4 without it. Rounded corners of the lip have a radius 2.2 smaller
    // than those of the case, but never below 0.
    expect({ change, lid: onRim.volume, lip: inCase.volume, x, y, warnings }).toEqual({
      change,
      lid: expect.closeTo(3 * ((length - 2 * less) * (60 - 2 * less) - 4 * offCorner(radius) - disc(4)), 3),
      lip: expect.closeTo(3 * ((length - wall) * (60 - wall) - 4 * offCorner(Math.max(radius - 2.2, 0))), 3),
      x: expect.closeTo(length - less - 8, 6),
      y: expect.closeTo(less + 8, 6),
      warnings: [],
    });
  };
  await expectLid("as drawn", 80, 0);
  await suppress(corners, false);
  await expectLid("rounded", 80, 5);
  await part.ask("parameter.edit", { parameterId: "length", value: 150 });
  await expectLid("longer", 150, 5);
  await suppress(gap, false);
  // A gap in the rim must not show in the lid: its outline runs on across the opening, so the
  // volume stays as before.
  await expectLid("cut open", 150, 5);
  await suppress(otherGap, false);
  await part.ask("parameter.edit", { parameterId: "length", value: 140 });
  // The length changes while the rim is in pieces, so the lines have to find their edges again
  // among the parts that are left.
  await expectLid("cut in halves", 140, 5);
  await suppress(corners);
  await part.ask("parameter.edit", { parameterId: "length", value: 50 });
  await expectLid("sharp and shorter", 50, 0);
  // Both gaps are closed before the bevel comes, so that it is tested on an unbroken rim.
  await suppress(gap);
  await suppress(otherGap);
  await suppress(bevel, false);
  await expectLid("bevelled", 50, 0, 0.5);
  await part.ask("parameter.edit", { parameterId: "length", value: 70 });
  await expectLid("bevelled and longer", 70, 0, 0.5);
  await suppress(bevel);
  await suppress(lostCorner, false);
  await part.ask("parameter.edit", { parameterId: "length", value: 80 });
  // The lid keeps a sharp corner where the case no longer has one, since its south and west lines
  // still meet there.
  await expectLid("without a corner", 80, 0);
});

/** Of the case's inside, 0.2 mm smaller, less what the post with 0.2 mm around it takes of that. */
const roundLipVolume = (across: number): number => {
  // The radius of the lip is the inside of the case less 0.2 mm, 27.8 for 60 across. The post has
  // a radius of 4 and so counts as 4.2, and its centre is 25.5 from the middle.
  const [r, p, d] = [across / 2 - 2.2, 4.2, 25.5];
  // Distances from the two centres to the line through the points where the circles cross. For 60
  // across they are about 27.56 and −2.06, which add up to 25.5. The second is negative because
  // that line lies beyond the centre of the post, so more than half of the post's circle is taken
  // off.
  const [a, b] = [(d * d + r * r - p * p) / (2 * d), (d * d + p * p - r * r) / (2 * d)];
  const lens =
    r * r * Math.acos(a / r) - a * Math.sqrt(r * r - a * a) + p * p * Math.acos(b / p) - b * Math.sqrt(p * p - b * b);
  // The formula for the lens holds while the circles cross, that is while 25.5 lies between r − p
  // and r + p. For 60 across these are 23.6 and 32.
  return 3 * (disc(2 * r) - lens);
};

test("keeps a lip in a round case that gets a post and gaps afterwards, and grows", async () => {
  await client.ask("project.new");
  const part = new Modeller(client);
  await part.ask("parameter.create", { name: "across", value: 60 });
  const round = { kind: "circle", cx: 0, cy: 0, radius: 30, expressions: { diameter: "across" } };
  const { bodyId } = await part.step("extrude", "Case", {
    profile: await part.sketch("Base", XY, round),
    distance: 30,
  });
  await part.step("shell", "Hollow", { faces: [{ bodyId, select: "+Z" }], thickness: 2 });
  // Makes a step and suppresses it at once, so that it stands before the lip but has no effect
  // until it is shown. The lip is therefore drawn on a plain round rim.
  const forLater = async (name: string, shape: object, params: object): Promise<string> => {
    const profile = await part.sketch(`${name} outline`, XY, shape);
    const { featureId } = await part.step("extrude", name, { ...params, profile, targetBodyId: bodyId });
    await part.ask("feature.suppress", { featureId, suppressed: true });
    return featureId;
  };
  // The post reaches from y = 21.5 to 29.5, and the inside of the wall is at 28, so it grows
  // together with the wall and changes the inner edge of the rim.
  const post = await forLater(
    "Post",
    { kind: "circle", cx: 0, cy: 25.5, radius: 4 },
    { operation: "join", distance: 30 },
  );
  const cut = { operation: "cut", startOffset: 20, distance: 20 };
  const gap = await forLater("Gap", { kind: "rectangle", x: 20, y: -4, width: 20, height: 8 }, cut);
  const otherGap = await forLater("Other gap", { kind: "rectangle", x: -40, y: -4, width: 20, height: 8 }, cut);

  const rim = { bodyId, select: "+Z and >Z" };
  const lip = await part.sketch("Lip", { kind: "face", face: rim });
  const { entityIds } = Object(await part.ask("sketch.project", { featureId: lip.featureId, face: rim }));
  // The second curve is the inner circle of the rim; the first is the outer one. The 0.2 is thus
  // measured from the inside of the wall.
  const inner = { featureId: lip.featureId, ids: [entityIds[1]], side: "inside" };
  await part.ask("sketch.offset", { ...inner, distance: 0.2 });
  await part.step("extrude", "Lip", { profile: lip, distance: 3 });

  // Holds one entry for each stage, with the volume of the lip followed by any warnings. A warning
  // makes the entry longer and so fails the comparison at the end, which shows all stages
  // together.
  const found: unknown[] = [];
  const measure = async (): Promise<void> => {
    const [, body] = Object(await client.ask("bodies.list"));
    const steps: readonly { readonly warning?: string }[] = Object(await client.ask("features.list"));
    found.push([body.volume, ...steps.flatMap(({ warning }) => warning ?? [])]);
  };
  const show = async (featureId: string): Promise<void> => {
    await part.ask("feature.suppress", { featureId, suppressed: false });
    await measure();
  };
  // The steps are shown one after the other and stay on, so the last measurements have the post
  // and both gaps at once.
  await show(post);
  await show(gap);
  await show(otherGap);
  await part.ask("parameter.edit", { parameterId: "across", value: 61 });
  await measure();
  // The two gaps leave the volume as it was with the post alone; only the wider case changes it.
  expect(found).toEqual([60, 60, 60, 61].map((across) => [expect.closeTo(roundLipVolume(across), 3)]));
});

test("keeps a ring on the rim of a case open once the gap in it is closed, also after further edits", async () => {
  await client.ask("project.new");
  const part = new Modeller(client);
  const { parameter } = Object(await part.ask("parameter.create", { name: "length", value: 80 }));
  const outline = { kind: "rectangle", x: 0, y: 0, width: 80, height: 60, expressions: { width: "length" } };
  const base = await part.sketch("Base", XY, outline);
  const { bodyId } = await part.step("extrude", "Case", { profile: base, distance: 30 });
  await part.step("shell", "Hollow", { faces: [{ bodyId, select: "+Z" }], thickness: 2 });
  const slot = await part.sketch("Slot", XY, { kind: "rectangle", x: 30, y: -1, width: 12, height: 4 });
  const cut = { operation: "cut", targetBodyId: bodyId, profile: slot, distance: 40, startOffset: 20 };
  // Unlike in the tests above, the gap is there while the ring is drawn. The rim is then a single
  // region with one outline, and it gets separate outer and inner outlines once the gap is gone.
  const gap = await part.step("extrude", "Gap", cut);
  const rim = { bodyId, select: "+Z and >Z" };
  const ring = await part.sketch("Ring", { kind: "face", face: rim });
  await part.ask("sketch.project", { featureId: ring.featureId, face: rim, construction: false });
  await part.step("extrude", "Ring", { profile: ring, distance: 3 });

  const ringVolume = async (): Promise<unknown> => Object(await client.ask("bodies.list"))[1].volume;
  // Deletes the step for good, so the sketch can't rely on it any more when it looks for its
  // edges.
  await part.ask("feature.delete", { featureId: gap.featureId });
  const closed = await ringVolume();
  await part.ask("parameter.edit", { parameterId: parameter.id, value: 90 });
  // The ring is 3 high and 2 wide: 3 · (80 · 60 − 76 · 56) = 1632 mm³, and 1752 mm³ for a length
  // of 90. A ring that had filled up would hold 14400 mm³ at 80.
  expect([closed, await ringVolume()]).toEqual(
    [80, 90].map((length) => expect.closeTo(3 * (length * 60 - (length - 4) * 56), 3)),
  );
});
