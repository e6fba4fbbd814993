import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import {
  sectionPlaneEquation,
  type PlaneCorners,
  type PlaneEquation,
} from "#foundation/viewing/section/section-plane.ts";

import type { CappedBody, FlatBatch, LineBatch } from "../render/frame.ts";

import { edgeColour, type BodyLook } from "./body-look.ts";
import { FlatShape } from "./flat-shape.ts";
import { rgbOfHex } from "./hex-colour.ts";
import type { SceneColours, SceneSection } from "./scene-inputs.ts";
import { planeInModelSpace, sectionOutline } from "./section-outline.ts";
import type { ShownBody } from "./shown-bodies.ts";

/** A faint pane with a border. */
export function sectionPane(corners: PlaneCorners, { sketchOutline }: SceneColours): readonly FlatBatch[] {
  const [fill, border] = [new FlatShape(), new FlatShape()];
  fill.addQuad(corners, sketchOutline, 0.07);
  border.addLoop(corners, sketchOutline, 0.85);
  return [
    ...fill.batches("triangles", { depthTest: true, noClip: true }),
    ...border.batches("lines", { depthTest: false, noClip: true }),
  ];
}

/** Where the plane cuts the bodies. */
export function sectionOutlines(
  shown: readonly ShownBody[],
  section: SceneSection,
  look: Pick<BodyLook, "mode" | "colors">,
): readonly LineBatch[] {
  const plane = sectionPlaneEquation(section);
  const style = section.sectionOnly
    ? { color: [...look.colors.wire, 1], widthPx: 1.75 }
    : { color: [...edgeColour(look), 1], widthPx: 1.5 };
  return shown.flatMap(({ source, model, bounds }): readonly LineBatch[] => {
    if (!isCut(bounds, plane)) return [];
    const segments = sectionOutline(source.mesh, model ? planeInModelSpace(plane, model) : plane);
    if (segments.length === 0) return [];
    const [red = 0, green = 0, blue = 0, alpha = 1] = style.color;
    const color = [red, green, blue, alpha] as const;
    return [{ kind: "lines", segments, color, widthPx: style.widthPx, depthTest: true, noClip: true, model }];
  });
}

function isCut({ min, max }: Bounds, { normal, offset }: PlaneEquation): boolean {
  let [lowest, highest] = [-offset, -offset];
  for (const axis of [0, 1, 2] as const) {
    const [a, b] = [normal[axis] * min[axis], normal[axis] * max[axis]];
    lowest += Math.min(a, b);
    highest += Math.max(a, b);
  }
  return lowest <= 0 && highest >= 0;
}

/** What is filled where the section opens it, a little darker than its surface. */
export const cappedBodies = (solids: readonly ShownBody[]): readonly CappedBody[] =>
  solids.map(({ body, source, model }) => {
    const [red, green, blue] = rgbOfHex(body.color);
    const { positions, indices } = source.mesh;
    return { positions, indices, model, color: [0.82 * red, 0.82 * green, 0.82 * blue] };
  });
