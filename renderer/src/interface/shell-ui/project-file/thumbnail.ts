import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import type { DocumentFields } from "#store/document/document-state.ts";

interface ImageSize {
  readonly width: number;
  readonly height: number;
}

const THUMBNAIL_SIZE: ImageSize = { width: 320, height: 200 };

type RenderThumbnail = (size: ImageSize) => Promise<Blob>;
let render: RenderThumbnail | null = null;

/** The 3D view draws the model as a PNG, without the grid and on a transparent ground; null once it is gone. */
export function setThumbnailRenderer(renderThumbnail: RenderThumbnail | null): void {
  render = renderThumbnail;
}

/** A small picture for the list of recent projects, as a data address; null when there is nothing to see. */
export async function projectThumbnail({
  evaluation,
  referenceMeshes,
}: Pick<DocumentFields, "evaluation" | "referenceMeshes">): Promise<string | null> {
  const isEmpty = evaluation.bodies.length === 0 && referenceMeshes.every(({ hidden }) => hidden);
  if (!render || isEmpty) return null;
  try {
    const png = await render(THUMBNAIL_SIZE);
    return `data:image/png;base64,${bytesToBase64(new Uint8Array(await png.arrayBuffer()))}`;
  } catch {
    // A project is worth saving without its picture.
    return null;
  }
}
