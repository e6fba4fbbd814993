/** Steps of the maker kinds with everyday sizes. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { LEVEL, pointAbove, stepOf, type GrowingModel, type TestPlane } from "./growing-model.ts";

// prettier-ignore
const USUAL_PARTS = {
  gear: { module: 2, teeth: 20, pressureAngle: 20, profileShift: 0, faceWidth: 6, backlash: 0.1, bore: 5 },
  knob: { style: "fluted", diameter: 30, height: 15, count: 12, depth: 1.5, bore: 6, boreDepth: 12, chamfer: 1 },
  pinHinge: { length: 40, leafWidth: 15, leafThickness: 2.4, knuckleDiameter: 8, pinDiameter: 3.6, knuckles: 5, clearance: 0.35 },
  livingHinge: { plateLength: 20, width: 30, plateThickness: 3, hingeThickness: 0.4, hingeLength: 3, material: "pp" },
  snapFit: { length: 15, thickness: 2, width: 6, undercut: 1, insertionAngle: 45, retentionAngle: 90, material: "petg" },
  grommet: { cableDiameter: 5, holeDiameter: 10, panelThickness: 2, flangeDiameter: 15, flangeThickness: 1.6, reliefLength: 8, clearance: 0.2, slit: false },
  fastener: { part: "nut", size: "M6" },
  partPocket: { pocketType: "magnet", size: "6x3", fit: "snug", targetBodyId: "body:block" },
} as const;

export type PlacedKind = keyof typeof USUAL_PARTS;

/** It stands at (30, −20) of the plane, and is called "p" unless the fields give an id. */
export const partStep = (kind: PlacedKind, fields: object = {}, plane: TestPlane = LEVEL): FeatureRecord =>
  stepOf(kind, "p", {
    plane: plane.ref,
    center: pointAbove(plane, 30, -20, 5),
    rotation: 0,
    operation: "new",
    ...USUAL_PARTS[kind],
    ...fields,
  });

/** A modelled M6 over the whole of the body's first face whose key begins so; it is called "{body}-thread". */
export const threadStep = (model: GrowingModel, body: string, face: string, fields: object = {}): FeatureRecord =>
  stepOf("thread", `${body}-thread`, {
    face: model.face(body, face),
    family: "metric",
    size: "M6",
    length: { kind: "full" },
    fit: "normal",
    modelled: true,
    ...fields,
  });
