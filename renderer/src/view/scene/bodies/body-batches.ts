/*
 * Turns placed bodies into draw batches for one look of the scene: surfaces, visible lines and
 * lines seen through surfaces, each paired with the box of its body. One pass over the bodies
 * decides how solid and how opaque each one is and collects what the line and surface helpers
 * return. After that pass, equal copies are joined and the surfaces ordered. When only the cut is
 * shown, the three batch lists stay empty, while solid bodies are still gathered.
 */
import { displayMeshOf } from "#view/mesh/display-mesh.ts";
import { meshSilhouettes, silhouettesIfCheap } from "#view/mesh/mesh-prep.ts";
import type { DrawBatch, LineBatch, LitBatch, Rgb } from "#view/render/frame.ts";

import type { SceneContent } from "../scene-inputs.ts";

import { EDGE_WIDTH_PX, edgeColour, type BodyLook } from "./body-look.ts";
import { bodyMask, bodySurfaces, joinCopies } from "./body-surfaces.ts";
import { placedBatches, type Placed, type PlacedBatches } from "./placed-batches.ts";
import type { ShownBody } from "./shown-bodies.ts";

export interface BodyBatches {
  readonly surfaces: PlacedBatches<LitBatch>;
  readonly lines: PlacedBatches<DrawBatch>;
  /** What is seen of edges through the surfaces before them. */
  readonly hiddenLines: PlacedBatches<DrawBatch>;
  /** The bodies that nothing shines through. */
  readonly solids: readonly ShownBody[];
}

const PREVIEW_OPACITY = 0.55;

/** The bodies as the document has them: without selection, hover and section. */
export function bodyBatches(
  shown: readonly ShownBody[],
  look: BodyLook,
  materials: SceneContent["materials"],
  opacities: SceneContent["opacities"],
  previewIds: ReadonlySet<string>,
): BodyBatches {
  const surfaces: Placed<LitBatch>[] = [];
  const lines: Placed<DrawBatch>[] = [];
  const hiddenLines: Placed<DrawBatch>[] = [];
  const solids: ShownBody[] = [];
  const { mode, parts, colors } = look;
  for (const shownBody of shown) {
    const { body, bounds: box } = shownBody;
    const isPreview = previewIds.has(body.id);
    const opacity = opacities.get(body.id) ?? 1;
    // A body that is missing from the opacities counts as fully opaque. Wireframe bodies can be
    // solid too, although they get no surfaces.
    const isSolid = mode !== "xray" && !isPreview && opacity >= 1;
    if (isSolid) solids.push(shownBody);
    if (parts === "all") {
      // X-ray wins over a preview, and a preview over the body's own opacity: a preview body set
      // to 0.3 is drawn with 0.55.
      const alpha = mode === "xray" ? look.xrayOpacity : isPreview ? PREVIEW_OPACITY : opacity;
      if (mode !== "wireframe") {
        const faces = bodySurfaces(shownBody, look, alpha, materials.get(body.id));
        surfaces.push(...faces.map((batch) => ({ batch, box })));
      }
      const color = isPreview ? colors.activePreview : edgeColour(look);
      lines.push(...bodyLines(shownBody, look, color, isPreview).map((batch) => ({ batch, box })));
      hiddenLines.push(...hiddenEdges(shownBody, look, color).map((batch) => ({ batch, box })));
    } else if (parts === "cutAndBackground" && isSolid && mode !== "wireframe") {
      // The mask writes depth but no colour, so the faint lines of this body and of those behind
      // it vanish where its surface covers them.
      surfaces.push({ batch: bodyMask(shownBody, look), box });
      lines.push(...backgroundLines(shownBody, look).map((batch) => ({ batch, box })));
    }
  }
  // Whether depth is written is part of what makes copies equal, so a joined batch falls whole
  // into one of the two halves below.
  const joined = joinCopies(surfaces);
  return {
    // What is blended needs everything behind it drawn before.
    surfaces: placedBatches([
      ...joined.filter(({ batch }) => batch.depthWrite),
      ...joined.filter(({ batch }) => !batch.depthWrite),
    ]),
    lines: placedBatches(lines),
    hiddenLines: placedBatches(hiddenLines),
    solids,
  };
}

/**
 * Edges and silhouettes have separate conditions: with edges switched off, a preview still shows
 * its edges, and x-ray still shows outlines.
 */
function bodyLines(shown: ShownBody, look: BodyLook, color: Rgb, isPreview: boolean): readonly LineBatch[] {
  const { mode, edges } = look;
  const alpha = mode === "xray" ? 0.6 : 0.9;
  const style = { color: [...color, alpha], widthPx: EDGE_WIDTH_PX } as const;
  const showsEdges = edges || mode === "wireframe";
  return [
    ...(showsEdges || isPreview ? edgeLines(shown, style) : []),
    ...(showsEdges || mode === "xray" ? silhouetteLines(shown, look, style) : []),
  ];
}

function hiddenEdges(shown: ShownBody, { mode, hiddenEdges: isOn }: BodyLook, color: Rgb): readonly LineBatch[] {
  // Wireframe has no surfaces to hide an edge, and x-ray surfaces below full opacity write no
  // depth.
  if (!isOn || mode === "xray" || mode === "wireframe") return [];
  return edgeLines(shown, { color: [...color, 0.5], widthPx: 1, hiddenOnly: true, dashPx: 4 });
}

function backgroundLines(shown: ShownBody, look: BodyLook): readonly LineBatch[] {
  const style = { color: [...look.colors.wire, 0.45], widthPx: 1 } as const;
  return [...edgeLines(shown, style), ...silhouetteLines(shown, look, style)];
}

type LineStyle = Pick<LineBatch, "color" | "widthPx" | "hiddenOnly" | "dashPx">;

function edgeLines({ source, model }: ShownBody, style: LineStyle): readonly LineBatch[] {
  const { edgeSegments: segments } = displayMeshOf(source);
  return segments.length === 0 ? [] : [{ kind: "lines", segments, depthTest: true, model, ...style }];
}

/** A large mesh has none until the worker has found them; only images wait for that. */
function silhouetteLines(
  { source, model }: ShownBody,
  { forExport }: BodyLook,
  style: LineStyle,
): readonly LineBatch[] {
  const segments = forExport ? meshSilhouettes(source) : silhouettesIfCheap(source);
  // Missing and empty segments both give an empty list, so callers can spread the result
  // unchecked.
  if (!segments || segments.length === 0) return [];
  return [{ kind: "lines", segments, silhouette: true, depthTest: true, model, ...style }];
}
