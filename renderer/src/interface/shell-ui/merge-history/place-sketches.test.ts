import fc from "fast-check";
import { expect, it } from "vitest";

import { vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  composePlacements,
  transformDirectionBy,
  transformPointBy,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { axisVector, type WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { frameFromNormal, principalPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { EMPTY_SKETCH, type SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { sketchPlacer } from "./place-sketches.ts";

const ORIGIN: Vec3 = [0, 0, 0];

const sketchOn = (plane: PlaneRef): SketchFeature => ({
  id: "s",
  name: "Sketch 1",
  suppressed: false,
  kind: "sketch",
  plane,
  ...EMPTY_SKETCH,
});

/**
 * Origins are moved as points, while axes and normal are moved as directions, which a translation
 * leaves alone.
 */
const moved = (frame: PlaneFrame, steps: readonly PlacementStep[]): PlaneFrame => {
  const placement = composePlacements(steps);
  return {
    origin: transformPointBy(placement, frame.origin),
    u: transformDirectionBy(placement, frame.u),
    v: transformDirectionBy(placement, frame.v),
    normal: transformDirectionBy(placement, frame.normal),
  };
};

const turn = (axis: Vec3, degrees: number, point = ORIGIN): PlacementStep => ({
  kind: "rotate",
  point,
  axis,
  angle: (degrees * Math.PI) / 180,
});

interface StepFields extends FeatureRecord {
  readonly definition: { readonly points: readonly { readonly point: Vec3 }[] };
  readonly flip?: boolean;
  readonly plane: PlaneRef;
  readonly axis: { readonly axis: WorldAxis };
  readonly angle: number;
  readonly to: Vec3;
}

/** Where the kernel puts the sketch, step by step. */
function evaluatedFrame(made: readonly FeatureRecord[]): PlaneFrame {
  // The trip through JSON drops undefined fields and turns -0 into 0; its untyped result can then
  // be read as `StepFields`.
  const steps: readonly StepFields[] = JSON.parse(JSON.stringify(made));
  // NaN makes the comparison fail if a sketch refers to a construction plane before a step has
  // made one.
  let datum = principalPlaneFrame("XY", NaN);
  let frame = datum;
  for (const step of steps) {
    switch (step.kind) {
      case "constructionPlane": {
        const [a = ORIGIN, b = ORIGIN, c = ORIGIN] = step.definition.points.map(({ point }) => point);
        const normal = vecNormalize(vecCross(vecSub(b, a), vecSub(c, a)));
        // The flip comes before the axes are chosen, because `frameFromNormal` derives them from
        // the normal.
        datum = frameFromNormal(step.flip ? vecScale(normal, -1) : normal, a);
        break;
      }
      case "sketch":
        frame = step.plane.kind === "plane" ? principalPlaneFrame(step.plane.plane, step.plane.offset) : datum;
        break;
      case "rotateAxis":
        // The axis runs through the world's origin, so the turns must come before the translation;
        // a later turn would swing the origin away.
        frame = moved(frame, [turn(axisVector(step.axis.axis), step.angle)]);
        break;
      case "translate":
        frame = moved(frame, [{ kind: "translate", vector: step.to }]);
        break;
      default:
        throw new Error(step.kind);
    }
  }
  return frame;
}

const coordinate = fc.double({ min: -100, max: 100, noNaN: true });
const place = fc.tuple(coordinate, coordinate, coordinate);
/**
 * Random vectors would hardly ever hit the world axes or equal components, so these are listed.
 * Very short vectors are left out, as their direction is poorly defined.
 */
const direction = fc.oneof(
  fc.constantFrom<Vec3>([1, 0, 0], [-1, 0, 0], [0, 1, 0], [0, -1, 0], [0, 0, 1], [0, 0, -1], [1, 1, 1], [-1, 1, 1]),
  place.filter((vector) => Math.hypot(...vector) > 1),
);
/**
 * A turn about the normal gives axes that a construction plane would not choose itself, which
 * leads to the turned and shifted sketch.
 */
const motion = fc.oneof(
  fc.constant([]),
  fc.tuple(place).map(([vector]): PlacementStep[] => [{ kind: "translate", vector }]),
  fc
    .tuple(direction, fc.oneof(fc.constantFrom(90, 180, -90), fc.double({ min: -180, max: 180, noNaN: true })), place)
    .map(([axis, degrees, point]) => [turn(axis, degrees, point)]),
);

it("keeps a sketch in its place, whatever had put it there", () => {
  fc.assert(
    fc.property(direction, place, motion, (normal, point, steps) => {
      const frame = moved(frameFromNormal(normal, point), steps);
      let count = 0;
      // The sketch claims the XY plane while its frame is mostly elsewhere: the placer has to go
      // by the frame. The counter keeps ids distinct.
      const newSteps = sketchPlacer((kind) => `${kind}-${(count += 1)}`)(
        sketchOn({ kind: "plane", plane: "XY", offset: 0 }),
        frame,
      );
      const now = evaluatedFrame(newSteps);
      for (const part of ["origin", "u", "v"] as const) {
        // Wider than the placer's own tolerance of 1e-6, to leave room for rounded angles and
        // recomputed axes.
        expect(Math.hypot(...vecSub(now[part], frame[part]))).toBeLessThan(1e-5);
      }
      // The axes alone don't tell the side: a reversed normal would give -1 here.
      expect(vecDot(now.normal, frame.normal)).toBeCloseTo(1);
    }),
    { seed: 1 },
  );
});

it("adds no step for a world plane, and one for all sketches in another plane", () => {
  const placeSketch = sketchPlacer((kind) => kind);
  const onWorld = sketchOn({ kind: "plane", plane: "XZ", offset: 3 });
  expect(placeSketch(onWorld, principalPlaneFrame("XZ", 3))).toEqual([onWorld]);

  const frame = frameFromNormal([0, 0, -1], [0, 0, 7]);
  const signature = { surface: "plane", normal: [0, 0, -1], centroid: ORIGIN, area: 1, adjacentFaces: 4 } as const;
  const onFace = sketchOn({ kind: "face", face: { bodyId: "b", key: "f", signature } });
  const plane = { kind: "construction", featureId: "constructionPlane", frame };
  // The normal points down, but u × v points up, so their product is negative and the plane needs
  // `flip`.
  expect(placeSketch(onFace, frame)).toMatchObject([{ name: "Plane of Sketch 1", flip: true }, { plane }]);
  // The same placer already knows this frame, so the sketch comes back alone, tied to the first
  // plane.
  expect(placeSketch(onFace, frame)).toEqual([{ ...onFace, plane }]);
});
