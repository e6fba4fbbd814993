/**
 * Encodes pixels as a PNG on an offscreen canvas; a missing context and a failed encoding give the
 * same message, the latter with its cause.
 */
const PROBLEM = "The image could not be encoded.";

/** Takes straight colours, the top row first. */
export async function rgbaToPngBlob(
  rgba: Uint8ClampedArray<ArrayBuffer>,
  width: number,
  height: number,
): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (!context) throw new Error(PROBLEM);
  // ImageData throws by itself when the array doesn't hold 4 × width × height bytes.
  context.putImageData(new ImageData(rgba, width, height), 0, 0);
  try {
    return await canvas.convertToBlob({ type: "image/png" });
  } catch (error) {
    throw new Error(PROBLEM, { cause: error });
  }
}
