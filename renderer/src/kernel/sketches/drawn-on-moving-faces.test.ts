/*
 * Checks where things drawn on a side of a body end up when that side moves, grows, tilts or loses
 * a part. `withMarks` puts three round features on a side, `followed` then changes an earlier
 * step, and `marks` reads the centroids of the round faces to compare with places worked out by
 * hand. Several cases also undo the change, since a mark must not drift on the way there and back.
 */
import { expect, it } from "vitest";

import { vecAdd, vecDistance, vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, ShownModel, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

/** With a pin, a cut and a hole on the side of the body that looks that way, at heights of the side's own plane. */
function withMarks(model: ShownModel, id: string, way: Vec3, [u, v]: readonly [number, number]): Promise<ShownModel> {
  // The side is found by direction, not by key: a dot product above 0.99 admits normals within
  // about 8 degrees. This needs a `way` of length 1, so callers must normalize a vector like (2,
  // 0, 1) first.
  const side = model.body(id).faces.find(({ normal }) => normal && vecDot(normal, way) > 0.99);
  const face = model.face(id, side?.key ?? "");
  // The pin stands on the side, while the cut and the hole both go 4 deep into it. They sit 5 to
  // either side of the pin in u, so the side must have room for that.
  return model.with(
    sketchStep("mark", circles([u, v, 1]), { kind: "face", face }),
    extrudeStep("pin", "mark"),
    sketchStep("opening", circles([u - 5, v, 1]), { kind: "face", face }),
    extrudeStep("cut", "opening", { distance: -4, operation: "cut", targetBodyId: `body:${id}` }),
    stepOf("hole", "hole", {
      face,
      placements: [{ kind: "point", u: u + 5, v }],
      holeType: "simple",
      diameter: 2,
      extent: { kind: "blind", depth: 4 },
    }),
  );
}

/**
 * Reads all bodies, so the pin counts even as a body of its own. The lists are compared item by
 * item, which relies on bodies and faces keeping their order through a change.
 */
const marks = (model: ShownModel): readonly Vec3[] =>
  model.result.bodies.flatMap(({ faces }) =>
    faces.flatMap(({ surface, centroid }) => (surface === "cylinder" ? [centroid] : [])),
  );

/**
 * Starts from no steps and an empty evaluation, with cloned steps, so the outcome has to follow
 * from what the steps themselves hold.
 */
const reopened = ({ steps }: ShownModel): Promise<ShownModel> =>
  new ShownModel([], EMPTY_EVALUATION).with(...structuredClone(steps));

/** A box with a lid of its own body, 6 mm thick, whose front is marked. */
async function chest(): Promise<ShownModel> {
  const box = await showModel(sketchStep("outline", rectangle([0, 0], 40, 30)), extrudeStep("box", "outline"));
  const lidded = await box.with(
    sketchStep("lidOutline", rectangle([0, 0], 40, 30), { kind: "face", face: box.face("box", "box:end:0") }),
    extrudeStep("lid", "lidOutline", { distance: 6 }),
  );
  // The lid reaches from z = 10 to 16, so 13 is halfway up its front.
  return withMarks(lidded, "lid", [0, -1, 0], [20, 13]);
}

it("takes what is drawn on the side of a lid along when the box below gets taller or lower", async () => {
  const low = await chest();
  // The box starts 10 high, so a distance of 25 lifts the lid by 15 and one of 7 lowers it by 3.
  const raised = (way: number) => marks(low).map(([x, y, z]) => near([x, y, z + way]));
  const tall = await low.followed("box", { distance: 25 });
  expect(marks(tall)).toEqual(raised(15));
  expect(marks(await reopened(tall))).toEqual(raised(15));
  // The lid now reaches from 25 to 29.5. Its lower edge has not moved, so the marks at 28 stay.
  const thinner = await tall.followed("lid", { distance: 4.5 });
  expect(marks(thinner)).toEqual(raised(15));
  const redrawn = await thinner.followed("mark", { name: "Latch", ...circles([21, 13, 1]) });
  expect(marks(await redrawn.followed("box", { distance: 7 }))).toEqual(raised(-3));
});

const block = (min: Vec3, max: Vec3) => [blockStep("body", min, max)];
/** Its side towards +X leans. */
const wedge = (x: number, width: number, height: number) => [
  sketchStep("profile", polygon([x, 0], [x + width, 0], [x + width - height / 2, height], [x, height]), {
    kind: "plane",
    plane: "XZ",
    offset: 0,
  }),
  extrudeStep("body", "profile", { distance: 30 }),
];

// `gone` is the shift the marks should make. Along the side, only what both ends share counts:
// from 0..40 to 8..53 the ends go 8 and 13, so the marks go 8; to -9..50 the ends part, so they
// stay. Across it, the marks keep to the surface: the last wedge's side goes from 2x + z = 80 to
// 90, which is (4, 0, 2) along its normal.
it.each<[string, way: Vec3, before: readonly FeatureRecord[], after: readonly FeatureRecord[], gone: Vec3]>([
  ["starts elsewhere", [0, -1, 0], block([0, 0, 0], [40, 30, 20]), block([20, 0, 0], [60, 30, 20]), [20, 0, 0]],
  ["grows at an end", [0, -1, 0], block([0, 0, 0], [40, 30, 20]), block([0, 0, 0], [70, 30, 45]), [0, 0, 0]],
  ["grows both ways", [0, -1, 0], block([0, 0, 0], [40, 30, 20]), block([-9, 0, -5], [50, 30, 22]), [0, 0, 0]],
  ["moves and grows", [0, -1, 0], block([0, 0, 0], [40, 30, 20]), block([8, 0, 0], [53, 30, 20]), [8, 0, 0]],
  ["leans and moves", [2, 0, 1], wedge(0, 40, 20), wedge(15, 40, 20), [15, 0, 0]],
  ["leans and grows", [2, 0, 1], wedge(0, 40, 20), wedge(0, 45, 30), [4, 0, 2]],
])("takes what is drawn on a side along as far as both ends of that go: it %s", async (...row) => {
  const [, way, before, after, gone] = row;
  const drawn = await showModel(...before);
  // Only the wedge rows have a z part in `way`; their leaning side takes other plane coordinates
  // than an upright front.
  const marked = await withMarks(drawn, "body", vecNormalize(way), way[2] ? [12, -7] : [12, 10]);
  // The first step holds all that differs: the block itself, or the wedge's profile, whose
  // extrusion is the same before and after.
  const [step] = after;
  const there = await marked.followed(step?.id ?? "", step ?? {});
  expect(marks(there)).toEqual(marks(marked).map((place) => near(vecAdd(place, gone))));
});

/** A console whose panel leans between a front and a back of these heights. */
const desk = (depth: number, front: number, back: number) => [
  sketchStep("profile", polygon([0, 0], [depth, 0], [depth, front], [20, back], [0, back]), {
    kind: "plane",
    plane: "XZ",
    offset: 0,
  }),
  extrudeStep("body", "profile", { distance: 40 }),
];

it.each([
  ["back", desk(60, 10, 60)],
  ["front", desk(60, 18, 40)],
  ["depth", desk(90, 10, 40)],
  ["whole", desk(80, 15, 70)],
])(
  "keeps what is drawn on a leaning panel in its place when it gets another %s, and that back",
  async (_part, after) => {
    const before = desk(60, 10, 40);
    // The panel falls from (20, 40) to (60, 10) in x and z, 30 down over 40 across, so (0.6, 0,
    // 0.8) is its exact unit normal.
    const marked = await withMarks(await showModel(...before), "body", [0.6, 0, 0.8], [20, -16]);
    const change = (model: ShownModel, [step]: typeof before) => model.followed("profile", step ?? {});
    const changed = await change(marked, after);
    // The slope may have changed, so the panel is found as the face that looks both forwards and
    // up; the other sides of the desk look along an axis.
    const panel = changed.body("body").faces.find(({ normal }) => normal && normal[0] > 0.1 && normal[2] > 0.1);
    const [pin] = marks(changed);
    // On the changed panel the mark only has to stay near the middle. The exact places are
    // compared after the change is undone.
    expect(vecDistance(pin ?? [0, 0, 0], panel?.centroid ?? [0, 0, 0])).toBeLessThan(20);
    expect(marks(await change(changed, before))).toEqual(marks(marked).map((place) => near(place)));
  },
);

it("leaves what is drawn on the rim of a case when a post that was flush with it moves and parts from it", async () => {
  // `joined` is read when `post` is called, by which time the next line has set it.
  const post = (y: number, height: number) => blockStep("post", [12, y, 0], [24, y + 8, height], joined);
  const joined = { operation: "join", targetBodyId: "body:case" } as const;
  // Both tops lie at 20. The case ends at y = 30 and the post reaches 34, so the mark at y = 31
  // sits over the post's part.
  const standing = await showModel(blockStep("case", [0, 0, 0], [36, 30, 20]), post(26, 20));
  const face = standing.face("case", "case:top");
  const marked = await standing.with(
    sketchStep("mark", circles([18, 31, 1]), { kind: "face", face }),
    extrudeStep("pin", "mark"),
  );
  // The post drops to 17 and shifts by 3 in y, so the rim's plane no longer has anything under the
  // mark. It must neither follow the post nor jump back onto the case.
  const parted = await marked.followed("post", post(29, 17));
  expect(parted.centroid("pin", "pin:end:0").slice(0, 2)).toEqual(near([18, 31]));
});

it("leaves what is drawn beside a rib in its place when the plate moves past the rib's end, and back", async () => {
  // The rib starts at x = 0, flush with the plate, and so divides the plate's top along its whole
  // length. Moved to -2..58, the plate leaves a strip 2 wide before the rib, which joins the two
  // halves.
  const [plate, moved] = [blockStep("plate", [0, 0, 0], [60, 40, 8]), blockStep("plate", [-2, 0, 0], [58, 40, 8])];
  const rib = blockStep("rib", [0, 15, 8], [70, 20, 12], { operation: "join", targetBodyId: "body:plate" });
  const marked = await withMarks(await showModel(plate, rib), "plate", [0, 0, 1], [30, 7]);
  const there = await marked.followed("plate", moved);
  // Only the places after the way back are compared, not those on the joined top in between.
  expect(marks(await there.followed("plate", plate))).toEqual(marks(marked).map((place) => near(place)));
});
