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

type ShownModel = Pick<DocumentFields, "evaluation" | "evaluationPending" | "evaluationError" | "referenceMeshes">;

/**
 * A small picture for the list of recent projects, as a data address; null when there is nothing to see. The former one
 * stays for as long as there is no new one, as before the model of a project that was just opened has been rebuilt.
 */
export async function projectThumbnail(
  { evaluation, evaluationPending, evaluationError, referenceMeshes }: ShownModel,
  former: string | null,
): Promise<string | null> {
  const hasBodies = evaluation.bodies.length > 0;
  const lacksBodies = !hasBodies && (evaluationPending || evaluationError !== null);
  if (lacksBodies && former !== null) return former;
  if (!hasBodies && referenceMeshes.every(({ hidden }) => hidden)) return null;
  if (!render) return former;
  try {
    const png = await render(THUMBNAIL_SIZE);
    return `data:image/png;base64,${bytesToBase64(new Uint8Array(await png.arrayBuffer()))}`;
  } catch {
    return former;
  }
}
