/*
 * Supplies the values of a new step that the client left out. Most kinds take theirs straight from
 * a table; an extrusion of a face and a shell also derive some from the given parameters.
 * `createFeatureFromParams` lays the client's parameters over the result, so that these win.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureParams } from "./feature-params.ts";

const onPlane = (plane: "XY" | "YZ"): FeatureParams => ({ plane: { kind: "plane", plane, offset: 0 } });
/**
 * Nested values like this one are handed out without a copy and shared between steps, so they must
 * be replaced and not changed in place.
 */
const ORIGIN = [0, 0, 0];

/**
 * In a Map, a kind such as "constructor" finds nothing, where a plain object would give an
 * inherited member.
 */
const DEFAULTS = new Map<string, FeatureParams>(
  Object.entries({
    sketch: { entities: [], constraints: [], dimensions: [] },
    extrude: { symmetric: false, operation: "new" },
    revolve: { angle: 360, operation: "new" },
    sweep: { operation: "new" },
    loft: { ruled: false, operation: "new" },
    mirror: { keepOriginal: true, bodyIds: [], ...onPlane("YZ") },
    transform: { dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz: 0, pivot: ORIGIN, copy: false },
    rotateAxis: { copy: false },
    align: { flip: false, center: true, offset: 0 },
    move: { dx: 0, dy: 0, dz: 0 },
    fillet: { edges: [] },
    chamfer: { edges: [] },
    hole: { holeType: "simple", extent: { kind: "through" } },
    draft: { flip: false },
    rib: { flip: false },
    thicken: { direction: "outside", operation: "new" },
    split: onPlane("XY"),
    scale: { factor: 1, center: ORIGIN, copy: false },
    translate: { copy: false, bodyIds: [] },
    offsetFace: { withFacets: true },
    moveFace: { withHoles: true, withFacets: true },
    replaceFace: { follow: true },
    thread: { keepsFlatFaces: true },
    primitive: { ...onPlane("XY"), center: ORIGIN, operation: "new" },
    referenceImage: { fileName: "image", rotation: 0, opacity: 0.6 },
    decal: { fileName: "decal", rotation: 0, opacity: 1, offset: [0, 0], wrap: false },
  }),
);

/** What a new step holds where the client says nothing. */
export function defaultFeatureParams(kind: string, params: FeatureParams): FeatureParams {
  const defaults = DEFAULTS.get(kind) ?? {};
  if (kind === "extrude") return { ...defaults, ...pushedFaceParams(params) };
  if (kind !== "shell") return defaults;
  // A shell takes its body from the first face. Without one it gets no `bodyId` here.
  const face: unknown = Array.isArray(params.faces) ? params.faces[0] : undefined;
  return isRecord(face) ? { bodyId: face.bodyId } : {};
}

/** A face adds to its own body where it is pulled out, and cuts where it is pushed in. */
function pushedFaceParams({ profile, distance }: FeatureParams): FeatureParams {
  const face = isRecord(profile) ? profile.face : undefined;
  // These override the "new" of the table: a distance of -5 cuts, 5 joins. Zero or a missing
  // distance joins too, since neither is below 0.
  return isRecord(face) ? { operation: Number(distance) < 0 ? "cut" : "join", targetBodyId: face.bodyId } : {};
}
