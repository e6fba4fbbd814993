/*
 * Measures a single item by its kind and returns everything but the subject, which the caller
 * adds. Solids are measured by their box and amounts, faces by area and perhaps a radius, edges as
 * a circle, an arc, a straight line or a curve. Values that need missing geometry are left out
 * rather than shown as 0, and the graphics likewise. The box and segment helpers also serve groups
 * and pairs.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecAdd, vecNormalize, vecScale, vecSub, withComponent, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import { circleCentre, isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";

import { solidMass, surfaceAreaOf, volumeOf } from "./amounts.ts";
import type { FaceItem, MeasuredItem, SolidItem } from "./measured-item.ts";
import type { MeasureGraphic, Measurement } from "./measurement.ts";
import {
  angleValue,
  approxIf,
  areaValue,
  axisValues,
  deltaValues,
  lengthValue,
  secondary,
  volumeValue,
} from "./values.ts";

type Measured = Omit<Measurement, "subject">;

/**
 * The graphics are three edges of the box that meet in its lowest corner. From (0, 0, 0) to (10,
 * 20, 30) they end at (10, 0, 0), (0, 20, 0) and (0, 0, 30).
 */
export const measureBox = (box: Box3): Pick<Measurement, "values" | "graphics"> => ({
  values: axisValues(["Width (X)", "Depth (Y)", "Height (Z)"], boxSize(box)),
  graphics: ([0, 1, 2] as const).map((axis) => segment(box[0], withComponent(box[0], axis, box[1][axis]))),
});

export const segment = (a: Vec3, b: Vec3): MeasureGraphic => ({ kind: "segment", a, b });

/** Exact, unlike those of the polyline; null for curves. */
export function straightEnds({ curve, midpoint, direction, length }: ResultEdge): readonly [Vec3, Vec3] | null {
  if (curve !== "line" || !direction) return null;
  // The ends lie half the length to either side of the midpoint, which takes `direction` to be of
  // length 1.
  const half = vecScale(direction, length / 2);
  return [vecSub(midpoint, half), vecAdd(midpoint, half)];
}

export function measureOne(item: MeasuredItem): Measured {
  switch (item.kind) {
    case "body":
    case "mesh":
      return measureSolid(item);
    case "face":
      return measureFace(item);
    case "edge":
      // A circle without a radius, or with radius 0, is measured as a plain curve, because the arc
      // angle divides by the radius.
      return item.edge.curve === "circle" && item.edge.radius
        ? measureRound(item.edge, item.edge.radius)
        : measureCurve(item.edge);
    case "point":
      return {
        title: "Point",
        values: axisValues(["X", "Y", "Z"], item.point),
        graphics: [{ kind: "point", at: item.point }],
      };
  }
}

function measureSolid(item: SolidItem): Measured {
  const { body, materialId } = item;
  const isMesh = item.kind === "mesh";
  const { values: sizes, graphics } = measureBox([body.min, body.max]);
  const volume = volumeOf(item);
  return {
    title: isMesh ? "Reference mesh" : "Body",
    values: [
      ...sizes,
      ...approxIf(isMesh, [volumeValue("Volume", volume), solidMass(volume, materialId)]),
      ...(isMesh ? [] : [secondary(areaValue("Surface area", surfaceAreaOf(body)))]),
    ],
    graphics,
  };
}

function measureFace({ body, face }: FaceItem): Measured {
  const area = areaValue("Area", face.area);
  const graphics = [{ kind: "point", at: face.centroid }] as const;
  if (face.surface !== "cylinder") {
    return { title: face.surface === "plane" ? "Planar face" : "Face", values: [area], graphics };
  }
  // A hole through a slope or a tube has no circle to tell it exactly.
  const onEdge = face.edgeIndices.map((index) => body.edges[index]?.radius).find(Boolean);
  // An edge's radius is taken first, skipping edges that have none or 0. Otherwise the cylinder is
  // worked out from the face and rounded. If that fails too, the radius is 0 and only the area is
  // shown.
  const radius = onEdge ?? round3(cylinderOfFace(body, face)?.radius ?? 0);
  const sizes = radius ? [lengthValue("Diameter", 2 * radius), secondary(lengthValue("Radius", radius))] : [];
  return { title: "Cylindrical face", values: [area, ...sizes], graphics };
}

function measureRound(edge: ResultEdge, radius: number): Measured {
  const { length, midpoint } = edge;
  const centre = circleCentre(edge);
  if (!isWholeCircleEdge(edge)) {
    // Arc length over radius is the angle in radians: 15.708 mm on a radius of 10 gives 1.5708, or
    // 90°.
    const angle = angleValue("Arc angle", toDegrees(length / radius));
    return {
      title: "Arc",
      values: [lengthValue("Radius", radius), lengthValue("Arc length", length), secondary(angle)],
      graphics: centre ? [segment(centre, midpoint)] : [],
    };
  }
  // Points from the centre to the edge's midpoint and is scaled to the radius. Adding and
  // subtracting it draws a full diameter through the centre.
  const spoke = centre && vecScale(vecNormalize(vecSub(midpoint, centre)), radius);
  return {
    title: "Circle",
    values: [
      lengthValue("Diameter", 2 * radius),
      lengthValue("Radius", radius),
      secondary(lengthValue("Circumference", length)),
    ],
    graphics: centre && spoke ? [segment(vecAdd(centre, spoke), vecSub(centre, spoke))] : [],
  };
}

function measureCurve(edge: ResultEdge): Measured {
  const length = lengthValue("Length", edge.length);
  // Only a straight edge has ends to take deltas from; for others the length is all there is.
  const ends = straightEnds(edge);
  return ends
    ? { title: "Edge", values: [length, ...deltaValues(...ends)], graphics: [segment(...ends)] }
    : { title: "Curve", values: [length], graphics: [] };
}
