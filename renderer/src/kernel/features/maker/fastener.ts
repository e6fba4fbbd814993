/*
 * Makes nuts, washers and screws as solids in the frame of the feature. A table gives each part a
 * blank: a builder, the radii that name its cylinders and, where there is one, the cylinder that
 * takes a thread. The evaluator builds the blank, cuts the thread if it is to be modelled, keys
 * the faces again after that cut, and applies the result to the model. The same role function
 * serves both rounds of keying, so faces that outlive the cut keep their names.
 */
import type { FastenerFeature } from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import { WASHER_SIZES } from "#foundation/model/maker/fastener-sizes.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { fastenerThreadFit, threadAllowance } from "#foundation/model/maker/thread-profile.ts";
import { metricThreadOf } from "#foundation/model/maker/thread-sizes.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { frameSolids, rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { applyOperationMode, labelled } from "../apply-operation.ts";

import { capRole, cutAll, cylinderRole, makerFrame, makerPiece, noteStand } from "./generated-part.ts";
import { hexagonOutline, requireNut, requireScrew, requireSize } from "./standard-sizes.ts";
import { cutThread } from "./thread/cut-thread.ts";
import type { ThreadedCylinder } from "./thread/thread-geometry.ts";

const STEEL_COLOR = "#8E959D";

/** A standard part before its thread is cut. */
interface Blank {
  readonly label: string;
  readonly build: (frame: MakerFrame) => TopoDS_Shape;
  /** Of the cylinders with a role of their own. */
  readonly radii: Readonly<Record<string, number>>;
  /**
   * Left out for a washer, which then skips the thread whatever the feature asks for.
   */
  readonly threaded?: ThreadedCylinder;
}

export const evaluateFastener: FeatureEvaluator<FastenerFeature> = (feature, state, context) => {
  const { id } = feature;
  const frame = makerFrame(context, state, feature, "Part");
  const { label, build, radii, threaded } = BLANKS[feature.part](context.oc, feature);
  // The order matters: a surface of kind "other" counts as thread, then cylinders are matched by
  // radius, and what is left goes to capRole with "chamfer" for a cone or "side" for the rest.
  const roleOf = (face: FaceGeometry): string => {
    if (face.surface === "other") return "thread";
    return cylinderRole(face, radii) ?? capRole(frame, face, face.surface === "cone" ? "chamfer" : "side");
  };
  let piece = makerPiece(context, id, label, frame, { build, roleOf });
  if (threaded && feature.thread === "modelled") {
    const size = metricThreadOf(feature.size);
    const allowance = threadAllowance(fastenerThreadFit(size.pitch), size.pitch, threaded.internal);
    const thread = { ...threaded, frame, size, allowance, starts: 1, leftHanded: false };
    // The keying below reads the shape and faces from this body after the cut, so cutThread has to
    // leave its result in it.
    const body = asPiece(piece);
    if (!failingAs(context, label, () => cutThread(context, state, id, body, thread))) {
      throw new FeatureError("The thread could not be cut into this part");
    }
    // Keying gets the faces that the body already carries in place of a fresh description.
    const described = { ...context, describeShape: () => body.faces };
    piece = keyNewShapeBy(described, body.shape, (face) => `${id}:${roleOf(face)}`);
  }
  const options = { ...labelled({ name: feature.name }, "Part"), color: STEEL_COLOR };
  noteStand(applyOperationMode(context, state, feature, piece, options), feature, frame);
};

const BLANKS: Readonly<Record<FastenerFeature["part"], (oc: Oc, feature: FastenerFeature) => Blank>> = {
  nut(oc, { size, thread }) {
    const { d, s, m } = requireNut(size);
    // With any thread setting but "none" the hole is bored to D1, the minor diameter, which leaves
    // material for the ridges.
    const radius = (thread === "none" ? d : metricThreadOf(size).D1) / 2;
    // Chamfers of 30 degrees leave a circle of 95 % of the width on each end.
    const [inner, outer, slope] = [0.475 * s, s / Math.sqrt(3) + 0.5, Math.tan(Math.PI / 6)];
    return {
      label: "Nut",
      radii: { bore: radius },
      threaded: { internal: true, radius, span: { lo: 0, hi: m, loFree: true, hiFree: true }, chamfers: ["lo", "hi"] },
      build(frame) {
        const { prism, turned, cylinder } = frameSolids(oc, frame);
        // Turns a triangle about the axis to take off the corners at one end; inward is 1 or -1,
        // towards the middle of the nut. For s = 10, inner is 4.75 and outer about 6.27, half a
        // unit past the corners, where the cut is about 0.88 deep. Starting 0.05 further in and a
        // little beyond the end keeps the same slope and avoids an edge that just touches the
        // face.
        const chamfer = (end: number, inward: number): TopoDS_Shape => {
          const [beyond, deepest] = [end - 0.05 * slope * inward, end + (outer - inner) * slope * inward];
          return turned([
            [inner - 0.05, beyond],
            [outer, beyond],
            [outer, deepest],
          ]);
        };
        // The bore runs 1 past both ends, so no face of the tool lies on a face of the nut.
        return cutAll(
          oc,
          prism(hexagonOutline(s), 0, m),
          compoundOf(oc, [chamfer(0, 1), chamfer(m, -1), cylinder(radius, -1, m + 1)]),
        );
      },
    };
  },

  washer(oc, { size }) {
    const { d1, d2, h } = requireSize(WASHER_SIZES, "ISO 7089 washer", size);
    return {
      label: "Washer",
      radii: {},
      // Turning a rectangle that starts at the inner radius leaves the hole open without a cut.
      build: (frame) => frameSolids(oc, frame).turned(rectangleBetween([d1 / 2, 0], [d2 / 2, h])),
    };
  },

  /** The head stands on the plane, and the shank hangs below it. */
  screw(oc, feature) {
    const { d, dk, k, s } = requireScrew(feature.size);
    const { length = 2 * d + 4 } = feature;
    // The negated test also refuses NaN. Without a length, d = 3 gives 10.
    if (!(length >= d && length <= 300)) throw new FeatureError(`The screw length must be between ${d} and 300 mm`);
    const [radius, head] = [d / 2, dk / 2];
    // The cap at half the radius keeps a flat end on the tip: pitch 0.5 and radius 1.5 give 0.45,
    // below the cap of 0.75.
    const tip = Math.min(0.5 * metricThreadOf(feature.size).pitch + 0.2, 0.5 * radius);
    // For d = 3, a length of 12 is threaded all along, while a length of 40 gets 24, from -40 up
    // to -16.
    const threadLength = Math.min(length, Math.max(2 * d + 6, 0.6 * length));
    const span = { lo: -length, hi: threadLength - length, loFree: true, hiFree: false };
    return {
      label: "Screw",
      radii: { shank: radius },
      threaded: { internal: false, radius, span, chamfers: [] },
      build(frame) {
        const { prism, turned } = frameSolids(oc, frame);
        // Half of the section, from the tip up to the top of the head; it starts and ends on the
        // axis, so the turned solid has no hole.
        const solid = turned([
          [0, -length],
          [radius - tip, -length],
          [radius, tip - length],
          [radius, 0],
          [head, 0],
          [head, k - 0.2],
          [head - 0.2, k],
          [0, k],
        ]);
        // The socket leaves the lowest 45 % of the head whole and runs 1 past the top, so that it
        // opens cleanly.
        return cutAll(oc, solid, prism(hexagonOutline(s), 0.45 * k, k + 1));
      },
    };
  },
};
