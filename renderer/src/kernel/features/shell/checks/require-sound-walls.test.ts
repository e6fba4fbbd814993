/*
 * Builds shells by cutting and fusing plain solids, some with right walls and some with a known
 * flaw, and has requireSoundWalls judge them against the block they belong to. The top of the
 * block is the opening in each case.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import {
  box,
  context,
  isAtBottom,
  isAtTop,
  isUpright,
  leaningBox,
  make,
  model,
  noRoom,
  rounded,
} from "#test/support/kernel/hollowed-solids.ts";
import { addBlock, answerOrMessage } from "#test/support/kernel/kernel-context.ts";

import { requireSoundWalls } from "./require-sound-walls.ts";

/** What a wall of 2 mm leaves of the block when its top is open. */
const room = make.box([36, 26, 18], [2, 2, 2]);
const drilled = make.cut(box, make.cylinder(3, 20, [20, 15, 0]));
/**
 * A ring from radius 3 to 5: the 2 mm wall that belongs round the drilled hole.
 */
const tube = make.cut(make.cylinder(5, 20, [20, 15, 0]), make.cylinder(3, 20, [20, 15, 0]));
const soft = rounded(box, 5, (edge) => isUpright(edge) || isAtBottom(edge));
/**
 * Its radius is 5 - 3 = 2 mm less than that of the block, so the wall keeps its thickness round
 * the edges. The comparison with 2 picks the edges of the room's floor.
 */
const softRoom = rounded(make.box([36, 26, 18], [2, 2, 2]), 3, (edge) => isUpright(edge) || edge.midpoint[2] === 2);
/** The library leaves gaps of a ten-thousandth of a millimetre between the meshes of its fillets. */
const lid = rounded(rounded(leaningBox, 4, isUpright), 1, isAtTop);
/**
 * It stands out by 2 mm at the sides and below but ends at z = 20, flush with the open top.
 */
const around = make.box([44, 34, 22], [-2, -2, -2]);

// The flaws are small on purpose. The thinner side has 1 mm, as its room begins at x = 1. The
// thinner round edge comes from a room with sharp corners: those lie 3 mm off the centre of the
// rounding both ways, which leaves 5 - 4.24 = 0.76 mm.
it.each<[name: string, solid: TopoDS_Shape, shell: TopoDS_Shape, isSound: boolean, outward?: boolean]>([
  ["a block", box, make.cut(box, room), true],
  ["a block with round edges", soft, make.cut(soft, softRoom), true],
  ["a block with the wall of a hole", drilled, make.fuse(make.cut(drilled, room), tube), true],
  ["a case", box, make.cut(around, box), true, true],
  ["a thinner side", box, make.cut(box, make.box([37, 26, 18], [1, 2, 2])), false],
  ["a thinner round edge", soft, make.cut(soft, room), false],
  ["a room that ends before the far side", box, make.cut(box, make.box([20, 26, 18], [2, 2, 2])), false],
  ["a lid that has lost a side", lid, make.cut(lid, make.box([8, 30, 20])), false],
  ["a hole without its wall", drilled, make.cut(drilled, room), false],
  [
    "a rib that stands out of the opening",
    box,
    make.fuse(make.cut(box, room), make.box([2, 30, 24], [19, 0, 0])),
    false,
  ],
  ["a case that is too thin below", box, make.cut(make.box([44, 34, 21], [-2, -2, -1]), box), false, true],
])("judges the walls of %s", (_name, solid, shell, isSound, outward = false) => {
  const block = { ...addBlock(model, solid) };
  const openFaces = new Set([block.faces.findIndex(({ key }) => key === "top")]);
  const walls = keyNewShapeBy(context, shell, () => "");
  // Wrapped in a function, as a failure is thrown and has to be caught to be compared.
  const judge = () =>
    requireSoundWalls(context, { solid: block, openFaces, thicknesses: new Map() }, walls, { thickness: 2, outward });
  // The check returns nothing for sound walls, hence undefined. For the others the message must
  // match too, so that another failure doesn't pass.
  expect(answerOrMessage(judge)).toBe(isSound ? undefined : noRoom(2));
});
