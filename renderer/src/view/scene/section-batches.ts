/*
 * Builds what a section adds to the picture: the pane, the outlines of the cut, the fill of opened
 * bodies and the picks on cut surfaces. Plain outlines and highlights share one path, which skips
 * bodies that the plane misses and cuts the rest in their own axes. Fills and picks take the
 * meshes as they are and pass the model matrix along, so no vertices are moved here.
 */
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import {
  sectionPlaneEquation,
  type PlaneCorners,
  type PlaneEquation,
} from "#foundation/viewing/section/section-plane.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import type { CappedBody, FlatBatch, LineBatch, Rgb } from "#view/render/frame.ts";

import { edgeColour, type BodyLook } from "./bodies/body-look.ts";
import { placedBatches } from "./bodies/placed-batches.ts";
import type { ShownBody } from "./bodies/shown-bodies.ts";
import { FlatShape } from "./handles/flat-shape.ts";
import { rgbOfHex } from "./hex-colour.ts";
import type { PlacedPicks } from "./pick-part.ts";
import type { SceneColours, SceneSection } from "./scene-inputs.ts";
import { planeInModelSpace, sectionOutline } from "./section-outline.ts";

/** A faint pane with a border. */
export function sectionPane(corners: PlaneCorners, { sketchOutline }: SceneColours): readonly FlatBatch[] {
  const [fill, border] = [new FlatShape(), new FlatShape()];
  fill.addQuad(corners, sketchOutline, 0.07);
  // Without a depth test the border stays visible through bodies that hide the fill.
  border.addLoop(corners, sketchOutline, 0.85);
  return [
    ...fill.batches("triangles", { depthTest: true, noClip: true }),
    ...border.batches("lines", { depthTest: false, noClip: true }),
  ];
}

/** Where the plane cuts the bodies. */
export const sectionOutlines = (
  shown: readonly ShownBody[],
  section: SceneSection,
  look: Pick<BodyLook, "mode" | "colors">,
): readonly LineBatch[] =>
  section.sectionOnly
    ? outlines(shown, section, look.colors.wire, 1.75)
    : outlines(shown, section, edgeColour(look), 1.5);

/** Of a body that is cut, often nothing but the cut is in sight: it shows that the body is selected, or pointed at. */
export function cutHighlights(
  shown: readonly ShownBody[],
  section: SceneSection,
  colors: SceneColours,
  selection: readonly SelectionItem[],
  hover: SelectionItem | null,
): readonly LineBatch[] {
  // Items other than whole bodies become null here, which matches no body id, so a selected face
  // or edge does not highlight the cut.
  const selected = new Set(selection.map(wholeBody));
  const hovered = wholeBody(hover);
  // A body that is both selected and hovered gets the selection outline alone, not two on the same
  // segments.
  const isHovered = ({ body: { id } }: ShownBody): boolean => id === hovered && !selected.has(id);
  return [
    ...outlines(
      shown.filter(({ body }) => selected.has(body.id)),
      section,
      colors.selection,
      HIGHLIGHT_PX,
    ),
    ...outlines(shown.filter(isHovered), section, colors.hover, HIGHLIGHT_PX),
  ];
}

const HIGHLIGHT_PX = 2.5;

const wholeBody = (item: SelectionItem | null): string | null => (item?.kind === "body" ? item.bodyId : null);

function outlines(
  shown: readonly ShownBody[],
  section: SceneSection,
  color: Rgb,
  widthPx: number,
): readonly LineBatch[] {
  const plane = sectionPlaneEquation(section);
  return shown.flatMap(({ source, model, bounds }): readonly LineBatch[] => {
    if (!isCut(bounds, plane)) return [];
    // The bounds are tested against the world plane, but the mesh is in the body's own axes.
    // Moving the plane there spares transforming every vertex; the segments are then in those axes
    // too, so the batch must carry the model.
    const segments = sectionOutline(source.mesh, model ? planeInModelSpace(plane, model) : plane);
    if (segments.length === 0) return [];
    return [{ kind: "lines", segments, color: [...color, 1], widthPx, depthTest: true, noClip: true, model }];
  });
}

/**
 * Finds the range of normal · point - offset over the box; the plane meets the box if that range
 * includes zero. With normal [0, 0, 1], offset 10 and heights from 0 to 20, it runs from -10 to
 * 10: cut. Merely touching counts as well. A box may be met where its mesh is not, hence the
 * caller's check for empty segments.
 */
function isCut({ min, max }: Bounds, { normal, offset }: PlaneEquation): boolean {
  let [lowest, highest] = [-offset, -offset];
  for (const axis of [0, 1, 2] as const) {
    // A negative normal component swaps which end of the box is lower, so both products are
    // compared.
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

/** Without them a click on a cut surface would reach what lies hidden behind it. */
export function cutPicks(solids: readonly ShownBody[], plane: PlaneCorners, firstId: number): PlacedPicks {
  const table = new PickTable(firstId);
  const picks = solids.map(({ body: { id: bodyId }, source, model, bounds: box }) => {
    const { positions, indices } = source.mesh;
    // The id drawn with the cut leads back to the whole body through the table, so the batches and
    // the table must be handed on together.
    const id = table.add({ kind: "body", bodyId });
    return { batch: { kind: "cut", positions, indices, model, id, plane } as const, box };
  });
  return { ...placedBatches(picks), table };
}
