/** A box with a lid, a circuit board and four screws through the lid into its posts. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";

import type { WrittenSketch } from "../sketch/written-sketch.ts";

import { circles, extrudeStep, onXY, rectangle, sketchStep } from "./solid-steps.ts";

/**
 * The centres of the posts, threads, lid holes and screws, shared so that they stay in line. Each
 * lies 8 from two outer walls of the 80 by 60 box.
 */
const CORNERS = [
  [8, 8],
  [72, 8],
  [8, 52],
  [72, 52],
] as const;

const atCorners = (radius: number): WrittenSketch => circles(...CORNERS.map(([x, y]) => [x, y, radius] as const));

/** From a height, upwards. */
const block = (id: string, profile: WrittenSketch, from: number, fields: Partial<ExtrudeFeature>) => [
  sketchStep(`${id}-sketch`, profile, onXY(from)),
  extrudeStep(id, `${id}-sketch`, fields),
];

/**
 * The shaft runs from z = 15 to 33, the top of the lid, and the head from there to 35. The head is
 * joined to the shaft, so a screw remains one body under the shaft's id.
 */
const screw = (number: number, [x, y]: readonly [number, number]): readonly FeatureRecord[] => [
  ...block(`screw${number}`, circles([x, y, 1.2]), 15, { distance: 18, resultBodyName: `Screw ${number}` }),
  ...block(`head${number}`, circles([x, y, 3]), 33, {
    distance: 2,
    operation: "join",
    targetBodyId: `body:screw${number}`,
  }),
];

/**
 * The order matters: the cavity is cut before the posts are joined, or it would take them away,
 * and the threads are cut into posts that already stand. The parts touch but don't overlap: the
 * lid lies on the box at z = 30, and a shaft of radius 1.2 has room in a thread of 1.25, whose
 * bottom at z = 14 is 1 below its tip.
 */
export const enclosure = (): readonly FeatureRecord[] => [
  ...block("box", rectangle([0, 0], 80, 60), 0, { distance: 30, resultBodyName: "Box" }),
  ...block("cavity", rectangle([3, 3], 74, 54), 3, { distance: 27, operation: "cut", targetBodyId: "body:box" }),
  ...block("posts", atCorners(4), 3, { distance: 27, operation: "join", targetBodyId: "body:box" }),
  ...block("threads", atCorners(1.25), 14, { distance: 16, operation: "cut", targetBodyId: "body:box" }),
  ...block("board", rectangle([16, 10], 48, 40), 5, { distance: 1.6, resultBodyName: "Board" }),
  ...block("lid", rectangle([0, 0], 80, 60), 30, { distance: 3, resultBodyName: "Lid" }),
  ...block("holes", atCorners(1.7), 30, { distance: 3, operation: "cut", targetBodyId: "body:lid" }),
  ...CORNERS.flatMap((corner, index) => screw(index + 1, corner)),
];

/**
 * The keys are the ids of the steps that make a new body. Steps that join or cut, such as "posts"
 * or "head1", have no entry, as their material belongs to the body they target.
 */
const PARTS = {
  box: "Box",
  board: "Board",
  lid: "Lid",
  screw1: "Screw 1",
  screw2: "Screw 2",
  screw3: "Screw 3",
  screw4: "Screw 4",
};

/** Each body in a component of its own. */
export const enclosureParts = {
  assembly: {
    components: Object.entries(PARTS).map(([id, name]) => ({ id, name, folderId: id })),
    joints: [],
    couplings: [],
    poses: [],
  },
  items: {
    names: {},
    folders: Object.entries(PARTS).map(([id, name]) => ({ id, name, collapsed: false })),
    parent: Object.fromEntries(Object.keys(PARTS).map((id) => [`body:body:${id}`, id])),
  },
};
