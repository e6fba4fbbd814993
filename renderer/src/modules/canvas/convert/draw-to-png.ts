/** Browsers draw nothing on a larger canvas, and don't say so. */
const LONGEST_SIDE = 16_384;

/** Keeps what is transparent. */
export async function drawToPng(source: CanvasImageSource, width: number, height: number): Promise<Uint8Array> {
  const problem = "The picture could not be converted";
  if (Math.max(width, height) > LONGEST_SIDE) throw new Error(problem);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (!context) throw new Error(`${problem} (no 2D canvas)`);
  context.drawImage(source, 0, 0);
  const blob = await canvas.convertToBlob({ type: "image/png" }).catch(() => null);
  if (!blob) throw new Error(problem);
  return new Uint8Array(await blob.arrayBuffer());
}
