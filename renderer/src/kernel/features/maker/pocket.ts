/*
 * Cuts a pocket for a bought part into a body: a heat-set insert, a magnet, a nut or a screw with
 * its head. The tool is built in a frame whose heights count into the material, then subtracted
 * from the target, which changes in place. The faces afterwards decide whether to warn that
 * nothing was removed, or that the pocket has no floor to hold the part.
 */
import type { PartPocketFeature } from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import { CLEARANCE_HOLES, DISC_MAGNET_SIZES, HEAT_SET_INSERT_SIZES } from "#foundation/model/maker/fastener-sizes.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { pocketAllowance } from "#foundation/model/maker/print-fits.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { changesNothing } from "../combine/changes-nothing.ts";

import { capRole, fuseAll, makerFrame, makerPiece } from "./generated-part.ts";
import { hexagonOutline, requireNut, requireScrew, requireSize } from "./standard-sizes.ts";

/** The tools begin this far above the surface. */
const MOUTH = -0.05;
/**
 * The width and depth, in mm, of the cone at the mouth of an insert's hole.
 */
const INSERT_LEAD_IN = 0.3;

/** What rests on the floor of a pocket. An insert holds by its wall, also in a hole that goes right through. */
const HELD = { magnet: "magnet", nutTrap: "nut", screwClearance: "screw head" } as const;

/**
 * Aliases count too, as a floor may be known by the tool's name only there.
 */
const holdsFloor = (faces: readonly FaceRecord[], id: string): boolean =>
  faces.some(({ key, aliases }) => [key, ...aliases].some((each) => each.startsWith(`${id}:floor`)));

export const evaluatePartPocket: FeatureEvaluator<PartPocketFeature> = (feature, state, context) => {
  const { id, depth } = feature;
  const target = requireBody(state, feature.targetBodyId);
  // A missing depth is fine and falls back to the part's own size; zero, negative numbers and NaN
  // are refused.
  if (depth !== undefined && !(depth > 0)) throw new FeatureError("The pocket depth must be above 0");
  // Heights count into the body.
  const frame = makerFrame(context, state, { ...feature, flip: !feature.flip }, "Pocket");
  // Without a screw length the hole is longer than the body's diagonal, so it comes out on the far
  // side wherever it starts.
  const holeDepth = feature.screwLength ?? 1.2 * context.diagonalOf(target.shape) + 1;
  const tool = makerPiece(context, id, "Pocket", frame, {
    build: () => pocketSolid(context.oc, frame, feature, holeDepth),
    // Names are seen from the pocket: the tool's top cap lies deepest and becomes the floor, while
    // its bottom cap at the mouth becomes the top.
    roleOf(face) {
      const role = capRole(frame, face, face.surface === "cone" ? "chamfer" : "wall");
      return { top: "floor", bottom: "top" }[role] ?? role;
    },
  });
  // Taken before the cut, which replaces the target's shape and faces.
  const before = { shape: target.shape, faces: target.faces };
  failingAs(context, "Pocket", () => context.combine(target, tool, "cut", id, state.featureOrder));
  if (changesNothing(context, before, target)) {
    context.warn(`The pocket removes nothing from "${target.name}"; point it the other way, or move it`);
  } else if (feature.pocketType !== "heatSetInsert" && !holdsFloor(target.faces, id)) {
    context.warn(
      `The pocket ends outside "${target.name}", so nothing holds the ${HELD[feature.pocketType]}; make it shallower, or point it the other way`,
    );
  }
  state.touch(target.id);
};

function pocketSolid(
  oc: Oc,
  frame: MakerFrame,
  { pocketType, size, fit, depth }: PartPocketFeature,
  holeDepth: number,
): TopoDS_Shape {
  const { turned, cylinder, prism } = frameSolids(oc, frame);
  const allowance = pocketAllowance(fit);
  // A size without an entry in the table gets 0.4 mm over its diameter: d = 3 gives a radius of
  // 1.7.
  const holeRadius = (d: number): number => (CLEARANCE_HOLES[size] ?? d + 0.4) / 2;
  switch (pocketType) {
    case "heatSetInsert": {
      const { hole, length } = requireSize(HEAT_SET_INSERT_SIZES, "heat-set insert size", size);
      const [radius, floor] = [(hole + allowance - 0.05) / 2, depth ?? length + 0.5];
      // The cone runs at 45° and is 0.3 wider at the surface. It is never deeper than the floor.
      const leadIn = Math.min(INSERT_LEAD_IN, floor);
      return turned([
        [0, MOUTH],
        [radius + leadIn - MOUTH, MOUTH],
        [radius, leadIn],
        [radius, floor],
        [0, floor],
      ]);
    }
    case "magnet": {
      const { diameter, height } = requireSize(DISC_MAGNET_SIZES, "magnet size", size);
      return cylinder((diameter + allowance) / 2, MOUTH, depth ?? height + 0.2);
    }
    case "nutTrap": {
      const { d, s, m } = requireNut(size);
      const floor = depth ?? m + 0.2;
      const trap = prism(hexagonOutline(s + allowance), MOUTH, floor);
      // The hole begins 0.01 inside the trap, so the two solids overlap instead of merely
      // touching. A screw that ends within the trap needs no hole.
      return holeDepth > floor ? fuseAll(oc, trap, cylinder(holeRadius(d), floor - 0.01, holeDepth)) : trap;
    }
    case "screwClearance": {
      const { d, dk, k } = requireScrew(size);
      // With d = 3, dk = 5.5 and an allowance of 0.2, the head's radius is (5.5 + 1 + 0.2) / 2 =
      // 3.35.
      const [head, floor] = [(dk + (d <= 6 ? 1 : 2) + allowance) / 2, depth ?? k + 0.4];
      // At least 0.1 below the floor, so that the outline keeps its step even for a very short
      // screw.
      const [hole, end] = [holeRadius(d), Math.max(floor + 0.1, holeDepth)];
      return turned([
        [0, MOUTH],
        [head, MOUTH],
        [head, floor],
        [hole, floor],
        [hole, end],
        [0, end],
      ]);
    }
  }
}
