/*
 * Builds the batches that mark selected, hovered, previewed and failed things on the bodies, and
 * the outlines of ghosts. No new shapes are made: edges are ranges within a body's display
 * segments, and faces are runs of triangles within its mesh. A selected item is matched to its
 * shown body by id, and gives nothing if that body isn't shown. Most marks are drawn twice,
 * strongly with a depth test and faintly without, so they can be followed behind other things.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { displayMeshOf, type SegmentRange } from "#view/mesh/display-mesh.ts";
import { selectionKey } from "#view/picking/selection-key.ts";
import type { DrawBatch, LineBatch, Rgb, Rgba } from "#view/render/frame.ts";

import type { ShownBody } from "./bodies/shown-bodies.ts";
import type { SceneColours, SceneContent } from "./scene-inputs.ts";

interface LineHighlight {
  readonly color: Rgb;
  readonly widthPx: number;
  /** How much is seen of it through what lies before it. */
  readonly seeThrough?: number;
  readonly model?: Matrix4 | undefined;
  /** All segments when absent. */
  readonly range?: SegmentRange | undefined;
}

/** Lines that stand out, and still show faintly behind other things. */
export function highlightLines(segments: Float32Array, highlight: LineHighlight): readonly LineBatch[] {
  const { color, widthPx, seeThrough = 0.4, model, range } = highlight;
  // An empty range means no lines, whereas an absent one means all of them, so the two must not be
  // mixed up.
  if (segments.length === 0 || range?.count === 0) return [];
  const lines = { kind: "lines", segments, widthPx, model, ...range } as const;
  return [
    { ...lines, color: [...color, 1], depthTest: true },
    { ...lines, color: [...color, seeThrough], depthTest: false },
  ];
}

/**
 * Opacities of the pass with a depth test and of the one without. Where nothing covers the face
 * both apply: with ordinary blending, 0.45 and 0.18 together cover 1 - 0.55 × 0.82, about 0.55.
 */
interface FaceEmphasis {
  readonly front: number;
  readonly behind: number;
}
const SELECTED_FACE: FaceEmphasis = { front: 0.45, behind: 0.18 };
const HOVERED_FACE: FaceEmphasis = { front: 0.2, behind: 0.08 };

/** What is selected of the bodies, and what the pointer is over. */
export function selectionHighlights(
  shown: readonly ShownBody[],
  selection: readonly SelectionItem[],
  hover: SelectionItem | null,
  colors: SceneColours,
): readonly DrawBatch[] {
  const byId = new Map(shown.map((body) => [body.body.id, body]));
  const highlight = (item: SelectionItem, color: Rgb, emphasis: FaceEmphasis): readonly DrawBatch[] => {
    const body = byId.get(bodyIdOf(item) ?? "");
    return body ? itemHighlight(body, item, color, emphasis) : [];
  };
  // Compared by key, as the two items may be different objects for the same thing. A selected item
  // keeps its selection colour and isn't tinted a second time.
  const isHoverSelected = hover !== null && selection.some((item) => selectionKey(item) === selectionKey(hover));
  return [
    ...selection.flatMap((item) => highlight(item, colors.selection, SELECTED_FACE)),
    ...(hover && !isHoverSelected ? highlight(hover, colors.hover, HOVERED_FACE) : []),
  ];
}

function bodyIdOf(item: SelectionItem): string | null {
  // A mesh item names the mesh, not the body that stands for it, so the id is converted first.
  // Kinds that belong to no body give null.
  if (item.kind === "mesh") return meshBodyId(item.meshId);
  return item.kind === "body" || item.kind === "face" || item.kind === "edge" ? item.bodyId : null;
}

function itemHighlight(
  { body, source, model }: ShownBody,
  item: SelectionItem,
  color: Rgb,
  emphasis: FaceEmphasis,
): readonly DrawBatch[] {
  // Ranges come from the source, but faces and edges are looked up in the body, so both must
  // number their edges alike.
  const { edgeSegments, edgeRanges } = displayMeshOf(source);
  if (item.kind === "body") {
    // Without a range this takes all edges of the body; its faces are not tinted.
    return highlightLines(edgeSegments, { color, widthPx: 2, seeThrough: 0.28, model });
  }
  if (item.kind === "edge") {
    const edge = findEdge(body, item.edgeKey);
    const range = edge && edgeRanges[body.edges.indexOf(edge)];
    // A missing range has to stop here, because highlightLines would take it for the whole body.
    return range ? highlightLines(edgeSegments, { color, widthPx: 3, model, range }) : [];
  }
  // An imported mesh is a body of one face.
  const face = item.kind === "face" ? findFace(body, item.faceKey) : body.faces[0];
  // The key may no longer match a face, and a body may have none.
  if (!face) return [];
  return [
    faceArea(source, face, model, [...color, emphasis.front], true),
    faceArea(source, face, model, [...color, emphasis.behind], false),
    ...face.edgeIndices.flatMap((edge) =>
      highlightLines(edgeSegments, { color, widthPx: 2, seeThrough: 0.28, model, range: edgeRanges[edge] }),
    ),
  ];
}

const faceArea = (
  { mesh: { positions, indices } }: ResultBody,
  { triangleStart: firstTriangle, triangleCount }: ResultFace,
  model: Matrix4 | undefined,
  color: Rgba,
  depthTest: boolean,
): DrawBatch => ({ kind: "meshRange", positions, indices, firstTriangle, triangleCount, model, color, depthTest });

/** The faces that the running tool would make on bodies that exist already. */
export function previewAccents(
  shown: readonly ShownBody[],
  bodyIds: SceneContent["previewAccentBodyIds"],
  keyPrefix: string | null,
  color: Rgb,
): readonly DrawBatch[] {
  const accents: DrawBatch[] = [];
  if (keyPrefix === null) return accents;
  for (const { body, source, model } of shown) {
    if (!bodyIds.includes(body.id)) continue;
    const { edgeSegments: segments, edgeRanges } = displayMeshOf(source);
    const lines = { kind: "lines", segments, color: [...color, 0.95], widthPx: 1.5, depthTest: true, model } as const;
    for (const face of body.faces) {
      if (!face.key.startsWith(keyPrefix)) continue;
      accents.push(faceArea(source, face, model, [...color, 0.42], true));
      // An edge without a range gets the empty one. Left out, the batch would have no limits and
      // stand for all edges of the body. An edge between two matching faces is added once for
      // each.
      for (const edge of face.edgeIndices) accents.push({ ...lines, ...(edgeRanges[edge] ?? NO_SEGMENTS) });
    }
  }
  return accents;
}

const NO_SEGMENTS: SegmentRange = { first: 0, count: 0 };

/** The edges that made a step fail. */
export const errorHighlights = (errorHighlight: SceneContent["errorHighlight"], color: Rgb): readonly DrawBatch[] =>
  errorHighlight?.segments.flatMap((segments) => highlightLines(segments, { color, widthPx: 4 })) ?? [];

/**
 * Drawn without a depth test, so the outlines show through whatever stands before them. Bodies
 * without edges are dropped, which avoids empty batches.
 */
export const ghostOutlines = (bodies: readonly ResultBody[], color: Rgb): readonly DrawBatch[] =>
  bodies
    .map((body) => displayMeshOf(body).edgeSegments)
    .filter(({ length }) => length > 0)
    .map((segments) => ({ kind: "lines", segments, color: [...color, 0.55], widthPx: 1.25, depthTest: false }));
